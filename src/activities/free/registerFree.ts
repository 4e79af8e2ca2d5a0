import { FreeEntryIntentError, NonpaymentInputError } from '../../core/messages/inputErrors';
import { activityParticipantInput, type RegistrationAnswers } from '../registration/activityParticipantInput';
import type { FreeEntryIntent } from '../registration/freeEntryIntentStore';
import { hasRoom, ticketOf } from './activityPageRecord';
import { type FreeActivityScope, requireOpenRegistration } from './freeActivityScope';
import { recoveryOf, resultOfOriginal } from './freeOriginal';
import { alreadyRegistered, type FreeRegistrationResult } from './ownRegistration';
import { registerDirectly } from './registerDirectly';

/** The ids are in lower case, the texts as they were typed. */
export interface FreeRegistrationWish {
  activityId: string;
  ticketTypeId: string;
  name: string;
  phone: string;
  answers: RegistrationAnswers;
}

/** Registers with a free ticket, unless this phone or the server knows of a registration already. */
export async function registerFree(
  scope: FreeActivityScope,
  { activityId, ticketTypeId, name, phone, answers }: FreeRegistrationWish,
): Promise<FreeRegistrationResult> {
  const intent = await scope.intentsOf(activityId).read();
  if (intent && intent.phase !== 'cancelled') return settleIntent(scope, intent);

  const recovery = scope.options.originalRequestRecovery && recoveryOf(scope, activityId);
  if (recovery) {
    const lookup = await recovery.lookup();
    if (lookup.state !== 'empty') return resultOfOriginal(lookup);
    if (!recovery.canBegin()) throw new FreeEntryIntentError('安全报名记录尚未就绪，不能提交新的姓名手机号');
  }
  if (intent?.recordId && (await rereadOf(scope, intent, intent.recordId)).status !== 'cancelled') {
    throw new FreeEntryIntentError('原报名尚未确认取消，不能再次提交');
  }

  const activity = await scope.detail(activityId);
  if (recovery && activity.communityId !== recovery.scope.communityId) {
    throw new FreeEntryIntentError('报名所在社群已变化，请返回核对');
  }
  const ticket = ticketOf(activity, ticketTypeId);
  if (ticket?.priceMinor !== 0) throw new NonpaymentInputError('该票种不是免费票或价格已变化，请重新选择');

  const [existing] = await scope.liveFor(activityId);
  if (existing) return alreadyRegistered(existing);

  requireOpenRegistration(activity);
  const room = hasRoom(activity, ticket);
  if (!room)
    throw new NonpaymentInputError(room === null ? '票种名额暂未确认，请刷新活动' : '该票种名额已满');

  const body = { ticketTypeId, ...activityParticipantInput(activity, name, phone, answers) };
  if (!recovery) return registerDirectly(scope, activity, body);
  return resultOfOriginal(await recovery.begin(ticketTypeId, 0, JSON.stringify({ ...body, freeOnly: true })));
}

const rereadOf = (scope: FreeActivityScope, { entityId, ticketId }: FreeEntryIntent, id: string) =>
  scope.reread({ id, activityId: entityId, ticketTypeId: ticketId ?? undefined });

/** Finds out what became of an earlier entry. Nothing is sent. */
async function settleIntent(scope: FreeActivityScope, intent: FreeEntryIntent) {
  const { entityId: activityId, recordId } = intent;
  if (recordId === null) {
    const [only, ...others] = await scope.liveFor(activityId);
    if (!only || others.length > 0) {
      throw new FreeEntryIntentError('原报名结果尚未确认，记录已保留；空读取不能再次提交');
    }
    return alreadyRegistered(await scope.reread(only));
  }

  const registration = await rereadOf(scope, intent, recordId);
  if (registration.status !== 'cancelled') return alreadyRegistered(registration);
  await scope.intentsOf(activityId).write({ ...intent, phase: 'cancelled' });
  throw new FreeEntryIntentError('原报名已确认取消；需要重新报名时请手动再选票种提交');
}
