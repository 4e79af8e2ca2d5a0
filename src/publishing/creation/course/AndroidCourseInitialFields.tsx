import type { ReactNode } from 'react';
import { View } from 'react-native';

import { AndroidCourseCategorySuggestions } from '../../../courses/authoring/AndroidCourseCategorySuggestions';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { AndroidAuthoringField } from '../../../ui/pageChrome';
import { Notice } from '../../../ui/widgets';
import type { CourseInitialOptions } from './courseInitialOptions';

interface FieldsProps {
  value: CourseInitialOptions;
  disabled?: boolean;
  onChange: (options: CourseInitialOptions) => void;
  coverControl?: ReactNode;
}

export function AndroidCourseInitialFields({ value, disabled = false, onChange, coverControl }: FieldsProps) {
  const selectCategory = useSteadyCallback((category: string) => onChange({ ...value, category }));
  const field = (name: keyof CourseInitialOptions, label: string, maxLength: number) => ({
    label,
    maxLength,
    value: value[name],
    editable: !disabled,
    onChangeText: (text: string) => onChange({ ...value, [name]: text }),
  });
  return (
    <View>
      <AndroidAuthoringField {...field('category', '课程分类', 80)} />
      <AndroidCourseCategorySuggestions
        value={value.category}
        disabled={disabled}
        onSelect={selectCategory}
      />
      {coverControl ?? <Notice>课程封面请使用图片选择与安全上传功能，无需填写网址。</Notice>}
      <AndroidAuthoringField
        {...field('validityDays', '课程有效天数（留空为不限）', 4)}
        keyboardType="number-pad"
      />
      <AndroidAuthoringField
        {...field('deliveryDueAt', '课程交付时间（可留空）', 40)}
        placeholder="例如2026-12-31 12:00"
      />
      <AndroidAuthoringField {...field('plannedLessonCount', '计划总课时数', 4)} keyboardType="number-pad" />
    </View>
  );
}
