import { isIsoDateTime } from '../../../core/dateTime';
import { freeEntryId, isLowerCaseUuid } from '../../../core/ids';
import { isSameJson } from '../../../core/journal/fingerprints';
import { isOneOf, isSameJsonText } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import type { JoinRecordOwner } from '../joinStorageKey';
import { unverifiableKeyedJoin } from './keyedCommunityJoin';

const OUTCOMES = {
  join: ['joined', 'already_member', 'checkout_required', 'application_required'],
  application: ['submitted', 'already_pending'],
} as const;

const joinCommand = is.either(
  is.exact({ action: is.equal('join'), agreementAccepted: is.boolean }),
  is.exact({
    action: is.equal('application'),
    agreementAccepted: is.boolean,
    message: is.optional(is.string),
  }),
);
export type JoinCommand = Checked<typeof joinCommand>;

/** The command as it's stored and sent. */
export function normalCommand(value: unknown): JoinCommand {
  const command = joinCommand.require(value, unverifiableKeyedJoin);
  const { action, agreementAccepted } = command;
  if (command.action === 'join' || command.message === undefined) return { action, agreementAccepted };
  const message = is.text(0, 500).require(command.message.trim(), unverifiableKeyedJoin);
  return { action: 'application', agreementAccepted, message };
}

export const keyedRecordOf = ({ accountId, apiUrl, communityId }: JoinRecordOwner) =>
  is
    .exact({
      version: is.equal(3),
      protocol: is.equal('join-operations-v1'),
      accountId: is.equal(accountId),
      apiUrl: is.equal(apiUrl),
      communityId: is.equal(communityId),
      requestKey: isLowerCaseUuid,
      command: joinCommand.where((command) => isSameJsonText(command, normalCommand(command))),
      /** True from just before the request leaves. */
      dispatchAttempted: is.boolean,
      receipt: is.nullable(is.exact({ outcome: is.string, applicationId: is.nullable(isLowerCaseUuid) })),
      completedAt: is.nullable(isIsoDateTime),
    })
    .where(({ command: { action }, dispatchAttempted, receipt, completedAt }) => {
      if (!receipt) return completedAt === null;
      return (
        dispatchAttempted &&
        isOneOf<string>(OUTCOMES[action], receipt.outcome) &&
        (action === 'join') === (receipt.applicationId === null)
      );
    });

/** The one keyed request of an account to a community. It's never removed. */
export type KeyedJoinRecord = Checked<typeof keyedRecordOf>;

/** What the server's answer to a record's command proves. */
export function readKeyedReceipt(reply: unknown, { command, communityId }: KeyedJoinRecord) {
  if (command.action === 'join') {
    const { outcome } = is
      .record({ outcome: is.oneOf(OUTCOMES.join), community: is.record({ id: is.equal(communityId) }) })
      .require(reply, unverifiableKeyedJoin);
    return { outcome, applicationId: null };
  }
  const { outcome, application } = is
    .record({
      outcome: is.oneOf(OUTCOMES.application),
      application: is.record({
        id: is.string,
        communityId: is.equal(communityId),
        status: is.equal('pending'),
      }),
    })
    .require(reply, unverifiableKeyedJoin);
  return { outcome, applicationId: freeEntryId(application.id) };
}

const no = is.equal(false);
const unsettled = is.either(
  is.exact({ status: is.equal('not_found'), provesNotApplied: no, mayStartNewIntent: no }),
  is.exact({ status: is.equal('pending'), mayStartNewIntent: no }),
);
export type UnsettledJoin = Checked<typeof unsettled>;

/** What the server knows of a record's key. Whatever contradicts the record is refused. */
export function readKeyedLookup(reply: unknown, record: KeyedJoinRecord) {
  const open = record.receipt ? null : unsettled.read(reply);
  if (open) return open;
  const { status, completedAt, result } = is
    .exact({
      status: is.equal('completed'),
      requestKey: is.equal(record.requestKey),
      communityId: is.equal(record.communityId),
      action: is.equal(record.command.action),
      completedAt: is.either(isIsoDateTime).where((time) => time === (record.completedAt ?? time)),
      result: is
        .readBy((answer) => readKeyedReceipt(answer, record))
        .where((receipt) => isSameJson(receipt, record.receipt ?? receipt)),
      currentAccessVerified: no,
    })
    .require(reply, unverifiableKeyedJoin);
  return { status, completedAt, receipt: result };
}
