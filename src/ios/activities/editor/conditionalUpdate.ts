import { areDistinct } from '../../../core/areDistinct';
import { isDateTime } from '../../../core/dateTime';
import { isSameJson } from '../../../core/journal/fingerprints';
import { isKeyOf } from '../../../core/json';
import { shutFlag } from '../../../core/release/shutFlag';
import type { ManagedActivityRecord } from '../managedActivity';
import { draftOfActivity, type IOSActivityDraft } from './activityDraft';
import { activityPayload } from './activityPayload';

/** With this, a save or publication names the version from which it began, and the server checks that. */
export const activityDraftCasEnabled = shutFlag('activityDraftCasEnabled');

/** The server's record isn't what an edit assumed, and has to be looked at before anything is sent again. */
export class ActivityDraftConflict extends Error {}

function agree(rule: unknown, sentence: string): asserts rule {
  if (!rule) throw new ActivityDraftConflict(sentence);
}

const REASONS = {
  editable: '活动资料可编辑，保存和发布前仍会核对原资料。',
  activity_not_draft: '当前活动不是可编辑草稿，不能整体修改活动或票种。',
  registration_history: '已有报名历史，不能整体修改活动或票种；已取消、退款和候补记录也计入。',
};

export const isUnpublished = ({ status }: ManagedActivityRecord): boolean =>
  status === 'draft' || status === 'rejected';

const ticketIds = ({ tickets }: ManagedActivityRecord) => tickets.map(({ id }) => id);
const areSoundIds = (ids: string[]) => ids.every(Boolean) && areDistinct(ids);
const isSameActivity = (one: ManagedActivityRecord, other: ManagedActivityRecord) =>
  one.id === other.id && one.communityId === other.communityId;

export function activityDraftPolicy(activity: ManagedActivityRecord) {
  const { draftEditing: policy, updatedAt } = activity;
  agree(
    policy?.expectedUpdatedAt === updatedAt &&
      isDateTime(updatedAt) &&
      isKeyOf(REASONS, policy.reason) &&
      policy.canSave === (policy.reason === 'editable') &&
      (!policy.canSave || isUnpublished(activity)),
    '活动编辑条件暂时无法确认，请重新读取资料',
  );
  return { ...policy, message: REASONS[policy.reason] };
}

/** Answers the version of the base, if the fresh record is still that one. */
export function assertActivityDraftBaseline(
  base: ManagedActivityRecord,
  fresh: ManagedActivityRecord,
): string {
  const before = activityDraftPolicy(base);
  const now = activityDraftPolicy(fresh);
  agree(now.canSave, now.message);
  agree(
    before.canSave && isSameActivity(base, fresh) && before.expectedUpdatedAt === now.expectedUpdatedAt,
    '活动已被更新，本页草稿仍保留，请先查看最新资料。',
  );
  return before.expectedUpdatedAt;
}

export function activityDraftUpdatePayload(draft: IOSActivityDraft, base: ManagedActivityRecord) {
  const { canSave, message, expectedUpdatedAt } = activityDraftPolicy(base);
  agree(canSave, message);
  const payload = activityPayload(draft);
  agree(areSoundIds(ticketIds(base)), '原活动票种信息不完整，请重新读取资料。');
  const unused = new Set(ticketIds(base));
  const tickets = payload.tickets.map((ticket, index) => {
    const id = draft.tickets[index]?.id;
    if (!id) return ticket;
    agree(unused.delete(id), '票种与原活动不匹配，请保留草稿并重新核对。');
    return { ...ticket, id };
  });
  return { ...payload, tickets, expectedUpdatedAt };
}

/** Answers the version of a record that was read after a write, if it's later than the base and holds the draft. */
export function assertConditionalActivityState(
  draft: IOSActivityDraft,
  read: ManagedActivityRecord,
  base: ManagedActivityRecord,
  status: ManagedActivityRecord['status'] = 'draft',
  knownVersion?: string,
  readsPolicy = true,
): string {
  const baseVersion = activityDraftPolicy(base).expectedUpdatedAt;
  const version = readsPolicy ? activityDraftPolicy(read).expectedUpdatedAt : read.updatedAt;
  const payload = activityPayload(draft);
  const isItsTicket = (id: string, index: number) => {
    const kept = draft.tickets[index]?.id;
    return kept ? id === kept : !ticketIds(base).includes(id);
  };
  agree(
    isSameActivity(read, base) &&
      read.status === status &&
      areSoundIds(ticketIds(read)) &&
      Date.parse(version) > Date.parse(baseVersion) &&
      (knownVersion ?? version) === version &&
      isSameJson(activityPayload(draftOfActivity(read)), payload) &&
      ticketIds(read).every(isItsTicket),
    '当前活动尚未与本次完整草稿一致，请核对原记录，不要重复提交。',
  );
  return version;
}
