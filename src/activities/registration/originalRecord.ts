import { freeEntryId, isLowerCaseUuid } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { isRecord, parseJsonRecord } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import {
  registrationRequestKey,
  type RegistrationScope,
  scopeFields,
  serverFields,
} from '../retention/registrationScope';
import { isAttendee } from './activityParticipantInput';
import { originalRefusal, refuseUnless } from './originalRefusal';

/** What is no UUID at all has a sentence of its own. */
function lowerCaseId(value: unknown): string {
  const id = freeEntryId(value);
  refuseUnless(id === value);
  return id;
}
const scopeId = is.readBy(lowerCaseId);

export const readRecoveryScope = (scope: RegistrationScope): Readonly<RegistrationScope> =>
  Object.freeze(
    is
      .record({ ...serverFields, accountId: scopeId, communityId: scopeId, activityId: scopeId })
      .require(scope, originalRefusal),
  );

const registrationBody = is.exact({
  ticketTypeId: is.string,
  attendeeName: is.string,
  attendeePhone: is.string,
  formAnswers: is.optional(
    is.either(isRecord).where((answers) => Object.values(answers).every((one) => typeof one === 'string')),
  ),
  freeOnly: is.optional(is.boolean),
  expectedPriceMinor: is.optional(is.integer(0)),
});

/** Whether the text asks for this ticket at this price, and for nothing else. */
export function isRegistrationBody(text: string, ticketId: string, amountMinor: number): boolean {
  const body = text.length <= 32_768 ? registrationBody.read(parseJsonRecord(text)) : null;
  return (
    body?.ticketTypeId === ticketId &&
    isAttendee(body.attendeeName, body.attendeePhone) &&
    (body.freeOnly === true) === (amountMinor === 0) &&
    (body.expectedPriceMinor ?? amountMinor) === amountMinor
  );
}

export const originalOf = (scope: RegistrationScope) =>
  is
    .exact({
      version: is.equal(1),
      scope: is.exact(scopeFields).where((stored) => isSameJson(stored, scope)),
      requestKey: registrationRequestKey,
      ticketId: isLowerCaseUuid,
      amountMinor: is.integer(0),
      body: is.string,
    })
    .where(({ body, ticketId, amountMinor }) => isRegistrationBody(body, ticketId, amountMinor));

/** A registration as it was asked for. Its body is sent character for character as it's stored. */
export type ActivityRegistrationOriginal = Checked<typeof originalOf>;
