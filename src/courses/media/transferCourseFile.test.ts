import { createHash, randomUUID } from 'node:crypto';

import { afterEach, expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { connectSandbox } from '../../core/testing/sandbox';
import { addFile, files } from '../../platform/files.node';
import { createExpoCourseUploadPorts } from './courseUploadPorts';
import type { UploadLease } from './transferCourseFile';

const PUT = 'PUT /{...key}';
const CONTENT = 'v'.repeat(100_000);
const objectKey = 'sv/第一课.mp4';

afterEach(() => vi.useRealTimers());

/** A video on the phone, with a PUT that the phone has signed for the sandbox's storage. */
async function prepare() {
  const sandbox = connectSandbox({ now: Date.now }); // no reply tells this phone another time
  const ports = createExpoCourseUploadPorts(() => true);
  const facts = { mimeType: 'video/mp4', byteSize: CONTENT.length };
  const fingerprint = createHash('md5').update(CONTENT).digest('hex');
  const file = { ...facts, uri: addFile('a.mp4', CONTENT), fileName: 'a.mp4', fingerprint };
  const credentials = sandbox.world.storage.grantVideo({ ...facts, objectKey });
  const lease: UploadLease = await ports.prepareVod(credentials, file.mimeType);
  const authority = randomUUID();
  const abort = new AbortController();
  const progress: number[] = [];
  return {
    ...sandbox,
    file,
    lease,
    abort,
    progress,
    send: (signal = abort.signal) =>
      ports.transfer(file, lease, signal, (percent) => progress.push(percent), authority),
    stopped: () => ports.transferStopped(authority),
    arrived: () => sandbox.world.storage.arrived(objectKey),
  };
}

type Prepared = Awaited<ReturnType<typeof prepare>>;

test('a signed video arrives whole, with its progress', async () => {
  const { send, arrived, progress, stopped } = await prepare();
  expect(stopped()).toBe(false);
  await send();
  expect(arrived()?.read().toString()).toBe(CONTENT);
  expect(progress).toEqual([65, 100]);
  expect(stopped()).toBe(true);
});

test.each<[string, (prepared: Prepared) => unknown]>([
  ['上传已取消，请查询原任务', ({ abort }) => abort.abort()],
  ['上传授权地址不安全', ({ lease }) => (lease.url = lease.url.replace('https', 'http'))],
  ['本地文件已变化，请重新选择原文件', ({ file }) => files.writeText(file.uri, CONTENT.toUpperCase())],
  ['本地文件已变化，请重新选择原文件', ({ file }) => files.remove(file.uri)],
])('nothing is sent after %s', async (sentence, spoil) => {
  const prepared = await prepare();
  await spoil(prepared);
  await expect(prepared.send()).rejects.toThrow(sentence);
  expect(prepared.log).toEqual([]);
});

test('nothing is sent after a cancel that came while the file was read', async () => {
  const { send, abort, log } = await prepare();
  const sending = send();
  abort.abort();
  await expect(sending).rejects.toThrow('上传已取消，请查询原任务');
  expect(log).toEqual([]);
});

test.each<[string, (lease: UploadLease) => unknown]>([
  ['another date', ({ headers }) => (headers.Date = new Date(Date.now() + 5000).toUTCString())],
  ['no token', ({ headers }) => delete headers['x-oss-security-token']],
  ['one more header', ({ headers }) => (headers['x-oss-object-acl'] = 'public-read')],
])('the storage refuses a signed PUT with %s', async (_, spoil) => {
  const { lease, send, arrived } = await prepare();
  spoil(lease);
  await expect(send()).rejects.toThrow('文件传输尚未确认，请查询原任务');
  expect(arrived()).toBeNull();
});

test.each<[Fault, string]>([
  [{ refuse: 503 }, '文件传输尚未确认，请查询原任务'],
  [{ lost: 'after' }, 'fetch failed'],
])('after %j the transfer has stopped and is not repeated', async (fault, sentence) => {
  const { faults, send, stopped, sent } = await prepare();
  faults.once(PUT, fault);
  await expect(send()).rejects.toThrow(sentence);
  expect([stopped(), sent(PUT).length]).toEqual([true, 1]);
});

test('of two transfers under one authority only one runs, until it is cancelled', async () => {
  const { faults, send, abort, stopped, sent } = await prepare();
  faults.hold(PUT);
  const both = [send(), send()].map((sending) => sending.catch((error: Error) => error.message));
  expect(await Promise.race(both)).toBe('原传输仍在处理中，不能重复上传');
  await expect.poll(() => sent(PUT)).toHaveLength(1);
  expect(stopped()).toBe(false);
  abort.abort();
  expect(await Promise.all(both)).toContain('上传已取消，请保留并查询原任务');
  await expect.poll(stopped).toBe(true);
  await send(new AbortController().signal);
  expect(sent(PUT)).toHaveLength(2);
});

test('a transfer is given up after half an hour', async () => {
  const { faults, send, arrived, stopped } = await prepare();
  faults.hold(PUT);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let outcome = 'running';
  send().catch((error: Error) => (outcome = error.message));
  while (!arrived() && outcome === 'running') await new Promise(setImmediate);
  await vi.advanceTimersByTimeAsync(1_799_999);
  expect(outcome).toBe('running');
  await vi.advanceTimersByTimeAsync(1);
  expect(outcome).toBe('上传超时，请查询原任务');
  vi.useRealTimers();
  await expect.poll(stopped).toBe(true);
});
