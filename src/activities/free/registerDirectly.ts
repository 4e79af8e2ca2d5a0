import { recordOf } from '../../core/json';
import { refusal } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import type { ActivityParticipant } from '../registration/activityParticipantInput';
import type { ActivityPageRecord } from './activityPageRecord';
import type { FreeActivityScope } from './freeActivityScope';
import { type FreeRegistrationResult, readOwnRegistration } from './ownRegistration';

/** The way without an original request: no key is sent, and the record of the entry alone bars a second one. */
export async function registerDirectly(
  { options, send, intentsOf }: FreeActivityScope,
  { id: activityId, communityId }: ActivityPageRecord,
  body: { ticketTypeId: string } & ActivityParticipant,
): Promise<FreeRegistrationResult> {
  const { ticketTypeId } = body;
  const intents = intentsOf(activityId);
  const intent = await intents.write(intents.begin(communityId, ticketTypeId));
  const reply = recordOf(
    await send(`/activities/${activityId}/register`, {
      method: 'POST',
      body: JSON.stringify(options.freeOnlyEnabled === true ? { ...body, freeOnly: true } : body),
    }),
  );
  const { id, status } = readOwnRegistration(reply.registration, { activityId, ticketTypeId });
  await intents.write({ ...intent, recordId: id, phase: 'observed' });

  const free = { activityId: is.equal(activityId), amountMinor: is.equal(0) };
  const { outcome } = is
    .record({
      outcome: is.oneOf(['confirmed', 'waitlisted', 'already_registered']),
      registration: is.record(free),
    })
    .require(reply, refusal('报名结果待确认，请查询原记录；不会创建支付订单'));

  const reread = await send(`/activity-registrations/${id}`);
  is.record({
    ...free,
    id: is.string.where((its) => its.toLowerCase() === id),
    ticketTypeId: is.equal(ticketTypeId),
    status: is.equal(outcome === 'already_registered' ? status : outcome),
  }).require(reread, refusal('报名结果还没确认，请查看我的活动，先不要重复报名'));
  return { ...reply, outcome, registration: readOwnRegistration(reread), proof: 'post_receipt' };
}
