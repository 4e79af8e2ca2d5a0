import { beforeEach, expect, test } from 'vitest';

import { API_URL } from '../../core/api';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { hexUnits } from '../../core/journal/keySpellings';
import { testReader } from '../../core/testing/replies';
import { draftOf, emptyFields } from '../form/publishFields';
import { createLocalPublishDraftStore } from './createLocalPublishDraftStore';
import { createPublishAttempt, readPublishResult } from './createPublishAttempt';
import { createSinglePublishDraftStore } from './createSinglePublishDraftStore';
import { readLocalPublishDraft } from './localPublishDraft';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';

beforeEach(() => setSecureStore(createMemoryStore()));

const paid = { enabled: false, body: '', price: '' };
const draft = (title: string) => draftOf({ ...emptyFields('2027-01-01T00:00:00.000Z'), title }, 'post', paid);
const asset = { uri: 'file:///a.png', fileName: 'a.png', mimeType: 'image/png', byteSize: 1 };
const KEY = `publish-local.v3.${hexUnits(new URL(API_URL).origin, 2)}.me.post`;
const owner = { accountId: 'me', apiUrl: API_URL, storage, isCurrent: () => true };

function storesIn(communityId: string) {
  const options = { ...owner, communityId, kind: 'post' } as const;
  const earlier = createLocalPublishDraftStore(options);
  return { earlier, ...createSinglePublishDraftStore(options, earlier) };
}

testReader('a draft', readLocalPublishDraft, { ...draft('甲'), assets: [asset] });
testReader('the result of an attempt', (reply) => readPublishResult(reply, 'a', ' 甲 '), {
  communityId: 'a',
  title: '甲',
  status: 'published',
});

test.each([
  [{ title: '长'.repeat(201) }, '本机草稿暂时无法读取'],
  [{ assets: Array(10).fill(asset) }, '本机草稿暂时无法读取'],
  [{ assets: [{ ...asset, uri: 'https://a.example/a.png' }] }, '本机草稿暂时无法读取'],
  [{ paid: { ...paid, more: 1 } }, '本机草稿暂时无法读取'],
  [{ activityOptions: {} }, '本机活动草稿不完整'],
  [{ courseOptions: {} }, '本机课程草稿不完整'],
])('a draft with %o is refused', (odd, sentence) => {
  expect(() => readLocalPublishDraft({ ...draft(''), ...odd })).toThrow(sentence);
});

test('a draft is replaced only by someone who has seen it, and cleared only in its own community', async () => {
  const [here, there] = [storesIn('a'), storesIn('b')];
  await here.save(draft('甲'));
  await here.save(draft('甲'));
  const { revision } = await here.inspect();
  await expect(here.save(draft('乙'))).rejects.toThrow('已有不同的本机草稿，请确认后再覆盖');
  await expect(there.save(draft('甲'))).rejects.toThrow('已有不同的本机草稿，请确认后再覆盖');
  await there.clear();
  expect(await there.read()).toBeNull();
  expect(JSON.stringify(await here.read())).toBe(JSON.stringify(draft('甲')));

  await there.save(draft('乙'), revision);
  await expect(there.save(draft('乙'), revision)).rejects.toThrow('草稿已变化，请重新核对后保存');
  await there.clear(revision);
  expect(await here.inspect()).toMatchObject({ communityId: 'b', draft: { title: '乙' } });
});

test('a draft of the earlier format shows through until the slot is first written, and is never removed', async () => {
  const store = storesIn('a');
  await store.earlier.save(draft('旧'));
  expect(await store.inspect()).toMatchObject({
    draft: { title: '旧' },
    revision: expect.stringMatching(/^legacy:/),
  });
  await store.clear();
  expect(await store.read()).toBeNull();
  expect(await store.earlier.read()).toEqual(draft('旧'));
});

test.each([
  [KEY, '{"version":2}', '本机草稿记录异常，已保留，请先核对'],
  ['publish-local.v1.me.a.post', '{}', '旧版本机记录的所属服务尚未确认'],
])('what can’t be read under %s blocks and stays', async (key, text, sentence) => {
  await storage.write(key, text);
  await expect(storesIn('a').save(draft('甲'))).rejects.toThrow(sentence);
  await expect(storesIn('a').clear()).rejects.toThrow(sentence);
  expect(await storage.read(key)).toBe(text);
});

test('an attempt allows no second one, and ends only once its subject is known', async () => {
  const attempt = createPublishAttempt({ ...owner, communityId: 'a', kind: 'course' });
  await attempt.start(draft('甲'));
  await expect(attempt.start(draft('乙'))).rejects.toThrow('发布结果尚未确认，请先核对原记录，不要重复提交');
  await expect(attempt.finish()).rejects.toThrow('原发布结果尚未确认，不能清除记录');
  await expect(attempt.remember('7')).rejects.toThrow('发布响应不完整');
  await attempt.remember(crypto.randomUUID());
  await attempt.finish();
  expect(await attempt.read()).toBeNull();
});
