/*
 * Tries the comment page reader on a last page: 22 comments at ten a page leave two for page 3,
 * while the request was for page 7. One arrangement is accepted, and the table lists those that
 * must be refused with the same message.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { readAndroidReaderCommentPage } from './readerCommentPage';

/**
 * Takes a single digit, which keeps the id at 36 characters.
 */
const id = (n: number) => `00000000-0000-4000-8000-00000000000${n}`;
/**
 * A higher number gives a later day, so comment 1 is older than comment 2 and belongs before it
 * unless pinning says otherwise.
 */
const comment = (n: number, changes = {}) => ({
  id: id(n),
  postId: id(0),
  parentCommentId: null,
  pinned: false,
  body: '写得真好',
  createdAt: `2026-03-0${n}T08:00:00.000Z`,
  author: { id: id(9), nickname: '林小满' },
  ...changes,
});
const lastPage = (...items: object[]) => ({ items, total: 22, page: 3, pageSize: 10, pageCount: 3 });
const read = (reply: unknown) => readAndroidReaderCommentPage(reply, id(0), 7, 10);

test('a page beyond the end is the last one, with pinned comments first', () => {
  expect(read(lastPage(comment(2, { pinned: true }), comment(1))).page).toBe(3);
});

test.each([
  ['too few comments', lastPage(comment(1))],
  ['a late pinned one', lastPage(comment(1), comment(2, { pinned: true }))],
  ['the newest first', lastPage(comment(2), comment(1))],
  ['one twice', lastPage(comment(1), comment(1))],
  ['no word of a parent', lastPage(comment(1), comment(2, { parentCommentId: undefined }))],
  ['its own parent', lastPage(comment(1), comment(2, { parentCommentId: id(2) }))],
])('a page with %s is refused', (_, reply) => {
  expect(() => read(reply)).toThrow('评论分页信息不完整，请重新加载');
});

testReader('a page of comments', read, lastPage(comment(1), comment(2, { parentCommentId: id(1) })));
