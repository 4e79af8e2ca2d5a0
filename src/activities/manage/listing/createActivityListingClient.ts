import { nativeEntityId } from '../../../core/ids';
import { announce } from '../../../core/journal/announce';
import { oneAtATime } from '../../../core/journal/exclusive';
import { hexUnits } from '../../../core/journal/keySpellings';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { isAccessRefusal } from '../../../core/request/apiError';
import { type ClientContext, scopedFreshRequest } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import { holdsActively, notAuthorised, requireRight } from '../../../core/session/requireRight';
import type { TextStorage } from '../../../core/session/sessionStorage';
import {
  type ActivityListingJournal,
  type ListingOwner,
  MAX_REASON_LENGTH,
  openListingJournal,
} from './activityListingJournal';
import { activityListingBlockReason, type ListingSnapshot, readListingSnapshot } from './listingSnapshot';

export interface ListingClientOptions extends ListingOwner, Required<ClientContext> {
  storage: TextStorage;
  now?: () => number;
}

export interface ListingOutcome {
  /** In 'current_state' the activity is as it was asked for, but nothing proves that our request did it. */
  state: 'ready' | 'pending' | 'current_state' | 'confirmed';
  activity: ListingSnapshot;
}

export type ActivityListingClient = ReturnType<typeof createActivityListingClient>;

function reasonFor(toListed: boolean, typed: string): string {
  const reason = typed.trim() || (toListed ? '恢复活动公开展示与报名' : '运营调整，暂时停止公开报名');
  if (reason.length > MAX_REASON_LENGTH) throw new NonpaymentInputError('上下架原因最多1000字');
  return reason;
}

const isAsShown = (fresh: ListingSnapshot, shown: ListingSnapshot) =>
  (['id', 'communityId', 'updatedAt', 'isListed'] as const).every((name) => fresh[name] === shown[name]);

/** Takes one activity off the lists or puts it back. A change is sent once, and a later read proves it. */
export function createActivityListingClient(options: ListingClientOptions) {
  const { apiUrl, token, storage, isCurrent, now = serverNow } = options;
  const accountId = nativeEntityId(options.accountId);
  const communityId = nativeEntityId(options.communityId);
  const activityId = nativeEntityId(options.activityId);
  if (!publishApiOrigin(apiUrl).startsWith('https:'))
    throw new NonpaymentInputError('活动管理须使用安全服务地址');
  const owner = { apiUrl, accountId, communityId, activityId };
  const key = `activity-listing.v1.${hexUnits([apiUrl, accountId, communityId, activityId].join(':'), 1)}`;

  function check(): void {
    if (!token || !isCurrent()) throw new NonpaymentInputError('账号或活动页面已变化，请重新进入');
  }
  const journal = openListingJournal(storage, key, owner, check);
  const send = scopedFreshRequest(options);

  async function read(): Promise<ListingSnapshot> {
    await requireRight(send, owner, holdsActively('activity.manage'), notAuthorised);
    return readListingSnapshot(await send(`/activities/${activityId}/manage`), activityId, communityId);
  }

  async function settle(): Promise<ListingOutcome> {
    const activity = await read();
    const record = await journal.read();
    if (!record) return { state: 'ready', activity };
    if (activity.isListed !== record.toListed) return { state: 'pending', activity };
    if (activity.updatedAt !== record.acknowledgedUpdatedAt) return { state: 'current_state', activity };
    await journal.remove();
    return { state: 'confirmed', activity };
  }

  /** The activity as the server answers it; null when the outcome is unknown. */
  async function submit({ toListed, reason }: ActivityListingJournal): Promise<ListingSnapshot | null> {
    try {
      const path = `/activities/${activityId}/${toListed ? 'relist' : 'unlist'}`;
      const reply = await send(path, { method: 'POST', body: JSON.stringify({ reason }) });
      return readListingSnapshot(reply, activityId, communityId);
    } catch (failure) {
      check();
      if (isAccessRefusal(failure)) throw failure;
      return null;
    }
  }

  const alone = oneAtATime(
    { storage, space: 'activity listing', key },
    check,
    refusal('活动上下架正在核对，请勿重复操作'),
  );

  return {
    scopeKey: key,
    load: () => alone(settle),

    change: (shown: ListingSnapshot, toListed: boolean, typedReason: string) =>
      alone<ListingOutcome>(async () => {
        if (await journal.read()) {
          throw new NonpaymentInputError('原上下架结果尚未确认，只能查询原活动，不会重复提交');
        }
        const reason = reasonFor(toListed, typedReason);
        const fresh = await read();
        if (!isAsShown(fresh, shown))
          throw new NonpaymentInputError('活动资料已变化，请重新核对后确认上下架');
        const blockReason = activityListingBlockReason(fresh, toListed, now());
        if (blockReason) throw new NonpaymentInputError(blockReason);

        const record: ActivityListingJournal = {
          version: 1,
          ...owner,
          expectedUpdatedAt: fresh.updatedAt,
          fromListed: fresh.isListed,
          toListed,
          reason,
          acknowledged: false,
          acknowledgedUpdatedAt: null,
        };
        await announce(storage, key, () => journal.write(record));
        const answered = await submit(record);
        if (answered?.isListed !== toListed) return { state: 'pending', activity: fresh };
        await journal.write({ ...record, acknowledged: true, acknowledgedUpdatedAt: answered.updatedAt });
        return settle();
      }),
  };
}
