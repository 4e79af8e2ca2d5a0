/*
 * Runs the participant check and the two window messages on fixed values, with no storage or
 * network. `now` is passed in, so no case depends on the clock. The sentences are compared in
 * Chinese, as they are thrown or returned.
 */
import { expect, test } from 'vitest';

import { activityParticipantInput, type RegistrationField } from './activityParticipantInput';
import { activityCancellationMessage, activityRegistrationMessage } from './registrationWindows';

/**
 * `constructor` is a name that plain objects inherit, so reading a missing answer without an
 * own-property check would find a function there.
 */
const registrationFields: RegistrationField[] = [
  { key: 'size', label: '尺码', type: 'select', required: true, options: ['S', 'M'] },
  { key: 'days', label: '日期', type: 'checkbox', required: false, options: ['六', '日'] },
  { key: 'constructor', label: '备注', type: 'text', required: false, options: [] },
];
/**
 * The default name and phone are valid once trimmed, so a case spoils only what it passes itself.
 */
const input = (answers: Record<string, string>, name = ' 林晓 ', phone = ' 13912345678 ') =>
  activityParticipantInput({ registrationFields }, name, phone, answers);

test('the attendee is trimmed, with one answer for each field in their order', () => {
  // Compared as text because key order counts here. `gone` has no field and drops out, the
  // unanswered `constructor` becomes "", and "日,六" keeps the order it was given in.
  expect(JSON.stringify(input({ gone: 'x', days: '日,六', size: ' M ' }))).toBe(
    '{"attendeeName":"林晓","attendeePhone":"13912345678","formAnswers":{"size":"M","days":"日,六","constructor":""}}',
  );
});

// A name of 80 characters gets as far as the message about the size, while 81 are refused.
test.each<[string, Parameters<typeof input>]>([
  ['请填写参加人姓名和有效手机号', [{}, ' ']],
  ['请填写参加人姓名和有效手机号', [{}, '林'.repeat(81)]],
  ['请填写参加人姓名和有效手机号', [{}, '林', '12912345678']],
  ['请填写尺码', [{ size: ' ' }, '林'.repeat(80)]],
  ['尺码选项已变化', [{ size: 'S,M' }]],
  ['日期选项已变化', [{ size: 'S', days: '六,,日' }]],
  ['备注内容过长', [{ size: 'S', constructor: '长'.repeat(501) }]],
])('wrong input gets "%s"', (sentence, given) => {
  expect(() => input(...given)).toThrow(sentence);
});

const NOON = '2026-05-01T12:00:00+08:00';
const noon = Date.parse(NOON);

// The end itself is already too late: noon is closed, one millisecond before it is open. The rows
// refused for status or listing use that open moment, so time can't be their reason.
test.each([
  [{ status: 'postponed' }, noon - 1, null],
  [{}, noon, '活动报名已截止，可查看已有报名记录。'],
  [{ status: 'registration_closed' }, noon - 1, '该活动当前不接受报名，可查看已有报名记录。'],
  [{ isListed: false }, noon - 1, '该活动当前不接受报名，可查看已有报名记录。'],
  [{ registrationEndsAt: null }, noon, '报名时间暂未确认，请刷新活动后重试。'],
  [{}, Number.NaN, '报名时间暂未确认，请刷新活动后重试。'],
])('registering with %o at %d: %s', (change, now, message) => {
  const activity = { isListed: true, status: 'published', registrationEndsAt: NOON, ...change };
  expect(activityRegistrationMessage(activity, now)).toBe(message);
});

// A start that can't be read blocks the cancelling too.
test.each([
  [NOON, noon - 1, null],
  [NOON, noon, '活动已开始，无法直接取消报名；请联系组织者。'],
  ['soon', noon, '活动开始时间暂未确认，请刷新活动后重试。'],
])('cancelling what starts %s at %d: %s', (startsAt, now, message) => {
  expect(activityCancellationMessage({ startsAt }, now)).toBe(message);
});
