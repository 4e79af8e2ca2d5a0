import { nativeEntityId } from '../../../../core/ids';
import { announce } from '../../../../core/journal/announce';
import { oneAtATime } from '../../../../core/journal/exclusive';
import { hexUnits } from '../../../../core/journal/keySpellings';
import { isOneOf, recordOf } from '../../../../core/json';
import { NonpaymentInputError, refusal } from '../../../../core/messages/inputErrors';
import { fieldsOf } from '../../../../core/request/apiError';
import { type ClientContext, scopedRequest } from '../../../../core/request/scopedRequest';
import { publishApiOrigin } from '../../../../core/session/publishStorage';
import type { TextStorage } from '../../../../core/session/sessionStorage';
import { type ActivityDraft, copyOfDraft } from '../activityDraft';
import { type ActivityEditPayload, activityEditPayload } from '../activityEditPayload';
import { normalTime } from '../draftValues';
import { type ActivityEditJournal, openEditJournal } from './activityEditJournal';
import {
  type ActivityEditSnapshot,
  isSameRevision,
  matches,
  readActivityEditSnapshot,
} from './activityEditSnapshot';

export interface ActivityDraftClientOptions extends Required<ClientContext> {
  accountId: string;
  communityId: string;
  activityId: string;
  apiUrl: string;
  storage: TextStorage;
  /** Without it the client only reads and discards. */
  enabled: boolean;
}

type Action = ActivityEditJournal['action'];

export interface ActivityEditView {
  /** 'current_state' is a write without a valid reply, whose effect a read has shown. */
  state: 'ready' | 'saved' | 'published' | 'current_state' | 'pending' | 'conflict';
  snapshot: ActivityEditSnapshot;
  draft: ActivityDraft;
  pendingAction?: Action;
}

export type ActivityDraftClient = ReturnType<typeof createAndroidActivityDraftClient>;

const STATUS_AFTER = { save: 'draft', publish: 'published' } as const;
const STATE_AFTER = { save: 'saved', publish: 'published' } as const;
const DEFINITE_REFUSALS = [400, 409, 428];

let clientsMade = 0;

const settled = (state: ActivityEditView['state'], snapshot: ActivityEditSnapshot): ActivityEditView => ({
  state,
  snapshot,
  draft: copyOfDraft(snapshot.draft),
});

const shows = (snapshot: ActivityEditSnapshot, record: ActivityEditJournal): boolean =>
  snapshot.version > record.expectedUpdatedAt &&
  snapshot.status === STATUS_AFTER[record.action] &&
  matches(snapshot, record.draft);

function permittedPayload(action: Action, snapshot: ActivityEditSnapshot, draft: ActivityDraft) {
  if (!snapshot.canSave) {
    const hasHistory = snapshot.reason === 'registration_history';
    throw new NonpaymentInputError(
      hasHistory ? '已有报名历史，不能修改活动内容或票种' : '当前活动不能编辑或发布',
    );
  }
  const payload = activityEditPayload(draft);
  const known = snapshot.draft.tickets.map(({ id }) => id);
  if (payload.tickets.some(({ id }) => id !== undefined && !known.includes(id))) {
    throw new NonpaymentInputError('票种编号不属于当前活动，请重新核对');
  }
  if (action === 'publish' && !matches(snapshot, draft)) {
    throw new NonpaymentInputError('请先保存并核对当前草稿，再单独发布');
  }
  return payload;
}

/** Saves and publishes one draft. Each write is sent at most once, and only a later read proves it. */
export function createAndroidActivityDraftClient(options: ActivityDraftClientOptions) {
  const { token, storage, enabled, isCurrent } = options;
  const accountId = nativeEntityId(options.accountId);
  const communityId = nativeEntityId(options.communityId);
  const activityId = nativeEntityId(options.activityId);
  const origin = publishApiOrigin(options.apiUrl);
  const owner = { accountId, origin, communityId, activityId };
  const identity = [origin, accountId, communityId, activityId].join(':');
  const key = `activity-edit.v1.${hexUnits(identity, 1)}`;
  const path = `/activities/${activityId}`;

  function check(): void {
    if (!token || !isCurrent()) throw new NonpaymentInputError('账号或活动页面已变化，请重新进入');
  }
  const journal = openEditJournal(storage, key, owner, check);
  const send = scopedRequest({ ...options, check, failureFirst: true }, { retryCount: 0, cache: 'no-store' });
  const snapshotOf = (reply: unknown) => readActivityEditSnapshot(reply, activityId, communityId);
  const read = async () => snapshotOf(await send(`${path}/manage`));

  const alone = oneAtATime(
    { storage, space: 'activity edit', key },
    check,
    refusal('活动正在核对或保存，请勿重复操作'),
  );

  async function settle(): Promise<ActivityEditView> {
    const snapshot = await read();
    const record = await journal.read();
    if (!record) return settled('ready', snapshot);
    const unsettled = { snapshot, draft: record.draft, pendingAction: record.action };
    if (record.phase === 'rejected') return { state: 'conflict', ...unsettled };
    if (!shows(snapshot, record)) return { state: 'pending', ...unsettled };
    await journal.remove();
    return settled(record.phase === 'acknowledged' ? STATE_AFTER[record.action] : 'current_state', snapshot);
  }

  function isReceipt(reply: unknown, record: ActivityEditJournal): boolean {
    const { id, communityId: itsCommunity, status, updatedAt } = recordOf(reply);
    try {
      if (record.action === 'save') return shows(snapshotOf(reply), record);
      const isOurs = id === activityId && itsCommunity === communityId;
      return isOurs && status === 'published' && normalTime(updatedAt) > record.expectedUpdatedAt;
    } catch {
      return false;
    }
  }

  /** Answers the phase that the record is in after the request. */
  async function submit(record: ActivityEditJournal, payload: ActivityEditPayload) {
    const { action, expectedUpdatedAt } = record;
    try {
      const reply = await (action === 'save'
        ? send(`${path}/draft`, { method: 'PUT', body: JSON.stringify({ ...payload, expectedUpdatedAt }) })
        : send(`${path}/review/submit`, { method: 'POST', body: JSON.stringify({ expectedUpdatedAt }) }));
      return isReceipt(reply, record) ? 'acknowledged' : 'unknown';
    } catch (failure) {
      check();
      return isOneOf(DEFINITE_REFUSALS, fieldsOf(failure).status) ? 'rejected' : 'unknown';
    }
  }

  const write = (action: Action) => (shown: ActivityEditSnapshot, typed: ActivityDraft) =>
    alone<ActivityEditView>(async () => {
      if (!enabled) throw new NonpaymentInputError('活动编辑与发布尚未开放提交');
      const base = { ...shown, draft: copyOfDraft(shown.draft) };
      const draft = copyOfDraft(typed);
      const before = await settle();
      if (before.state === 'pending' || before.state === 'conflict') return before;
      const { snapshot } = before;
      if (!isSameRevision(snapshot, base)) return { state: 'conflict', snapshot, draft };
      const payload = permittedPayload(action, snapshot, draft);

      const record = await announce(storage, key, () =>
        journal.write({
          version: 1,
          ...owner,
          expectedUpdatedAt: base.version,
          action,
          draft,
          phase: 'unknown',
        }),
      );
      const phase = await submit(record, payload);
      if (phase !== 'unknown') await journal.write({ ...record, phase });
      return settle();
    });

  clientsMade += 1;
  return {
    /** It differs for each client, so that a screen can start afresh with it. */
    scopeKey: `${identity}:${clientsMade}`,
    canWrite: () => enabled && token !== '' && isCurrent(),
    load: () => alone(settle),
    save: write('save'),
    publish: write('publish'),

    /** Gives up the input and a refused write for the activity as it was just shown. */
    reloadDiscard: (shown: ActivityEditSnapshot) =>
      alone(async () => {
        const record = await journal.read();
        if (record && record.phase !== 'rejected') {
          throw new NonpaymentInputError('上次提交结果尚未确认，不能丢弃记录或重复提交');
        }
        const snapshot = await read();
        if (!isSameRevision(snapshot, shown))
          throw new NonpaymentInputError('活动再次变化，请重新比较最新内容');
        if (record) await journal.remove();
        return settled('ready', snapshot);
      }),
  };
}
