import { isDateTime } from '../../core/dateTime';
import { freeEntryId } from '../../core/ids';
import { hasExactKeys, isRecord, isSafeInteger } from '../../core/json';
import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import type { JoinRecordOwner } from './joinStorageKey';

export interface JoinAttempt {
  kind: 'join' | 'application';
  agreementAccepted: boolean;
  /** The agreement as it was at the time. */
  agreement: string;
  /** The note of an application. */
  message: string;
}

export interface JoinReceipt {
  outcome: 'joined' | 'already_member' | 'submitted' | 'already_pending';
  applicationId: string | null;
}

/** One attempt to join. It's "unknown" from before its request until the server's answer is written down. */
export interface JoinJournalRecord extends JoinAttempt, JoinRecordOwner {
  version: 1;
  operationId: string;
  createdAt: string;
  phase: 'unknown' | 'acknowledged' | 'rejected';
  receipt: JoinReceipt | { status: number } | null;
}

export interface JoinEnvelope {
  version: 2;
  active: JoinJournalRecord | null;
  /** Finished attempts, the oldest first. */
  history: readonly JoinJournalRecord[];
}

const FIELDS = [
  'kind',
  'agreementAccepted',
  'agreement',
  'message',
  'version',
  'accountId',
  'apiUrl',
  'communityId',
  'operationId',
  'createdAt',
  'phase',
  'receipt',
];
const OUTCOMES: Record<string, readonly unknown[]> = {
  join: ['joined', 'already_member'],
  application: ['submitted', 'already_pending'],
};

export const unverifiableJoin = () =>
  new FreeEntryIntentError('本机原入群记录无法核对，已保留；请勿重复提交');

/** Whether the server surely didn't take the request: it answered, and not to come back later. */
export const isDefiniteRejection = (status: unknown): status is number =>
  isSafeInteger(status, 400, 499) && ![408, 409, 425, 429].includes(status);

const isRecordId = (value: unknown) => freeEntryId(value) === value;

function isReceipt(receipt: unknown, phase: unknown, kind: string): boolean {
  if (phase === 'unknown') return receipt === null;
  if (!isRecord(receipt)) return false;
  if (phase === 'rejected') return hasExactKeys(receipt, ['status']) && isDefiniteRejection(receipt.status);
  return (
    phase === 'acknowledged' &&
    hasExactKeys(receipt, ['outcome', 'applicationId']) &&
    OUTCOMES[kind]!.includes(receipt.outcome) &&
    (kind === 'join' ? receipt.applicationId === null : isRecordId(receipt.applicationId))
  );
}

function checkRecord(value: unknown, owner: JoinRecordOwner): JoinJournalRecord {
  if (!isRecord(value) || !hasExactKeys(value, FIELDS)) throw unverifiableJoin();
  const { kind, agreement, message, createdAt } = value;
  const isSound =
    (kind === 'join' || kind === 'application') &&
    typeof value.agreementAccepted === 'boolean' &&
    typeof agreement === 'string' &&
    agreement.length <= 10_000 &&
    typeof message === 'string' &&
    message === message.trim() &&
    message.length <= (kind === 'join' ? 0 : 500) &&
    value.version === 1 &&
    value.accountId === owner.accountId &&
    value.apiUrl === owner.apiUrl &&
    value.communityId === owner.communityId &&
    isRecordId(value.operationId) &&
    isDateTime(createdAt) &&
    /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/.test(createdAt) &&
    isReceipt(value.receipt, value.phase, kind);
  if (!isSound) throw unverifiableJoin();
  return value as unknown as JoinJournalRecord;
}

export function checkJoinEnvelope(value: unknown, owner: JoinRecordOwner): JoinEnvelope {
  if (!isRecord(value) || !hasExactKeys(value, ['version', 'active', 'history']) || value.version !== 2) {
    throw unverifiableJoin();
  }
  const active = value.active === null ? null : checkRecord(value.active, owner);
  const earlier: unknown = value.history;
  if (!Array.isArray(earlier) || (!active && earlier.length > 0)) throw unverifiableJoin();
  const history = earlier.map((record) => checkRecord(record, owner));
  const ids = new Set([active, ...history].map((record) => record?.operationId));
  if (ids.size <= history.length || history.some(({ phase }) => phase === 'unknown')) {
    throw unverifiableJoin();
  }
  return { version: 2, active, history };
}

export function readJoinEnvelope(text: string, owner: JoinRecordOwner): JoinEnvelope {
  const value: unknown = JSON.parse(text);
  // Earlier versions of the app stored their one attempt alone.
  return isRecord(value) && value.version === 1
    ? { version: 2, active: checkRecord(value, owner), history: [] }
    : checkJoinEnvelope(value, owner);
}
