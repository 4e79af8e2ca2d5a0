/*
 * Runs the registration, storage, transfer and binding code against a sandbox server, and checks
 * what is stored, what is sent and which sentence a refusal carries. A scene begins with both
 * paths opened, then an empty in-memory store, a sandbox and a signed-in member. The sending tests
 * and most storage tests go on from a batch of two files that is already registered. Faults are
 * set just before the call they should hit, and the request log then shows how far that call got.
 */
import { randomUUID } from 'node:crypto';

import { describe, expect, test } from 'vitest';

import { bindVideo } from '../../../../sandbox/world/videoLibrary';
import { connectSandbox } from '../../../core/testing/sandbox';
import { files } from '../../../platform/files';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { videoBatchCompleted, type VideoBatchRequest } from './batch/videoBatchRequest';
import { videoBindingStorage } from './binding/videoBindingStorage';
import {
  batchScene,
  BIND,
  CANCEL,
  filmed,
  GRANT,
  NOTICE,
  PUT,
  REGISTER,
} from '../../../courses/testing/iosBatchScene';

const always = () => true;

/**
 * Gives each test its own store and sandbox, so revisions and request counts start afresh. The map
 * behind the store is returned as kept, which lets a test read or damage the raw text.
 */
async function open() {
  setOpenPaths(['courseVideoBatchCasEnabled', 'courseVideoBindingEnabled']);
  const kept = new Map<string, string>();
  setSecureStore(createMemoryStore(kept));
  const sandbox = connectSandbox();
  return { ...sandbox, ...batchScene(sandbox, await sandbox.signIn()), kept };
}
type Scene = Awaited<ReturnType<typeof open>>;

async function registered() {
  const scene = await open();
  const { value } = await scene.register('1.mp4', '2.mp4');
  const client = await scene.transfer();
  // Counts the requests in the order grant, file, notice, so [2, 2, 3] means two grants, two files
  // sent and three notices.
  const counts = () => [GRANT, PUT, NOTICE].map((route) => scene.sent(route).length);
  return {
    ...scene,
    value,
    client,
    counts,
    first: value.receipt!.items[0]!,
    upload: () => client.upload(scene.signal),
  };
}

test('as shipped, nothing is prepared, bound or even asked for', async () => {
  const { select, registration, binding, lessons, readyVideo, signal, log } = await open();
  const selection = await select('1.mp4');
  // Signing in and selecting may already have used the log, so its length is taken here, and the
  // paths are shut only after that. An equal length at the end proves that neither refused call
  // sent a request.
  const requests = log.length;
  setOpenPaths([]);
  await expect(registration.prepareConfirmation(selection, false)).rejects.toThrow('批次登记暂未开放');
  await expect(binding.prepare(lessons[0]!.id, readyVideo.id, signal)).rejects.toThrow('素材关联暂未开放');
  expect(log).toHaveLength(requests);
});

describe('registering', () => {
  // Both changes happen between the confirmation and create: one edits the course, the other puts
  // different content under the same URI. So create has to check both again instead of relying on
  // the confirmation.
  test.each<[string, (scene: Scene, uri: string) => unknown]>([
    ['课程版本已变化', ({ course }) => (course.title = '修旧书')],
    ['文件已变化', (_, uri) => files.writeText(uri, '3.mp4')],
  ])('%s after the confirmation: nothing is written or sent', async (sentence, change) => {
    const scene = await open();
    const selection = await scene.select('1.mp4');
    const confirmation = await scene.registration.prepareConfirmation(selection, false);
    await change(scene, selection.files[0]!.uri);
    await expect(scene.registration.create(confirmation, selection)).rejects.toThrow(sentence);
    expect([await scene.storage.read(), scene.sent(REGISTER)]).toEqual([null, []]);
  });

  test.each<[string, Partial<Scene['lessons'][number]>]>([
    ['has a video', { contentUrl: 'vod://1' }],
    ['is published', { published: true }],
    ['is an article', { type: 'article' }],
  ])('a lesson that %s is no target', async (_, change) => {
    const { lessons, register } = await open();
    // The lesson is edited in place before register runs. Each case breaks one condition of an
    // unpublished, empty video lesson and leaves the others alone.
    Object.assign(lessons[0]!, change);
    await expect(register('1.mp4')).rejects.toThrow('目标课时不是已保存的未发布空视频课时');
  });
});

describe('the stored batch', () => {
  test('only moves forward, and is not replaced while it is open', async () => {
    const { storage, value, first } = await registered();
    const transfers = { [first.id]: { phase: 'sending', videoId: 'v1' } } as const;
    // The starting point for the refusals: one transfer under way and a cancellation asked for. It
    // is saved first, so that each change below would take something back.
    const base = { ...value, transfers, cancelRequested: true };
    const { revision } = await storage.save(base, (await storage.read())!.revision, always);
    // In turn: another key, lost target conditions, a withdrawn cancellation, a forgotten
    // transfer, and a transfer that moves on to "sent" but for v2 instead of v1. The last shows
    // that a later phase doesn't excuse another video.
    const changes: Partial<VideoBatchRequest>[] = [
      { key: randomUUID() },
      { expectedBindings: undefined },
      { cancelRequested: false },
      { transfers: {} },
      { transfers: { [first.id]: { phase: 'sent', videoId: 'v2' } } },
    ];
    for (const change of changes) {
      await expect(storage.save({ ...base, ...change }, revision, always)).rejects.toThrow(
        '原批次记录已变化',
      );
    }
    // Here the content is acceptable and only the revision is one behind, so a writer with an
    // outdated record is refused as well.
    await expect(storage.save(base, revision - 1, always)).rejects.toThrow('原批次记录已变化');
    const fresh = { ...value, key: randomUUID(), receipt: null, confirmed: false };
    // Both modes exist to replace a batch, yet neither may push out one that is still open, even
    // for a well-formed new request.
    for (const mode of ['retry-rejected', 'next-completed'] as const) {
      await expect(storage.save(fresh, revision, always, mode)).rejects.toThrow('不能替换未确认的原批次');
    }
    expect((await storage.read())!.revision).toBe(revision);
  });

  test('stays to the byte when it is damaged', async () => {
    const { storage, kept, value } = await registered();
    const stored = (await storage.read())!;
    const key = [...kept.keys()].find((name) => name.startsWith('ios_video_batch_'))!;
    // Each case spoils one part of a record that is otherwise valid, so each has its own sentence.
    // The last one puts the current key into the history in capitals, which must still count as
    // the same key.
    for (const [change, sentence] of [
      [{ identity: '[]' }, '原批次记录归属或内容无法确认'],
      [{ value: { ...value, receipt: null } }, '原批次记录内容无法确认'],
      [{ value: { ...value, expectedBindings: [] } }, '原批次目标条件不完整'],
      [{ value: { ...value, transfers: { other: { phase: 'starting' } } } }, '原上传身份无法确认'],
      [{ history: [{ ...value, key: value.key.toUpperCase() }] }, '批次历史存在重复编号'],
    ] as const) {
      const text = JSON.stringify({ ...stored, ...change });
      kept.set(key, text);
      await expect(storage.save(value, stored.revision, always)).rejects.toThrow(sentence);
      // A refused save must neither repair nor overwrite the damaged text, since it may be the
      // only trace of a batch that the server knows.
      expect(kept.get(key)).toBe(text);
    }
  });
});

describe('sending', () => {
  test('after a lost notice only the notice is repeated, and the batch completes once all is processed', async () => {
    const { faults, world, storage, client, upload, counts, signal } = await registered();
    faults.once(NOTICE, { lost: 'before' });
    // The pattern accepts any message that isn't empty; only the failure matters here, not its
    // wording.
    await expect(upload()).rejects.toThrow(/./);
    await upload();
    // The first run sends a grant, a file and the lost notice, then stops. The second repeats that
    // notice and sends all three for the second file: 2 grants, 2 files, 3 notices.
    expect(counts()).toEqual([2, 2, 3]);
    // The video service hasn't noticed the files when it's asked for the first time.
    for (let looks = 0; looks < 2; looks++) await client.inspect(signal);
    expect(videoBatchCompleted((await storage.read())!.value)).toBe(false);
    world.later.decide('video processing');
    // The decision changes only the sandbox. The stored batch counts as completed once inspect has
    // fetched the new state and saved it.
    await client.inspect(signal);
    expect(videoBatchCompleted((await storage.read())!.value)).toBe(true);
  });

  test('an unclear transfer is repeated only on request, and with the same file', async () => {
    const { faults, world, client, upload, counts, first, value, signal } = await registered();
    faults.once(PUT, { lost: 'before' });
    await expect(upload()).rejects.toThrow(/./);
    // Without an item's id, upload doesn't repeat a file whose outcome is unknown. It stops at the
    // first item, so the second file is never reached.
    await expect(upload()).rejects.toThrow('原文件传输结果未确认');
    await files.writeText(value.plan.files[0]!.uri, '3.mp4');
    await expect(client.upload(signal, first.id)).rejects.toThrow('原文件已变化');
    // Naming the item allows the repeat, and the URI map supplies a new copy with the original
    // content, because the planned file was overwritten above.
    await client.upload(signal, first.id, { [first.id]: (await filmed('1.mp4'))[0]!.uri });
    expect(counts()).toEqual([2, 2, 1]);
    // The repeat goes to the same library asset and must not leave a second video there.
    expect(
      world.courseUploads.videos.filter(({ libraryAssetId }) => libraryAssetId === first.asset.id),
    ).toHaveLength(1);
  });

  // The first three cases change the sandbox's state after registration, the last two alter a
  // single grant reply. All must be noticed before the first PUT.
  test.each<[string, (scene: Scene) => unknown]>([
    ['发布方式已变化', ({ world }) => (world.videoLibrary.batches[0]!.publishMode = 'all_ready')],
    [
      '原素材正在准备、结果待确认或处理失败',
      ({ world }) => (world.videoLibrary.batches[0]!.items[0]!.video.status = 'failed'),
    ],
    ['目标课时或权限状态已变化', ({ lessons }) => (lessons[0]!.published = true)],
    ['上传授权与原素材不一致', ({ faults }) => faults.once(GRANT, { change: 'upload.fileSize', to: 1 })],
    ['原上传授权未就绪', ({ faults }) => faults.once(GRANT, { change: 'credentials', to: null })],
  ])('%s: no byte leaves', async (sentence, change) => {
    const scene = await registered();
    change(scene);
    await expect(scene.upload()).rejects.toThrow(sentence);
    expect(scene.sent(PUT)).toEqual([]);
  });

  test('a cancellation that was asked for stops the uploads, though its request was lost', async () => {
    const { faults, client, upload, signal } = await registered();
    faults.once(CANCEL, { lost: 'before' });
    await expect(client.cancel(signal)).rejects.toThrow(/./);
    // The wish to cancel is saved before the request goes out, so the lost request still blocks
    // uploads. Asking again then completes the cancellation.
    await expect(upload()).rejects.toThrow('本批取消已申请或已生效');
    expect(await client.cancel(signal)).toMatchObject({ publishState: 'cancelled' });
  });
});

describe('binding', () => {
  test('a conflict overwrites nothing and gives a fresh preview, which can be bound', async () => {
    const { world, course, binding, lessons, readyVideo, signal } = await open();
    const preview = await binding.prepare(lessons[0]!.id, readyVideo.id, signal);
    const other = world.videoLibrary.videos.at(-1)!;
    // Binds another video directly in the sandbox, which makes the preview taken above outdated.
    bindVideo(world, course, lessons[0]!, other);
    const refused = await binding.bind(preview, signal);
    // A conflict is returned, not thrown, and its preview names the video that is bound now.
    // Binding with that preview is a new decision based on the current state.
    expect(refused).toMatchObject({ conflict: true, preview: { target: { assetId: other.id } } });
    expect(await binding.bind(refused.preview!, signal)).toMatchObject({ result: { confirmed: true } });
  });

  test('any other 409 leaves the request pending, and no save gets past it', async () => {
    const { faults, context, binding, lessons, readyVideo, signal } = await open();
    const preview = await binding.prepare(lessons[0]!.id, readyVideo.id, signal);
    faults.once(BIND, { refuse: 409 });
    await expect(binding.bind(preview, signal)).rejects.toMatchObject({ status: 409 });
    expect(await binding.query(signal)).toMatchObject({ confirmed: false });
    await expect(binding.bind(preview, signal)).rejects.toThrow('请先查询原关联请求');

    const storage = videoBindingStorage(context);
    const { commands, revision } = (await storage.read())!;
    const pending = commands[0]!;
    // Dropping the pending command, altering it and adding another behind it are all refused.
    // Until its outcome is known, the list can't be used to get round it.
    for (const list of [
      [],
      [{ ...pending, expectedAssetRevision: 9 }],
      [pending, { ...pending, id: randomUUID() }],
    ]) {
      await expect(storage.save(list, revision, always)).rejects.toThrow('原关联请求不能覆盖或跳过');
    }
  });
});
