/*
 * Checks how strictly each reply is read. Upload grants and receipts must be refused when a detail
 * is off, while records in the list must show even with unknown or missing values. The samples are
 * valid replies, and the cases change one field at a time.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { checkedPage } from '../../core/paging/checkedPage';
import {
  type FeedbackRecord,
  readFeedbackPage,
  verifyFeedbackReceipt,
  verifyFeedbackUpload,
} from './feedbackReplies';

const objectKey = 'feedback/a/0123456789abcdef.png';
const grantFor = (uploadUrl: unknown) => ({
  reference: 'fdoc1.a.b',
  upload: { method: 'PUT', objectKey, headers: {}, uploadUrl },
});
const text = { category: 'bug', title: '标题', body: '详细的说明' } as const;
const time = '2026-01-02T03:04:05.000Z';
const receipt = {
  ...text,
  id: '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d',
  status: 'submitted',
  imageUrls: [objectKey],
  adminReply: null,
  repliedAt: null,
  resolvedAt: null,
  createdAt: time,
  updatedAt: time,
};
const readReceipt = (reply: unknown) => verifyFeedbackReceipt(reply, text, [objectKey]);
/**
 * Passes the records through the page check as well, as page 1 with 10 to a page.
 */
const readRecords = (reply: unknown) =>
  checkedPage<FeedbackRecord>(readFeedbackPage(reply), 1, 10, ({ id }) => id, 'exact').items;

testReader('the grant for a picture', verifyFeedbackUpload, grantFor('https://a.example/b'), grantFor(null));
testReader('the receipt of feedback', readReceipt, receipt);
testReader('earlier feedback', readRecords, { items: [receipt], total: 1 });

// A missing address is refused although null is allowed. The others are plain http, an address
// with a user name and one with a fragment.
test.each([undefined, 'http://a.example/b', 'https://me@a.example/b', 'https://a.example/b#c'])(
  'no picture goes to %s',
  (address) => expect(() => verifyFeedbackUpload(grantFor(address))).toThrow('反馈图片上传地址无法确认'),
);

// In turn: a picture named by its reference instead of its object key, feedback already in
// progress, another title, and a change one second after creation.
test.each([
  { imageUrls: ['fdoc1.a.b'] },
  { status: 'in_progress' },
  { title: '别的' },
  { updatedAt: '2026-01-02T03:04:06.000Z' },
])('a receipt with %j confirms nothing', (other) => {
  expect(() => readReceipt({ ...receipt, ...other })).toThrow('反馈受理结果尚未确认');
});

test('a record of an unknown kind still shows', () => {
  expect(readRecords([{ id: 'a', category: 'praise', status: 'archived' }])).toMatchObject([
    { categoryLabel: '其他', statusLabel: '状态待确认', imageCount: 0 },
  ]);
});
