/*
 * Cancels a free registration in steps that each must hold before the next: read it from the
 * server, check the activity, note the cancellation locally, send it, then read the registration
 * again. The local record is marked 'cancelling' around the request and 'cancelled' only after the
 * reread agrees. A later call that finds 'cancelling' sends nothing.
 */
import { freeEntryId, nativeEntityId } from '../../core/ids';
import { sendAnnounced } from '../../core/journal/announce';
import { recordOf } from '../../core/json';
import { FreeEntryIntentError, NonpaymentInputError } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import { activityCancellationMessage } from '../registration/registrationWindows';
import type { FreeActivityScope } from './freeActivityScope';
import { isCancellable, type OwnRegistration, readOwnRegistration } from './ownRegistration';

const otherActivity = () => new NonpaymentInputError('报名与当前活动不匹配，请刷新原记录');

/** Cancels a free registration. The request has no key, so the record of the entry lets it leave only once. */
export async function cancelFree(
  { check, send, sendToTheEnd, detail, intentsOf }: FreeActivityScope,
  registrationId: string,
  activityId?: string,
): Promise<OwnRegistration> {
  const id = freeEntryId(registrationId);
  const path = `/activity-registrations/${id}`;
  const found = recordOf(await send(path));
  // Only an amount of exactly 0 passes, so a paid registration never gets as far as the request.
  if (found.id !== id || found.amountMinor !== 0) {
    throw new NonpaymentInputError('此入口仅取消免费报名，付费退款请走售后流程');
  }
  if (activityId !== undefined && nativeEntityId(activityId) !== found.activityId) throw otherActivity();
  // An already cancelled one goes on, because the local record may still have to catch up.
  if (found.status !== 'cancelled' && !isCancellable(found.status)) {
    throw new NonpaymentInputError('当前报名状态不可取消');
  }

  const registration = readOwnRegistration(found);
  const intents = intentsOf(registration.activityId);
  if (registration.status === 'cancelled') {
    const intent = await intents.read();
    // This settles a cancellation whose answer was lost earlier. A record about another
    // registration is left alone.
    if (intent?.recordId === id) await intents.write({ ...intent, phase: 'cancelled' });
    return registration;
  }

  const activity = await detail(registration.activityId);
  if (activity.id !== found.activityId) throw otherActivity();
  const refusal = activityCancellationMessage(activity);
  if (refusal) throw new NonpaymentInputError(refusal);

  const earlier = await intents.read();
  // A record that names another registration, or none, blocks the cancellation as well.
  if (
    earlier &&
    (earlier.recordId !== id || earlier.phase === 'cancelling' || earlier.phase === 'cancelled')
  ) {
    throw new FreeEntryIntentError('原操作结果尚未确认，请查询原报名记录；不会重复取消或重新报名');
  }
  const intent = {
    ...(earlier ?? intents.begin(activity.communityId, registration.ticketTypeId)),
    recordId: id,
  };
  // This store's check always passes, so the record can be put back even after the page is gone.
  const lasting = intentsOf(registration.activityId, () => true);

  const cancelled = is.record({
    id: is.equal(id),
    activityId: is.equal(found.activityId),
    ticketTypeId: is.equal(found.ticketTypeId),
    status: is.equal('cancelled'),
    amountMinor: is.equal(0),
  });
  const reply = await sendAnnounced({
    write: () => intents.write({ ...intent, phase: 'cancelling' }),
    send: () => sendToTheEnd(`${path}/cancel`, { method: 'POST' }),
    // Restores what stood before: the earlier record, or no record at all.
    takeBack: () => (earlier ? lasting.write(earlier) : lasting.remove()),
    check,
  });
  // If this throws, the record stays at 'cancelling', and the next call either settles it from the
  // server or refuses.
  cancelled.require(reply, () => new NonpaymentInputError('取消结果待确认，请刷新原记录'));
  const reread = await send(path);
  cancelled.require(reread, () => new NonpaymentInputError('取消结果还没确认，请刷新原记录查看'));
  await intents.write({ ...intent, phase: 'cancelled' });
  return readOwnRegistration(reread);
}
