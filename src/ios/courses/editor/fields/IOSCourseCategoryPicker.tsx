import { useRef } from 'react';

import { useLease } from '../../../../core/currentness/useLease';
import { DEFAULT_COURSE_CATEGORIES } from '../../../../core/finance/domainConstants';
import { useLatest } from '../../../../navigation/useLatest';
import { dialogs } from '../../../../platform/dialogs';
import { Button } from '../../../../ui/widgets';

interface PickerProps {
  value: string;
  disabled: boolean;
  scopeKey: string;
  onChange: (category: string) => void;
}

export function IOSCourseCategoryPicker({ value, disabled, scopeKey, onChange }: PickerProps) {
  const { isCurrent } = useLease([value, scopeKey], { active: !disabled });
  const latest = useLatest(onChange);
  const presses = useRef(0);

  async function choose(): Promise<void> {
    const press = ++presses.current;
    const choice = await dialogs.show({
      title: '常用课程分类',
      message: '也可以在输入框填写自定义分类',
      dismissible: true,
      buttons: [{ text: '取消', style: 'cancel' }, ...DEFAULT_COURSE_CATEGORIES.map((text) => ({ text }))],
    });
    const category = choice && DEFAULT_COURSE_CATEGORIES[choice - 1];
    if (category && isCurrent() && press === presses.current) latest.current(category);
  }

  return (
    <Button title="选择常用课程分类" variant="light" disabled={disabled} onPress={() => void choose()} />
  );
}
