import { Text } from 'react-native';

import { IOSDateTimeField } from '../../../../ui/ios/IOSDateTimeField';
import { Button } from '../../../../ui/widgets';
import { LabelledField } from '../../../forms/LabelledField';
import { useTextStyles } from '../../../useTextStyles';
import type { CourseMetadataFields } from '../model/courseMetadata';
import { IOSCourseCategoryPicker } from './IOSCourseCategoryPicker';

const FIELDS = {
  title: { label: '课程名称', limit: 160 },
  description: { label: '课程介绍', limit: 10_000, multiline: true },
  category: { label: '课程分类', limit: 80 },
  price: { label: '课程价格（元）', limit: 32, keyboardType: 'decimal-pad' },
  validityDays: { label: '有效期（天，留空不限）', limit: 32, keyboardType: 'number-pad' },
  plannedLessonCount: { label: '计划课时数', limit: 32, keyboardType: 'number-pad' },
} as const;

const OF_SAVED = ['title', 'description', 'category', 'price', 'validityDays', 'plannedLessonCount'] as const;
const OF_NEW = ['title', 'description', 'price', 'category', 'validityDays', 'plannedLessonCount'] as const;

interface FactProps {
  /** That of the saved course; none for a new one. */
  status?: string;
  metadata: CourseMetadataFields;
  editable: boolean;
  scopeKey: string;
  onChange: (name: keyof CourseMetadataFields, text: string) => void;
}

/** A course's basic data. Of a published course only the planned count can change. */
export function CourseFactFields({ status, metadata, editable, scopeKey, onChange }: FactProps) {
  const { footnote } = useTextStyles();
  const isNew = status === undefined;
  const disabled = !editable || status === 'published';
  return (
    <>
      {(isNew ? OF_NEW : OF_SAVED).map((name) => {
        const { label, limit, ...input } = FIELDS[name];
        return (
          <LabelledField
            key={name}
            {...input}
            label={isNew ? label.replace(/^课程/, '新课程') : label}
            maxLength={isNew ? limit : undefined}
            value={metadata[name]}
            editable={name === 'plannedLessonCount' ? editable : !disabled}
            onChangeText={(text) => onChange(name, text)}
          />
        );
      })}
      <IOSCourseCategoryPicker
        {...{ disabled, scopeKey }}
        value={metadata.category}
        onChange={(category) => onChange('category', category)}
      />
      {isNew && (
        <Text style={[footnote, { marginVertical: 8 }]}>
          分类按真实内容填写。学科教育须核对适用资质；分类不代表收费或收款获批。
        </Text>
      )}
      <IOSDateTimeField
        {...{ disabled, scopeKey }}
        label="计划交付时间"
        value={metadata.deliveryDueAt}
        onChange={(time) => onChange('deliveryDueAt', time)}
      />
      {metadata.deliveryDueAt !== '' && status !== 'published' && (
        <Button
          title="清除交付计划时间"
          variant="light"
          disabled={disabled}
          onPress={() => onChange('deliveryDueAt', '')}
        />
      )}
    </>
  );
}
