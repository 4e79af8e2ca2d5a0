import { isDateTime } from '../../../core/dateTime';
import { createJournalRecord, createTypedRecord } from '../../../core/journal/journalRecord';
import { isOneOf } from '../../../core/json';
import { UserInputError } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { orSay, saying } from '../records/refusals';
import {
  corporateAmount,
  corporateId,
  corporateKey,
  corporateObject,
  invoiceSize,
  sha256Text,
} from './corporateValues';

// A phase that ends in "unknown" is written before its request leaves.
const WITH_DOCUMENT = ['upload_ready', 'upload_unknown', 'uploaded', 'submit_unknown', 'submitted'] as const;
const PHASES = ['create_unknown', 'created', 'upload_init_unknown', ...WITH_DOCUMENT] as const;

const INCOMPLETE = '原企业提现记录不完整，不会重新申请';
const id = is.readBy(corporateId);
const digest = is.nullable(orSay(sha256Text, '原材料校验记录损坏，请保留原任务'));

const journalOf = (accountId: string) =>
  is
    .exact({
      version: orSay(is.equal(1), INCOMPLETE),
      accountId: orSay(is.equal(accountId), INCOMPLETE),
      phase: orSay(is.oneOf(PHASES), INCOMPLETE),
      amountMinor: is.readBy(corporateAmount),
      fileSize: is.nullable(orSay(invoiceSize, '原PDF大小记录待确认')),
      kycId: id,
      reviewedAt: orSay(is.either(isDateTime), '原认证记录待确认'),
      /** Null for a withdrawal that was taken over from the history. */
      idempotencyKey: is.nullable(is.readBy(corporateKey)),
      withdrawalId: is.nullable(id),
      documentId: is.nullable(id),
      fileHash: digest,
      invoiceHash: digest,
    })
    .where(
      ({ phase, idempotencyKey, withdrawalId, documentId }) =>
        (phase === 'create_unknown' ? idempotencyKey : withdrawalId) !== null &&
        (documentId !== null || !isOneOf(WITH_DOCUMENT, phase)),
      saying('原企业提现责任记录待确认'),
    );
export type CorporateWithdrawalJournal = Checked<typeof journalOf>;

export const isUploadInDoubt = (journal: CorporateWithdrawalJournal | null): boolean =>
  isOneOf(['upload_init_unknown', 'upload_ready', 'upload_unknown'], journal?.phase);

/** No request of this phone has an unknown outcome, and no uploaded invoice waits to be submitted. */
export const isAtRest = (journal: CorporateWithdrawalJournal | null): boolean =>
  journal?.phase === 'created' || journal?.phase === 'submitted';

/**
 * Whether the phone may forget its record of this withdrawal. Once the money has been paid out or given back, it no
 * longer matters how an upload or a submission ended.
 */
export const mayEnd = (journal: CorporateWithdrawalJournal | null, { state }: { state: string }): boolean =>
  isAtRest(journal) ? state !== 'awaiting_invoice' : journal !== null && isOneOf(['paid', 'rejected'], state);

export function newCorporateJournal(
  accountId: string,
  amountMinor: number,
  identity: { id: string; reviewedAt: string },
  origin: { idempotencyKey: string } | { withdrawalId: string },
): CorporateWithdrawalJournal {
  return {
    version: 1,
    accountId,
    idempotencyKey: null,
    amountMinor,
    kycId: identity.id,
    reviewedAt: identity.reviewedAt,
    phase: 'withdrawalId' in origin ? 'created' : 'create_unknown',
    withdrawalId: null,
    documentId: null,
    fileHash: null,
    fileSize: null,
    invoiceHash: null,
    ...origin,
  };
}

export const corporateJournalKey = (accountId: string) => `ztv.corporate.withdrawal.v1.${accountId}`;

export function openCorporateJournal(accountId: string, storage: TextStorage, check: () => void) {
  const unsaved = saying('原申请安全保存未确认，已停止后续操作');
  const place = { storage, key: corporateJournalKey(accountId), check, unsaved };
  const stored = createJournalRecord(place);
  return {
    ...createTypedRecord({
      ...place,
      shape: is.readBy((value) =>
        journalOf(accountId).require(corporateObject(value), saying('原企业提现记录字段异常，请保留原任务')),
      ),
      damaged: saying('原企业提现记录不可读取，请保留并联系支持，不会重新申请'),
    }),
    async remove(): Promise<void> {
      await stored.remove();
      if ((await stored.read()) !== null) throw new UserInputError('原记录结束未确认，请重新读取');
    },
  };
}
