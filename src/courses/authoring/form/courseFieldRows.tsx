/*
 * Draws the inputs for the course as a whole, above its outline. A table gives each input its
 * label and limits, and one memoised component draws them all, writing what is typed into the
 * draft field of the same name. Picking a suggested category is a press, so it goes through `edit`
 * instead of `type`.
 */
import { memo, type ReactNode } from 'react';
import type { TextInputProps } from 'react-native';

import { Field } from '../../../ui/widgets';
import { AndroidCourseCategorySuggestions } from '../AndroidCourseCategorySuggestions';
import type { CourseContentDraft } from '../courseContentDraft';
import { courseDeadlineDisplay } from '../courseDeadline';
import { coursePriceDisplay } from '../coursePrice';
import type { ManagedCourse } from '../managedCourse';
import type { EditEntry, TypeEntry } from './editEntry';

/**
 * The keys must be names of draft fields, since CourseField writes to the draft by them.
 * `satisfies` keeps them as literal names, so a misspelt `name` fails to compile. The price's
 * limit of 10 characters just fits 1000000.00.
 */
const FIELDS = {
  title: { label: '课程名称', maxLength: 160 },
  price: {
    label: '课程价格（元）',
    placeholder: '0至1000000元，最多两位小数',
    keyboardType: 'decimal-pad',
    maxLength: 10,
  },
  description: { label: '课程介绍', multiline: true, maxLength: 10_000 },
  category: { label: '课程分类', maxLength: 80 },
  validityDays: { label: '课程有效天数', placeholder: '有效天数，留空为不限', keyboardType: 'number-pad' },
  deliveryDueAt: { label: '课程交付时间', placeholder: '交付时间，如2026-12-31 12:00，可留空' },
  plannedLessonCount: { label: '计划总课时数', keyboardType: 'number-pad' },
} satisfies Record<string, TextInputProps & { label: string }>;

interface FieldProps {
  value: string;
  disabled: boolean;
  edit: EditEntry;
  type: TypeEntry;
}

interface CourseFields extends Omit<FieldProps, 'value'> {
  baseline: ManagedCourse;
  draft: CourseContentDraft;
}

/** What a course says about itself. Once it's published, only its plan can change. */
export function courseFieldRows({ baseline, draft, disabled, edit, type }: CourseFields): ReactNode {
  // Shared by all inputs but the planned lesson count, which gets the bare `disabled` and so stays
  // open on a published course.
  const fixed = { edit, type, disabled: disabled || baseline.status === 'published' };
  // The price falls back to the saved one only while the draft has none. An emptied input is '',
  // which `??` keeps, so the old price doesn't spring back while the author retypes it.
  return (
    <>
      <CourseField {...fixed} name="title" value={draft.title} />
      <CourseField {...fixed} name="price" value={draft.price ?? coursePriceDisplay(baseline.priceMinor)} />
      <CourseField {...fixed} name="description" value={draft.description} />
      <CourseField {...fixed} name="category" value={draft.category} />
      <Categories {...fixed} value={draft.category} />
      <CourseField {...fixed} name="validityDays" value={draft.validityDays} />
      <CourseField {...fixed} name="deliveryDueAt" value={courseDeadlineDisplay(draft.deliveryDueAt)} />
      <CourseField
        edit={edit}
        type={type}
        disabled={disabled}
        name="plannedLessonCount"
        value={draft.plannedLessonCount}
      />
    </>
  );
}

/**
 * The value is passed as a string, so a key pressed in one input leaves the props of the others
 * equal and `memo` skips them.
 */
const CourseField = memo(function CourseField(props: FieldProps & { name: keyof typeof FIELDS }) {
  const { name, value, disabled, type } = props;
  // The label doubles as the placeholder unless the table has its own: the spread comes after it
  // and wins. The price is thus announced as 课程价格（元） but shows its range as the hint.
  const { label, ...input } = FIELDS[name];
  return (
    <Field
      aria-label={label}
      placeholder={label}
      {...input}
      value={value}
      editable={!disabled}
      onChangeText={(text) => type((draft) => ({ ...draft, [name]: text }))}
    />
  );
});

/**
 * `type` is taken out so that it isn't passed on with the rest; the suggestions get the value, the
 * lock and `onSelect`.
 */
const Categories = memo(function Categories({ edit, type: _, ...row }: FieldProps) {
  return (
    <AndroidCourseCategorySuggestions
      {...row}
      onSelect={(category) => edit((draft) => ({ ...draft, category }))}
    />
  );
});
