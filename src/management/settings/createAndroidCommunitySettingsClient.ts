import { isStorageId, nativeEntityId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { isSameJson } from '../../core/journal/fingerprints';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import { createActorProof, NOT_AUTHORISED } from '../createActorProof';
import {
  communitySettingsDraft,
  type CommunitySettingsDraft,
  communitySettingsPatch,
} from './communitySettingsDraft';
import { isDefiniteRefusal } from './createCommunitySettingsTransport';
import {
  type CommunitySettingsPendingSave,
  pendingSaveKey,
  pendingSaveRecord,
  showsSave,
} from './pendingSave';
import { type CommunitySettingsSnapshot, parseSnapshot, type SettingsOwner } from './settingsSnapshot';

export interface CommunitySettingsResult {
  state: 'ready' | 'unsupported' | 'pending' | 'recovered' | 'conflict' | 'saved';
  snapshot: CommunitySettingsSnapshot;
  /** What the form is to show. */
  draft: CommunitySettingsDraft;
  /** The latest settings in a conflict, if they could be read. */
  comparisonSnapshot?: CommunitySettingsSnapshot;
  /** How sure it is that a recovered save was this phone's own. */
  confirmation?: 'verified' | 'current-state-only';
}

export interface SettingsClientOptions extends ClientContext {
  communityId: string;
  storage: TextStorage;
  conditionalSaveEnabled?: boolean;
}

/** What an operation has once it holds the lock. */
interface Turn {
  owner: SettingsOwner;
  record: ReturnType<typeof pendingSaveRecord>;
  latest: CommunitySettingsSnapshot;
  pending: CommunitySettingsPendingSave | null;
}

type Operation = (turn: Turn) => Promise<CommunitySettingsResult>;

/** Saves only on the version that was edited. A save that isn't proved blocks the next until the server shows it. */
export function createAndroidCommunitySettingsClient(options: SettingsClientOptions) {
  const { token, storage, isCurrent, conditionalSaveEnabled = true } = options;
  const communityId = nativeEntityId(options.communityId);
  if (!token) throw new NonpaymentInputError('请先登录');

  function check(signal?: AbortSignal): void {
    if (!isCurrent() || signal?.aborted) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  }
  const send = scopedRequest({ ...options, check }, { cache: 'no-store', retryCount: 0 });
  const proveActor = createActorProof(send, communityId, 'community.settings.manage');

  async function authorize(): Promise<SettingsOwner> {
    const actorId = await proveActor();
    if (!isStorageId(actorId)) throw new NonpaymentInputError(NOT_AUTHORISED);
    return { actorId, communityId, token };
  }

  const readSnapshot = async (owner: SettingsOwner) =>
    parseSnapshot(await send(`/communities/${communityId}`), owner);
  const readAgain = async () => readSnapshot(await authorize());

  async function inTurn(operation: Operation): Promise<CommunitySettingsResult> {
    const owner = await authorize();
    const busy = () => new NonpaymentInputError('社群设置正在保存或核对，请勿重复操作');
    return exclusive({ storage, space: 'community settings', key: pendingSaveKey(owner) }, busy, async () => {
      const record = pendingSaveRecord(owner, storage, check);
      return operation({ owner, record, latest: await readSnapshot(owner), pending: await record.read() });
    });
  }

  const load = () =>
    inTurn(async ({ record, latest, pending }) => {
      const shown = { snapshot: latest, draft: communitySettingsDraft(latest) };
      if (!pending)
        return {
          state: conditionalSaveEnabled && latest.settingsVersion ? 'ready' : 'unsupported',
          ...shown,
        };
      if (!showsSave(latest, pending)) return { state: 'pending', snapshot: latest, draft: pending.desired };
      await record.remove();
      const wasAnswered = pending.version === 2 && pending.responseVersion !== null;
      return { state: 'recovered', ...shown, confirmation: wasAnswered ? 'verified' : 'current-state-only' };
    });

  function compare(base: CommunitySettingsSnapshot, edited: CommunitySettingsDraft) {
    const { snapshot, draft } = copies(base, edited);
    return inTurn(async ({ latest, pending }) =>
      pending
        ? { state: 'pending', snapshot, draft: pending.desired }
        : { state: 'conflict', snapshot, draft, comparisonSnapshot: latest },
    );
  }

  function save(base: CommunitySettingsSnapshot, edited: CommunitySettingsDraft) {
    const { snapshot, draft } = copies(base, edited);
    return inTurn(async (turn) => {
      const { latest, pending } = turn;
      if (pending) return { state: 'pending', snapshot: latest, draft: pending.desired };
      const expectedVersion = snapshot.settingsVersion;
      if (!conditionalSaveEnabled || !expectedVersion || !latest.settingsVersion) {
        return { state: 'unsupported', snapshot, draft };
      }
      if (!isSameJson(latest, snapshot))
        return { state: 'conflict', snapshot, draft, comparisonSnapshot: latest };
      const { desired, patch } = communitySettingsPatch(snapshot, draft, token);
      if (Object.keys(patch).length === 0) return { state: 'ready', snapshot: latest, draft: desired };
      return { ...(await submit(turn, desired, patch, expectedVersion)), draft: desired };
    });
  }

  async function submit(
    { owner, record, latest }: Turn,
    desired: CommunitySettingsDraft,
    patch: object,
    expectedVersion: string,
  ): Promise<Omit<CommunitySettingsResult, 'draft'>> {
    const begun = {
      version: 2,
      accountId: owner.actorId,
      communityId,
      fee: desired.joinFeeMinor,
      days: desired.membershipDays,
      desired,
      expectedVersion,
      responseVersion: null,
    } as const;
    await record.write(begun);
    try {
      const body = JSON.stringify({ ...patch, expectedSettingsVersion: expectedVersion });
      const reply = parseSnapshot(
        await send(`/communities/${communityId}/settings`, { method: 'PATCH', body }),
        owner,
      );
      if (!reply.settingsVersion || !showsSave(reply, begun)) return { state: 'pending', snapshot: latest };
      const answered = await record.write({ ...begun, responseVersion: reply.settingsVersion });
      const reread = await readAgain();
      if (!showsSave(reread, answered)) return { state: 'pending', snapshot: reread };
      await record.remove();
      return { state: 'saved', snapshot: reread };
    } catch (failure) {
      const { status, code } = fieldsOf(failure);
      if (!isDefiniteRefusal(status, code)) return { state: 'pending', snapshot: latest };
      await record.remove();
      if (status === 428) return { state: 'unsupported', snapshot: latest };
      const comparisonSnapshot = await readAgain().catch(() => undefined);
      check();
      return { state: 'conflict', snapshot: latest, comparisonSnapshot };
    }
  }

  return { load, compare, save };
}

/** The caller may go on editing while an operation waits. */
const copies = (snapshot: CommunitySettingsSnapshot, draft: CommunitySettingsDraft) => ({
  snapshot: { ...snapshot, contentColumns: [...snapshot.contentColumns] },
  draft: { ...draft, contentColumns: [...draft.contentColumns] },
});
