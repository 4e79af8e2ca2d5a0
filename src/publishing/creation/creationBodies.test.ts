import { expect, test } from 'vitest';

import { emptyFields, type PublishFields } from '../form/publishFields';
import { changedActivityForm } from './activityForm';
import { type CourseInitialOptions, initialCourseOptions } from './course/courseInitialOptions';
import { courseInitialPreview } from './course/courseInitialPreview';
import { activityCreationBody, courseCreationBody } from './creationBodies';

const SELLS = { commerceFeaturesEnabled: true };
const form = {
  ...emptyFields('2030-05-01T06:00:00.000Z'),
  title: ' 慢读 ',
  body: '一首诗',
  location: '城南书店二楼',
};
const withOptions = (changes: Partial<CourseInitialOptions>) => ({
  courseOptions: { ...initialCourseOptions(), ...changes },
});

test('a free course goes without a declaration, and without the options that were left empty', () => {
  const typed = {
    ...form,
    ...withOptions({ validityDays: '0030' }),
    merchantDeliveryIntent: 'online_virtual' as const,
  };
  expect(courseCreationBody(typed, 'c', {}).body).toStrictEqual({
    title: '慢读',
    description: '一首诗',
    priceMinor: 0,
    category: '其他教育',
    validityDays: 30,
    plannedLessonCount: 1,
    status: 'draft',
    chapters: [],
  });
});

test.each<[Partial<PublishFields>, string]>([
  [{ price: '01' }, '课程价格须为非负金额，最多两位小数'],
  [{ price: '1000000.01' }, '课程价格超出允许范围'],
  [{ price: '5', merchantDeliveryIntent: 'offline_real_world' }, 'IOS_DELIVERY_INTENT_CONFLICT'],
  [withOptions({ category: ' ' }), '请填写课程分类'],
  [withOptions({ validityDays: '3651' }), '须填写范围内整数'],
  [withOptions({ deliveryDueAt: '2026-02-30 12:00' }), '请填写有效交付时间'],
  [withOptions({ coverUrl: 'oss://communities/other/a.png' }), '课件不属于当前社群'],
])('a course with %j is refused', (changes, sentence) => {
  expect(() => courseCreationBody({ ...form, ...changes }, 'c', SELLS)).toThrow(sentence);
});

test('the preview marks what it can not read', () => {
  const { courseOptions } = withOptions({ validityDays: '0', deliveryDueAt: '明天', plannedLessonCount: '' });
  const values = courseInitialPreview(courseOptions).map(({ value }) => value);
  expect(values.slice(2)).toEqual(['有效天数待核对', '时间待核对', '计划课时待核对']);
});

test('the dearest ticket decides whether an activity needs the right to sell and a declaration', () => {
  const tickets = ['0', '50'].map((price) => ({ name: `${price}元票`, price, capacity: '10' }));
  const paid = { ...form, ...changedActivityForm(form, { tickets }) };
  const declared = { ...paid, merchantDeliveryIntent: 'offline_real_world' as const };
  expect(() => activityCreationBody(declared, {})).toThrow('当前候选仅支持免费内容');
  expect(() => activityCreationBody(paid, SELLS)).toThrow('活动形式与收费交付方式不一致');
  expect(() => activityCreationBody({ ...declared, location: '视频号直播间' }, SELLS)).toThrow('EVIDENCE');
  expect(activityCreationBody(declared, SELLS).body).toMatchObject({
    merchantDeliveryIntent: 'offline_real_world',
    endsAt: '2030-05-01T09:00:00.000Z',
    status: 'published',
  });
});
