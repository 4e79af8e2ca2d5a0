import { nativeEntityId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { isOneOf, recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { fieldsOf, isAccessRefusal } from '../../../core/request/apiError';
import type { ClientContext } from '../../../core/request/scopedRequest';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import { type CourseVideoAsset, isUsableVideo, readCourseVideoAsset } from '../library/videoAsset';
import { libraryPath, videoRequests } from '../videoRequests';
import {
  fetchLessonBinding,
  invalidBinding,
  type LessonVideoBinding,
  readAndroidVideoBinding,
} from './lessonVideoBinding';

export interface BindingCheck {
  readonly target: LessonVideoBinding;
  readonly asset: Readonly<CourseVideoAsset>;
}

export interface BindingOutcome {
  status: 'ready' | 'pending' | 'changed' | 'conflict' | 'unknown';
  target?: LessonVideoBinding;
}

interface BindingOptions extends Omit<ClientContext, 'token'> {
  context: CourseMediaContext;
  enabled: boolean;
}

function classify({ target, asset }: BindingCheck, wanted: BindingCheck): BindingOutcome {
  const { id, revision } = wanted.asset;
  if (target.assetId !== id || asset.revision !== revision || target.assetRevision !== revision) {
    return { status: 'changed', target };
  }
  return { status: target.state === 'ready' && isUsableVideo(asset) ? 'ready' : 'pending', target };
}

/** Binds a video to one lesson. The revisions guard the write, and an unknown outcome is only ever read back. */
export function createAndroidVideoBindingClient(options: BindingOptions) {
  const context = { ...options.context };
  const { accountId, token, communityId, courseId, lessonId, kind } = context;
  for (const id of [accountId, communityId, courseId, lessonId]) nativeEntityId(id);
  const library = libraryPath(communityId);
  const requests = videoRequests(
    { ...options, token },
    {
      gone: '账号或课时已变化，请重新进入核对',
      shut: (!options.enabled || kind !== 'video') && '视频绑定尚未开放',
    },
  );
  /** What `inspect` last found. It allows one `confirm`. */
  let inspected: BindingCheck | null = null;
  /** The binding that was sent and isn't yet proved to be ready. */
  let pending: BindingCheck | null = null;

  async function alone<T>(signal: AbortSignal, operation: () => Promise<T>): Promise<T> {
    requests.check(signal);
    const busy = refusal('正在核对绑定，请勿重复操作');
    return exclusive({ storage: context, space: 'video binding', key: lessonId }, busy, operation);
  }

  function readAsset(reply: unknown, assetId: string): CourseVideoAsset {
    const asset = readCourseVideoAsset(reply);
    if (asset.id !== assetId) throw invalidBinding();
    return asset;
  }

  async function readCheck(assetId: string, signal: AbortSignal): Promise<BindingCheck> {
    const target = await fetchLessonBinding(requests, context, signal);
    return { target, asset: readAsset(await requests.get(`${library}/${assetId}`, signal), assetId) };
  }

  function settle(current: BindingCheck, wanted: BindingCheck): BindingOutcome {
    const outcome = classify(current, wanted);
    if (outcome.status === 'ready') pending = null;
    return outcome;
  }

  async function bind({ target, asset }: BindingCheck, signal: AbortSignal): Promise<BindingCheck> {
    const reply = await requests.post(`${library}/${asset.id}/bind`, signal, {
      lessonId,
      expectedBindingRevision: target.bindingRevision,
      expectedAssetRevision: asset.revision,
    });
    return {
      asset: readAsset(reply, asset.id),
      target: readAndroidVideoBinding(recordOf(reply).binding, context),
    };
  }

  async function conflict(assetId: string, signal: AbortSignal): Promise<BindingOutcome> {
    try {
      return { status: 'conflict', target: (await readCheck(assetId, signal)).target };
    } catch (failure) {
      requests.check(signal);
      if (isAccessRefusal(failure)) throw failure;
      return { status: 'conflict' };
    }
  }

  return {
    invalidate(): void {
      inspected = null;
    },

    inspect: (picked: CourseVideoAsset, signal: AbortSignal) =>
      alone(signal, async () => {
        inspected = pending = null;
        const { id, revision } = readCourseVideoAsset(picked);
        const check = await readCheck(id, signal);
        if (check.asset.revision !== revision) {
          throw new NonpaymentInputError('素材版本已变化，请刷新素材库后重新选择');
        }
        if (!isUsableVideo(check.asset)) throw new NonpaymentInputError('素材尚未就绪，不能绑定');
        return (inspected = check);
      }),

    confirm: (signal: AbortSignal) =>
      alone(signal, async (): Promise<BindingOutcome> => {
        const check = inspected;
        inspected = null;
        if (!check) throw new NonpaymentInputError('请先重新核对课时和素材');
        const before = classify(check, check);
        if (before.status === 'ready') return before;
        pending = check;
        try {
          return settle(await bind(check, signal), check);
        } catch (failure) {
          requests.check(signal);
          const { status } = fieldsOf(failure);
          if (isOneOf([400, 401, 403, 404], status)) {
            pending = null;
            throw failure;
          }
          return status === 409 ? conflict(check.asset.id, signal) : { status: 'unknown' };
        }
      }),

    recover: (signal: AbortSignal) =>
      alone(signal, async () => {
        inspected = null;
        const sent = pending;
        if (!sent) throw new NonpaymentInputError('没有待核对的绑定，请重新核对当前课时');
        return settle(await readCheck(sent.asset.id, signal), sent);
      }),
  };
}
