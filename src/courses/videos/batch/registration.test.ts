import { expect, test } from 'vitest';

import { bindVideo } from '../../../../sandbox/world/videoLibrary';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { videoScene } from '../../testing/videoScene';
import { resolveBatchVideoReleaseConfig } from '../videoFlags';
import { appendVideoBatchFiles, pickVideoBatchFiles } from './batchSelection';
import { createExpoVideoBatchRegistration } from './createExpoVideoBatchRegistration';

const POST = 'POST /communities/{id}/video-batches';

async function prepared() {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const sandbox = connectSandbox();
  const scene = videoScene(sandbox, await sandbox.signIn());
  const submit = () => scene.registration.submitOriginal(scene.signal);
  return { ...sandbox, ...scene, stored, submit, record: await scene.prepare() };
}

test.each([
  [{ lost: 'after' }, /./],
  [{ refuse: 401 }, /./],
  [{ change: 'items.0.asset.fileSize', to: 1 }, '批次回执与原始文件或课时不符，请核对原请求'],
] as const)('after %j only the same request is sent again', async (fault, sentence) => {
  const { faults, sent, submit, prepare, registration, record } = await prepared();
  const expired = watchSessionExpiry();
  faults.once(POST, fault);
  await expect(submit()).rejects.toThrow(sentence);
  expect(expired).toHaveBeenCalledTimes('refuse' in fault ? 1 : 0);
  expect(await registration.restore()).toMatchObject({ phase: 'unknown' });
  await expect(prepare(true)).rejects.toThrow('请先处理原批次，不会重新生成请求或覆盖原记录');

  expect(await submit()).toMatchObject({ phase: 'registered' });
  await submit();
  const original = { key: record.body.idempotencyKey, body: record.body };
  expect(sent(POST)).toMatchObject([original, original]);
});

test('a changed lesson allows a new attempt, which keeps the old record and its fingerprints', async () => {
  const { world, course, lessons, stored, submit, registration, signal } = await prepared();
  bindVideo(world, course, lessons[1]!, world.videoLibrary.videos[0]!);
  const old = await submit();
  expect(old).toMatchObject({ phase: 'conflict', errorCode: 'VIDEO_BATCH_TARGET_CHANGED' });
  await expect(submit()).rejects.toThrow('目标课时已变化，需要重新核对并单独确认新尝试');

  const next = await registration.prepare(old.body.files, signal, true);
  await expect(registration.fileFingerprints(next)).rejects.toThrow('原批次缺少可核对的文件指纹');
  await registration.rememberFiles(next, [], old);
  expect(await registration.fileFingerprints(next)).toEqual(await registration.fileFingerprints(old));
  expect(next.body.idempotencyKey).not.toBe(old.body.idempotencyKey);
  expect(stored.get(`${registration.storageKey}.history.${old.body.idempotencyKey}`)).toBe(
    JSON.stringify(old),
  );
  expect(await submit()).toMatchObject({ phase: 'registered' });
});

test.each<[string, (key: string) => boolean]>([
  ['fingerprints', (key) => key.includes('.files.')],
  ['record', (key) => !key.includes('.files.') && !key.includes('.history.')],
])('a batch whose %s the phone had no room for can be prepared again', async (_, isRefused) => {
  const { stored, submit, prepare } = await prepared();
  await submit();
  const memory = createMemoryStore(stored);
  const write = async (key: string, text: string) => {
    if (isRefused(key)) throw new Error('The storage is full.');
    stored.set(key, text);
  };
  setSecureStore({ ...memory, write });
  await expect(prepare(true)).rejects.toThrow('The storage is full.');
  setSecureStore(memory);
  await prepare(true);
  expect(await submit()).toMatchObject({ phase: 'registered' });
});

test('any other conflict is final', async () => {
  const { faults, sent, submit, prepare } = await prepared();
  faults.once(POST, { refuse: 409 });
  expect(await submit()).toMatchObject({ phase: 'conflict', errorCode: 'UNCLASSIFIED_409' });
  await expect(submit()).rejects.toThrow('原请求状态存在冲突，原单已保留；不可创建新尝试');
  await expect(prepare(true)).rejects.toThrow('请先处理原批次');
  expect(sent(POST)).toHaveLength(1);
});

test.each([
  ['cut short', (text: string) => text.slice(0, -1)],
  ['too long', (text: string) => text.padEnd(300_001)],
  ['of another server', (text: string) => text.replace('https://', 'https://x')],
  ['registered without a receipt', (text: string) => text.replace('prepared', 'registered')],
])('a record that is %s blocks, and stays', async (_, damage) => {
  const { stored, registration, submit, sent } = await prepared();
  const text = damage(stored.get(registration.storageKey)!);
  stored.set(registration.storageKey, text);
  await expect(submit()).rejects.toThrow('原批次记录无法核对，已保留；请勿重新提交');
  expect(stored.get(registration.storageKey)).toBe(text);
  expect(sent(POST)).toEqual([]);
});

test('a second client waits for the first, and one that is switched off does nothing', async () => {
  const { context, submit, signal } = await prepared();
  const other = (enabled: boolean) => createExpoVideoBatchRegistration(context, () => true, enabled);
  const first = submit();
  await expect(other(true).submitOriginal(signal)).rejects.toThrow('原批次正在处理中，请勿重复操作');
  await first;
  await expect(other(false).restore()).rejects.toThrow('视频批次登记尚未开放');
  expect(resolveBatchVideoReleaseConfig({ transfer: 'true' }, true).transfer).toBe(false);
});

test('a selection takes videos only, each once and at most 200', async () => {
  const { pick } = await prepared();
  willPickFiles([{ name: '讲义.pdf', content: '字' }]);
  await expect(pickVideoBatchFiles()).rejects.toThrow('文件格式无法核对，请重新选择视频');
  const files = await pick();
  const rows = appendVideoBatchFiles([], files);
  expect(() => appendVideoBatchFiles(rows, files.slice(1))).toThrow('同一文件已在本批次中，请勿重复添加');
  expect(() => appendVideoBatchFiles(Array(199).fill(rows[0]), files)).toThrow('每批请选择1至200个视频文件');
});
