import { memo } from 'react';
import { View } from 'react-native';

import { DEFAULT_COURSE_CATEGORIES } from '../../core/finance/domainConstants';
import { AndroidPageSummary } from '../../ui/pageChrome';
import { ChoiceRow } from '../../ui/widgets';

interface SuggestionsProps {
  value: string;
  disabled?: boolean;
  onSelect: (category: string) => void;
}

export const AndroidCourseCategorySuggestions = memo(function AndroidCourseCategorySuggestions({
  value,
  disabled,
  onSelect,
}: SuggestionsProps) {
  const choices = DEFAULT_COURSE_CATEGORIES.map((name) => ({
    value: name,
    label: name,
    spokenLabel: `分类建议：${name}`,
  }));
  return (
    <View>
      <AndroidPageSummary>常用分类仅供选择，也可直接输入自定义分类。</AndroidPageSummary>
      <ChoiceRow<string>
        layout="chips"
        role="radio"
        choices={choices}
        selected={value}
        disabled={disabled}
        onSelect={onSelect}
      />
    </View>
  );
});
