/*
 * Exercises the draft slot against the secure store: the first test walks one slot through its
 * revisions, the second damages the stored text directly. Together they show that a refused write
 * leaves the record as it was.
 */
import { expect, test } from 'vitest';

import { API_URL } from '../../../core/api';
import { dottedCodePoints } from '../../../core/journal/keySpellings';
import { is } from '../../../core/shape';
import { secureStore } from '../../../platform/secureStore';
import { editablePublishDraftStorage } from './editablePublishDraftStorage';

/**
 * Rebuilt by hand from the slot's parts, so that the damage test can reach the record behind the
 * storage's back.
 */
const KEY = ['ztv_editable_publish_v1', API_URL, 'a', 'post'].map(dottedCodePoints).join('_');
const slot = editablePublishDraftStorage('a', 'post', (value) =>
  is.string.require(value, () => new Error('坏草稿')),
);
const yes = () => true;

test('there is one draft for all communities, and only who has read it replaces it', async () => {
  // Erasing needs a stored community, and the empty slot has none. `discard` then creates revision
  // 1, the save makes it 2 and the last erase 3.
  await expect(slot.erase(null, yes)).rejects.toThrow('请先确认草稿所属社群');
  expect(await slot.discard('c', null, yes)).toMatchObject({ revision: 1, value: null });
  // Not awaited yet: the next save is issued with the same revision 1 and must still lose.
  const first = slot.save('d', '甲', 1, yes);
  await expect(slot.save('c', '乙', 1, yes)).rejects.toThrow('本机草稿已变化，请重新读取后确认');
  await expect(slot.erase(2, () => false)).rejects.toThrow('本机草稿已变化，请重新读取后确认');
  await expect(slot.save('c', '字'.repeat(120_000), 2, yes)).rejects.toThrow('草稿较大，暂时无法保存在本机');
  expect(await slot.read()).toEqual(await first);
  expect(await slot.erase(2, yes)).toMatchObject({ communityId: 'd', revision: 3, value: null });
});

test.each([
  ['"accountId":"a"', '"accountId":"b"', '本机草稿与当前账号不匹配'],
  ['"revision":1', '"revision":0', '本机草稿与当前账号不匹配'],
  ['"甲"', '7', '坏草稿'],
  ['甲', '字'.repeat(120_000), '本机草稿无法读取，请保留原记录'],
])('a record that is damaged at %s blocks and stays', async (sound, damaged, sentence) => {
  // Null as the expected revision fits only an empty slot, so each case has to start with one.
  const text = JSON.stringify(await slot.save('c', '甲', null, yes)).replace(sound, damaged);
  await secureStore.write(KEY, text);
  await expect(slot.discard('c', 1, yes)).rejects.toThrow(sentence);
  expect(await secureStore.read(KEY)).toBe(text);
});
