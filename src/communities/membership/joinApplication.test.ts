/*
 * Checks that an application to join is read only when it's complete and of the expected
 * community, and that its snapshot follows the content alone. Both tests start from one reviewed
 * record, and the incomplete cases each change a single field of it.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { joinApplicationSnapshot, joinApplicationStatus, readJoinApplication } from './joinApplication';

const communityId = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d21';
/**
 * The nickname is exactly as long as the reader allows, 100 characters; one more fails below.
 */
const reviewed = {
  id: '0C5CE0A5-5A5F-4C12-9D39-3F1F5A0F8D22',
  communityId,
  applicantNickname: '鹿'.repeat(100),
  applicantNumericId: 1,
  status: 'rejected',
  message: '我认得白头鹎',
  reviewReason: '名额已满',
  createdAt: '2026-05-01T08:00:00Z',
  reviewedAt: '2026-05-02T08:00:00Z',
};
const fresh = { ...reviewed, applicantNumericId: null, message: null, reviewReason: null, reviewedAt: null };
const read = (value: unknown) => readJoinApplication(value, communityId);
testReader('an application to join', read, reviewed, fresh);

test('an application is complete and of its community', () => {
  const incomplete = '申请记录与当前社群不匹配或资料不完整，请重新加载';
  for (const change of [
    { applicantNickname: '鹿'.repeat(101) },
    { applicantNickname: ' ' },
    { applicantNumericId: 0 },
    { applicantNumericId: undefined },
    { communityId: reviewed.id },
    { createdAt: '2026-05-01' },
  ]) {
    expect(() => read({ ...reviewed, ...change }), JSON.stringify(change)).toThrow(incomplete);
  }
  expect(() => read([])).toThrow('申请记录暂不完整，请重新加载');
  expect(() => read({ ...reviewed, id: '1' })).toThrow('内容标识无效，请重新进入');
});

test('a snapshot tells content apart, and nothing else', () => {
  const application = read(reviewed);
  const snapshot = joinApplicationSnapshot(application);
  // The text matches because `reviewed` has its fields in the reader's order. The upper-case id
  // must come through unchanged too.
  expect(snapshot).toBe(JSON.stringify(reviewed));
  // Here `seen` is the first key. The snapshot reads the application anew, so the extra key falls
  // away and the order is restored.
  expect(joinApplicationSnapshot(Object.assign({ seen: true }, application))).toBe(snapshot);
  expect(joinApplicationSnapshot({ ...application, message: '' })).not.toBe(snapshot);
  // Every object inherits `toString`, so a lookup that took inherited keys would find something
  // there instead of falling back to the last label.
  expect(['pending', 'approved', 'rejected', 'toString'].map(joinApplicationStatus)).toEqual([
    '待审核',
    '已通过',
    '已拒绝',
    '审核状态待确认',
  ]);
});
