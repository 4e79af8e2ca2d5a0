/*
 * Gives a lesson a video from the library in two steps, with a record on the phone that outlasts
 * an interrupted request. prepare reads both sides without writing and returns a preview; bind
 * takes that preview, stores a pending command, sends it and, on success, ends in query. query
 * reads the lesson's binding again and settles the last command by it. While a command is pending,
 * prepare and bind refuse, so query has to come first.
 */
import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { isSafeInteger } from '../../../../core/json';
import { shutFlag } from '../../../../core/release/shutFlag';
import { fieldsOf } from '../../../../core/request/apiError';
import { deviceCrypto } from '../../../../platform/deviceCrypto';
import { readLibraryAsset } from '../../media/libraryAsset';
import { type VideoContext, type VideoRequests, videoRequests } from '../videoRequests';
import { fetchVideoBinding, isBoundTo, type LessonVideoBinding, readVideoBinding } from './readVideoBinding';
import {
  type BindingCommand,
  hasPending,
  type StoredVideoBindings,
  videoBindingStorage,
} from './videoBindingStorage';

/** With this on, a video of the library can be given to a lesson. */
export const courseVideoBindingEnabled = shutFlag('courseVideoBindingEnabled');

/** What the member confirms. The request names both revisions, so that it overwrites nothing newer. */
export interface BindingPreview {
  target: LessonVideoBinding;
  asset: { id: string; revision: number; title: string };
}

const SHUT = '素材关联暂未开放或页面已变化，原记录仍保留';

/** A request to bind is written down first and sent once. After that, only the lesson's binding can settle it. */
export function createVideoBinding(
  context: VideoContext,
  isCurrent: () => boolean,
  onSaved: (record: StoredVideoBindings) => void,
) {
  const storage = videoBindingStorage(context);

  async function authorize(signal: AbortSignal): Promise<VideoRequests> {
    const api = videoRequests(context, signal, () => courseVideoBindingEnabled() && isCurrent(), SHUT);
    api.guard();
    ensure(isUuidText(context.communityId) && isUuidText(context.courseId), '当前课程归属无法确认');
    await api.verify();
    return api;
  }

  async function readSettled(api: VideoRequests) {
    const stored = await api.guarded(storage.read);
    ensure(!hasPending(stored?.commands), '请先查询原关联请求，不能重复提交');
    return stored;
  }

  /** Saves the list with this command as its last: in the place of its earlier state, or after all others. */
  async function keep(api: VideoRequests, stored: StoredVideoBindings | null, command: BindingCommand) {
    // Storage compares commands by position, so just the last one can be put back this way: moving
    // an earlier one to the end would be refused.
    const commands = [...(stored?.commands.filter(({ id }) => id !== command.id) ?? []), command];
    // Returns the saved record, whose revision the next save must name. bind passes it on when it
    // records a conflict.
    const saved = await api.guarded(() => storage.save(commands, stored?.revision ?? null, api.holds));
    onSaved(saved);
    return saved;
  }

  async function prepare(lessonId: string, assetId: string, signal: AbortSignal): Promise<BindingPreview> {
    const api = await authorize(signal);
    ensure(isUuidText(lessonId) && isUuidText(assetId), '目标课时或素材无法确认');
    await readSettled(api);
    const target = await fetchVideoBinding(api, context, lessonId);
    const { id, status, revision, title } = readLibraryAsset(await api.get('video-assets', assetId));
    ensure(id === assetId && status === 'ready', '所选素材尚未就绪或已变化');
    return { target, asset: { id, revision, title } };
  }

  async function query(signal: AbortSignal) {
    const api = await authorize(signal);
    const stored = await api.guarded(storage.read);
    const command = stored?.commands.at(-1);
    ensure(command, '暂无本机关联请求');
    const observation = await fetchVideoBinding(api, context, command.lessonId);
    const confirmed = isBoundTo(observation, command.assetId);
    // A pending command stays pending until the lesson is seen bound to its asset. A confirmed one
    // stays confirmed even if the lesson has since got another video; the returned flag tells what
    // this read showed.
    await keep(api, stored, { ...command, observation, status: confirmed ? 'confirmed' : command.status });
    return { confirmed, observation };
  }

  async function bind({ target, asset }: BindingPreview, signal: AbortSignal) {
    const api = await authorize(signal);
    const { lessonId, bindingRevision } = readVideoBinding(target, context, target.lessonId);
    ensure(isUuidText(asset.id) && isSafeInteger(asset.revision, 0), '所选素材版本无法确认');
    const body = {
      lessonId,
      expectedBindingRevision: bindingRevision,
      expectedAssetRevision: asset.revision,
    };
    const id = deviceCrypto.randomUuid();
    const command: BindingCommand = { id, assetId: asset.id, ...body, status: 'pending', observation: null };
    // Must be saved before the post. If the app ends in between or the reply is lost, the pending
    // command is what query later has to go by.
    const stored = await keep(api, await readSettled(api), command);

    let reply: unknown;
    try {
      reply = await api.post(['video-assets', asset.id, 'bind'], body);
    } catch (error) {
      const { status, code } = fieldsOf(error);
      // Just this conflict is taken to mean that nothing was bound. After another failure the
      // outcome is unknown, so the command stays pending.
      if (status !== 409 || code !== 'VIDEO_BINDING_CONFLICT') throw error;
      // The conflict has to be stored before prepare runs, because prepare refuses while a command
      // is pending. The new preview then carries freshly read revisions.
      await keep(api, stored, { ...command, status: 'conflict' });
      return { conflict: true, preview: await prepare(lessonId, asset.id, signal) } as const;
    }
    const bound = readLibraryAsset(reply);
    const binding = readVideoBinding(bound.binding, context, lessonId);
    ensure(
      bound.id === asset.id &&
        bound.status === 'ready' &&
        isBoundTo(binding, asset.id) &&
        binding.assetRevision === bound.revision,
      '关联结果尚未核对，请查询原目标',
    );
    // The reply alone doesn't confirm the command; query reads the binding once more and writes
    // the status. result.confirmed can still be false if the binding changed meanwhile.
    return { conflict: false, result: await query(signal) } as const;
  }

  return { prepare, bind, query };
}
