import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import {
  androidCommentBody,
  androidCommentReplyTarget,
  androidReplyAcknowledged,
  androidReplyParentAvailable,
} from './commentRules';
import { readPostComment } from './postComment';

const postId = '0b8f2c1e-7a53-4d0e-9c65-000000000001';
const id = '0B8F2C1E-7A53-4D0E-9C65-000000000002';
const target = { id, postId, nickname: '阿桂' };
const author = { id: 'lin', nickname: '阿桂' };
const comment = {
  id,
  postId,
  parentCommentId: id,
  body: '好',
  createdAt: '2026-03-07T06:00:00.000Z',
  author,
};

testReader('a comment', readPostComment, comment, { ...comment, parentCommentId: null }, null);
testReader('the comment to answer', (reply) => androidCommentReplyTarget(reply, postId), comment);
testReader('all comments', (reply) => androidReplyParentAvailable(reply, target), [comment]);

test('a text of up to 2000 characters is sent without the blanks around it', () => {
  const text = '字'.repeat(2000);
  expect(androidCommentBody(` ${text}\n`, null, postId)).toEqual({ body: text });
  expect(androidCommentBody('好', target, postId)).toEqual({ body: '好', parentCommentId: id });
  for (const refused of [' \n', `${text}字`]) {
    expect(() => androidCommentBody(refused, null, postId)).toThrow('评论需为1至2000个字。');
  }
  expect(() => androidCommentBody('好', target, id)).toThrow('回复对象已变化，请重新选择评论。');
});

test('only a comment of this post, by someone with a name, can be answered', () => {
  expect(androidCommentReplyTarget(comment, postId, 2)).toEqual({ ...target, page: 2 });
  for (const odd of [
    { ...comment, postId: id },
    { ...comment, id: '2' },
    { ...comment, author: { nickname: ' ' } },
  ]) {
    expect(() => androidCommentReplyTarget(odd, postId)).toThrow('这条评论暂时无法回复，请刷新后重试。');
  }
  expect(androidReplyParentAvailable([comment], target)).toBe(true);
  expect(androidReplyParentAvailable([{ ...comment, id: postId }], target)).toBe(false);
  expect(() => androidReplyParentAvailable({ items: [comment] }, target)).toThrow(
    '评论信息暂时无法核对，请刷新后重试。',
  );
});

test.each([
  [comment, 'lin', true],
  [comment, null, true],
  [comment, 'chen', false],
  [{ ...comment, body: '好 ' }, 'lin', false],
  [{ ...comment, parentCommentId: null }, 'lin', false],
  [{ ...comment, author: {} }, null, false],
  [undefined, 'lin', false],
])('the answer %j to a reply of %s counts: %s', (answer, userId, counts) => {
  expect(androidReplyAcknowledged(answer, target, '好', userId)).toBe(counts);
});
