/*
 * Checks the rules around a post being edited, sold, given documents or kept as a draft. The edit
 * tests share one server reply and the write it confirms, both built from the constants below, and
 * a case alters one part of them so that the refusal has a single cause. The paid post test works
 * with a signed-in author whose `faults` alter a reply and whose `sent` lists the requests made.
 * The last two tables start from an accepted document or draft and spread one change over it.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { addFile } from '../../platform/files.node';
import { inspectDocument } from './documents/inspectDocument';
import { validatePostLocalDraft } from './drafts/postLocalDraft';
import { readEditedPost, verifyPostWrite } from './edit/editedPost';
import {
  assertPaidPostStillEditable,
  canEditPaidPost,
  paidPostDraft,
  paidPostEditPayload,
} from './paid/paidPostEditRules';
import { emptyIOSPaidPost, prepareIOSPaidPost } from './paid/paidPostForm';
import { signedInAuthor } from '../testing/signedInAuthor';

const privateFile = { id: 'f', visibility: 'paid', status: 'ready', publicUrl: null };
const paid = {
  offerId: 'o',
  unlocked: true,
  priceMinor: 8,
  diamondAmount: 8,
  protectedBody: '秘',
  attachments: [privateFile],
};
const texts = { id: 'p', communityId: 'c', title: '题', body: '文', status: 'draft' };
const free = { ...texts, author: { id: 'u' }, publishedAt: null, attachments: [{ id: 'a' }, { id: 'b' }] };
const reply = { ...free, paidContent: paid };
const post = readEditedPost(reply);
/**
 * Attachment ids stand in the opposite order to the reply's, and the paid body ends in a blank the
 * reply lacks. The write is still confirmed, so neither difference may count when the two are
 * compared.
 */
const written = {
  ...texts,
  authorId: 'u',
  attachmentIds: ['b', 'a'],
  paidAttachmentIds: ['f'],
  paidContent: { body: '秘 ', priceMinor: 8 },
};

testReader('an edited post', (value) => ({ ...readEditedPost(value), paidContent: null }), free);

test.each([
  ['one more attachment', { attachments: [...free.attachments, { id: 'c' }] }],
  ['another author', { author: { id: 'v' } }],
  ['no paid part', { paidContent: null }],
  ['two prices', { paidContent: { ...paid, diamondAmount: 9 } }],
  ['a locked body', { paidContent: { ...paid, unlocked: false } }],
  [
    'a public paid file',
    { paidContent: { ...paid, attachments: [{ ...privateFile, publicUrl: 'https://a' }] } },
  ],
])('a post with %s confirms no write', (_, change) => {
  // The unaltered reply passes first, which shows that the refusal on the next line comes from the
  // change alone.
  expect(verifyPostWrite(reply, written).id).toBe('p');
  expect(() => verifyPostWrite({ ...reply, ...change }, written)).toThrow('保存结果还没确认');
});

test('a paid part may be locked where its body is not asked for, but never unexpected', () => {
  const locked = { ...reply, paidContent: { ...paid, unlocked: false } };
  expect(verifyPostWrite(locked, written, { privateBodyRequired: false }).id).toBe('p');
  // Here the reply has a paid part that the write never mentioned, and that is refused too.
  expect(() => verifyPostWrite(reply, { ...written, paidContent: undefined })).toThrow('保存结果还没确认');
  expect(() => paidPostDraft(readEditedPost(locked))).toThrow('付费正文暂时无法读取');
});

test('the paid part of a draft can be changed, and that of a published post cannot', () => {
  const form = paidPostDraft(post);
  const published = { ...post, status: 'published' };
  expect(paidPostEditPayload(post, '文 ', form)).toEqual({
    body: '文',
    paidContent: { body: '秘', priceMinor: 8 },
  });
  // With an unchanged preview a published post yields an empty payload, so the paid part in the
  // form isn't sent; a changed preview throws instead.
  expect(paidPostEditPayload(published, '文', form)).toEqual({});
  expect(() => paidPostEditPayload(published, '改', form)).toThrow('已发布图文的免费预览');
  expect(() => paidPostEditPayload(post, '文', emptyIOSPaidPost)).toThrow('请填写免费预览和付费正文');
  assertPaidPostStillEditable(post, readEditedPost(reply));
  // The post read afresh must exist, still be a draft and hold the same paid body.
  for (const fresh of [null, published, { ...post, paidContent: { ...paid, protectedBody: '改' } }]) {
    expect(() => assertPaidPostStillEditable(post, fresh)).toThrow('图文已被修改或发布');
  }
});

test('a paid post needs a whole price, and a community that may sell it', async () => {
  const { inputs, faults, sent } = await signedInAuthor();
  const { access, accountId, communityId, token } = inputs;
  const ASK = 'GET /posts/paid-capabilities';
  const prepare = (diamonds: string) =>
    prepareIOSPaidPost({ enabled: true, diamonds, body: ' 秘 ' }, '文', communityId, token, undefined, true);
  // '0' and '007' fail on the first digit and '1.5' on the point. '100001' has six digits and fits
  // the pattern, but exceeds `MAX_DIAMONDS`. The price is tested before the community is asked,
  // hence no request below.
  for (const price of ['0', '007', '100001', '1.5'])
    await expect(prepare(price)).rejects.toThrow('解锁钻石须为');
  expect(sent(ASK)).toEqual([]);
  expect(await prepare('100000')).toEqual({ paidContent: { body: '秘', priceMinor: 100_000 } });
  // The text 'true' isn't the boolean `true`, so it leaves selling shut.
  faults.once(ASK, { change: 'diamondPaymentsEnabled', to: 'true' });
  await expect(prepare('1')).rejects.toThrow('暂未开放钻石付费图文');
  // Attachments matter here because `prepare` passes `true` for `hasPrivateAttachments`.
  faults.once(ASK, { change: 'privateAttachmentsEnabled', to: false });
  await expect(prepare('1')).rejects.toThrow('暂未开放付费附件');
  // The first copy is moved to the author's community; the second keeps 'c' and may not be edited.
  expect([{ ...post, communityId }, post].map((one) => canEditPaidPost(access, accountId, one))).toEqual([
    true,
    false,
  ]);
});

test.each([
  [{ name: 'report' }, '请选择 PDF'],
  [{ name: 'a/b.pdf' }, '请选择 PDF'],
  [{ mimeType: 'text/plain' }, '文档类型与扩展名不一致'],
  [{ uri: 'content://a' }, '无法读取文档'],
  [{ uri: 'file:///gone.pdf' }, '文档必须是本机可读文件'],
  [{ size: 5 }, '文档大小已变化'],
])('a picked document with %o is refused', async (change, sentence) => {
  // The upper-case extension is accepted and gives the type, as no `mimeType` is passed. '%PDF' is
  // four bytes long, so a claimed size of 5 contradicts the file.
  const picked = { uri: addFile('a.pdf', '%PDF'), name: '.PDF' };
  expect(await inspectDocument(picked)).toMatchObject({ mimeType: 'application/pdf', byteSize: 4 });
  await expect(inspectDocument({ ...picked, ...change })).rejects.toThrow(sentence);
});

const image = { uri: 'ph://1', fileName: 'a.jpg', mimeType: 'image/jpeg', byteSize: 1 };
const pdf = { uri: 'file:///a', fileName: 'a.pdf', mimeType: 'application/pdf', byteSize: 1 };
const draft = {
  title: '',
  body: '',
  submitToPlaza: true,
  paidPost: emptyIOSPaidPost,
  assets: [image],
  documents: [pdf],
};

test.each([
  [{ assets: Array.from({ length: 9 }, () => image) }, '图文草稿无法读取，请保留原记录'],
  [{ documents: [{ ...pdf, uri: 'ph://1' }] }, '附件草稿无法读取，请保留原记录'],
  [{ documents: [{ ...pdf, visibility: 'all' }] }, '文档可见范围无法确认，请保留原草稿'],
  [{ documents: [{ ...pdf, attachmentId: '' }] }, '文档草稿无法读取'],
])('a stored draft is refused: %#', (change, sentence) => {
  // An unknown key is dropped, and a document without a visibility becomes a 'preview' one; a
  // visibility that is present but unknown is refused below.
  expect(validatePostLocalDraft({ ...draft, more: 1 })).toEqual({
    ...draft,
    documents: [{ ...pdf, visibility: 'preview' }],
  });
  expect(() => validatePostLocalDraft({ ...draft, ...change })).toThrow(sentence);
});
