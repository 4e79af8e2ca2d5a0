import { nativeEntityId } from '../../../core/ids';
import { announce } from '../../../core/journal/announce';
import { oneAtATime } from '../../../core/journal/exclusive';
import { hexUnits } from '../../../core/journal/keySpellings';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type ClientContext, scopedFreshRequest } from '../../../core/request/scopedRequest';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import { holdsActively, notAuthorised, requireRight } from '../../../core/session/requireRight';
import type { TextStorage } from '../../../core/session/sessionStorage';
import {
  type OrganizerAction,
  type OrganizerBody,
  organizerBody,
  type OrganizerDraft,
  rebuiltBody,
} from './organizerBody';
import {
  type ActivityOrganizerJournal,
  createOrganizerJournal,
  isProved,
  targetMatches,
} from './organizerJournal';
import {
  impactOf,
  isOver,
  type OrganizerSnapshot,
  readActivityChanges,
  readAffectedRegistrations,
  readOrganizerActivity,
} from './organizerSnapshot';

export interface OrganizerClientOptions extends ClientContext {
  accountId: string;
  communityId: string;
  activityId: string;
  apiUrl: string;
  storage: TextStorage;
  enabled: boolean;
}

export interface OrganizerPlan extends ReturnType<typeof impactOf> {
  snapshot: OrganizerSnapshot;
  action: OrganizerAction;
  body: OrganizerBody;
}

export interface OrganizerOutcome {
  snapshot: OrganizerSnapshot;
  attempt: ActivityOrganizerJournal | null;
  state: 'ready' | 'pending' | 'confirmed';
}

export const activityChanged = refusal('活动、费用或报名已变化，请重新核对影响并确认');

/** Postpones or cancels an activity, at most once. An attempt that can't be proved blocks the next. */
export function createActivityOrganizerClient(options: OrganizerClientOptions) {
  const { accountId, communityId, activityId, apiUrl, storage, enabled, isCurrent } = options;
  const ids = [accountId, communityId, activityId].map(nativeEntityId);
  if (!publishApiOrigin(apiUrl).startsWith('https:')) {
    throw new NonpaymentInputError('活动管理须使用安全服务地址');
  }
  const key = `activity-organizer.v1.${hexUnits([apiUrl, ...ids].join(':'), 1)}`;
  const path = `/activities/${activityId}`;
  const send = scopedFreshRequest(options);
  const journal = createOrganizerJournal(storage, key, check);

  function check(): void {
    if (!isCurrent()) throw new NonpaymentInputError('账号或活动已变化，请重新进入');
  }

  const alone = oneAtATime(
    { storage, space: 'activity organizer', key },
    check,
    refusal('活动操作正在核对，请勿重复提交'),
  );

  async function read(): Promise<OrganizerSnapshot> {
    await requireRight(send, options, holdsActively('activity.manage'), notAuthorised);
    const activity = readOrganizerActivity(await send(`${path}/manage`), activityId, communityId);
    const registrations = readAffectedRegistrations(await send(`${path}/registrations`), activity);
    const changes = readActivityChanges(await send(`${path}/changes`), activityId);
    return { activity, registrations, changes, baseline: JSON.stringify([activity, registrations, changes]) };
  }

  async function settle(): Promise<OrganizerOutcome> {
    const snapshot = await read();
    const attempt = await journal.read();
    if (!attempt) return { snapshot, attempt, state: 'ready' };
    if (!isProved(snapshot, attempt)) return { snapshot, attempt, state: 'pending' };
    await journal.remove();
    return { snapshot, attempt, state: 'confirmed' };
  }

  async function requireNoAttempt(): Promise<void> {
    if (await journal.read()) throw new NonpaymentInputError('原操作结果尚未确认，只能核对原活动');
  }

  async function prepare(action: OrganizerAction, form: OrganizerDraft): Promise<OrganizerPlan> {
    await requireNoAttempt();
    const body = organizerBody(action, form);
    const snapshot = await read();
    if (isOver(snapshot.activity)) throw new NonpaymentInputError('已完成或已取消活动不能再次延期或取消');
    return { snapshot, action, body, ...impactOf(snapshot) };
  }

  async function execute(plan: OrganizerPlan): Promise<OrganizerOutcome> {
    if (!enabled) throw new NonpaymentInputError('主办方操作提交暂未开放，不会修改活动或触发退款');
    await requireNoAttempt();
    const { action } = plan;
    const body = rebuiltBody(action, plan.body);
    const snapshot = await read();
    if (snapshot.baseline !== plan.snapshot.baseline || isOver(snapshot.activity)) {
      throw activityChanged();
    }
    const attempt: ActivityOrganizerJournal = {
      version: 1,
      action,
      body,
      beforeUpdatedAt: snapshot.activity.updatedAt,
      previousChangeId: snapshot.changes[0]?.id ?? null,
      acknowledgedUpdatedAt: null,
    };
    await announce(storage, key, () => journal.write(attempt));

    const pending: OrganizerOutcome = { snapshot, attempt, state: 'pending' };
    try {
      const reply = await send(`${path}/${action}`, { method: 'POST', body: JSON.stringify(body) });
      const changed = readOrganizerActivity(reply, activityId, communityId);
      const isNewer = Date.parse(changed.updatedAt) > Date.parse(attempt.beforeUpdatedAt);
      if (!isNewer || !targetMatches(changed, attempt)) return pending;
      await journal.write({ ...attempt, acknowledgedUpdatedAt: changed.updatedAt });
      return await settle();
    } catch {
      // The request may have taken effect, so no failure from here on may read as a refusal.
      return pending;
    }
  }

  return {
    key,
    canSubmit: () => enabled,
    load: () => alone(settle),
    prepare: (action: OrganizerAction, form: OrganizerDraft) => alone(() => prepare(action, form)),
    execute: (plan: OrganizerPlan) => alone(() => execute(plan)),
  };
}
