import { isStorageId } from '../../../core/ids';
import { sendAnnounced } from '../../../core/journal/announce';
import { exclusive } from '../../../core/journal/exclusive';
import { UserInputError } from '../../../core/messages/inputErrors';
import { serverNow } from '../../../core/serverClock';
import type { PickedInvoicePdf } from '../../../merchant/files/merchantInvoiceFile';
import { isInPlace } from '../../../merchant/files/pickInPlace';
import type { CorporateWithdrawalPorts } from '../../documents/corporateWithdrawalNative';
import { saying } from '../records/refusals';
import type { CorporateUploadLease } from './corporateGrants';
import {
  corporateJournalKey,
  type CorporateWithdrawalJournal as Journal,
  isAtRest,
  isUploadInDoubt,
  mayEnd,
  newCorporateJournal,
  openCorporateJournal,
} from './corporateJournal';
import {
  corporateAttempt,
  corporateId,
  corporateKey,
  corporateYuan,
  invoiceSize,
  sha256Text,
} from './corporateValues';
import {
  type CorporateInvoice,
  type CorporateWithdrawal,
  type CorporateWithdrawalDetail,
  validateCorporateInvoice,
} from './corporateWithdrawal';
import type { CorporateEligibility, CorporateWithdrawalClient } from './createCorporateWithdrawalClient';

export type CorporateWithdrawalOperation = ReturnType<typeof createCorporateWithdrawalOperation>;

type Ports = Omit<CorporateWithdrawalPorts, 'pick' | 'preview'> & { now?: () => number };

const awaitsInvoice = ({ withdrawal }: CorporateWithdrawalDetail) => withdrawal.state === 'awaiting_invoice';

const isUnder = (made: { kycId: string; reviewedAt: string }, identity: CorporateEligibility['identity']) =>
  made.kycId === identity.id && made.reviewedAt === identity.reviewedAt;

function uploadInDoubt(journal: Journal | null, refusal: string) {
  const { withdrawalId, documentId, fileSize } = journal ?? {};
  if (!journal || !isUploadInDoubt(journal) || !withdrawalId || !documentId || !fileSize) {
    throw new UserInputError(refusal);
  }
  return { journal, withdrawalId, documentId, fileSize };
}

/**
 * Carries one withdrawal from the application to the submitted invoice. The application, the grant of the upload
 * and the invoice are each sent once in the journal's life; after that the server is only asked about them.
 */
export function createCorporateWithdrawalOperation(client: CorporateWithdrawalClient, ports: Ports) {
  const { accountId } = client;
  if (!isStorageId(accountId)) throw new UserInputError('企业提现账户无效');
  const { now = serverNow } = ports;
  const storageKey = corporateJournalKey(accountId);
  const storeFor = (signal: AbortSignal) =>
    openCorporateJournal(accountId, ports.storage, () => client.current(signal));
  const save = (journal: Journal, signal: AbortSignal) => storeFor(signal).write(journal);

  async function alone<T>(
    signal: AbortSignal,
    operation: (journal: Journal | null) => Promise<T>,
  ): Promise<T> {
    client.current(signal);
    const lock = { space: 'corporate withdrawal', key: storageKey };
    const busy = saying('原企业提现正在处理中，请勿重复操作');
    return exclusive(lock, busy, async () => operation(await storeFor(signal).read()));
  }

  async function detailOf(journal: Journal, signal: AbortSignal) {
    const detail = await client.detail(corporateId(journal.withdrawalId), signal);
    const { kycId: id, reviewedAt } = detail.identity;
    if (detail.withdrawal.amountMinor !== journal.amountMinor || !isUnder(journal, { id, reviewedAt })) {
      throw new UserInputError('原申请金额或企业身份不一致，请保留原记录');
    }
    return detail;
  }

  async function permitInvoiceStep(journal: Journal, signal: AbortSignal) {
    const { identity } = await client.preflight(signal);
    if (!isUnder(journal, identity)) throw new UserInputError('企业认证已变化，不能继续原申请材料操作');
    const detail = await detailOf(journal, signal);
    if (!awaitsInvoice(detail)) throw new UserInputError('本单已离开发票提交阶段，请重新读取原单');
    return detail;
  }

  function saveCreated(journal: Journal, { id, amountMinor }: CorporateWithdrawal, signal: AbortSignal) {
    if (amountMinor !== journal.amountMinor) throw new UserInputError('原申请金额不一致，请保留原记录');
    return save({ ...journal, phase: 'created', withdrawalId: id }, signal);
  }

  const fingerprint = (invoice: CorporateInvoice) =>
    sha256Text.require(ports.hash(JSON.stringify(invoice)), saying('材料校验失败'));

  const showsSubmitted = (journal: Journal, detail: CorporateWithdrawalDetail) =>
    detail.withdrawal.invoiceDocumentId === journal.documentId &&
    detail.invoice !== null &&
    !awaitsInvoice(detail) &&
    fingerprint(validateCorporateInvoice(detail.invoice, detail)) === journal.invoiceHash;

  /** Only a transfer that was seen to end leads to "uploaded": no answer of the server says that a file is there. */
  async function transfer(
    journal: Journal,
    picked: PickedInvoicePdf,
    lease: CorporateUploadLease,
    expired: string,
    signal: AbortSignal,
  ) {
    function isCurrent(): boolean {
      try {
        client.current(signal);
        return true;
      } catch {
        return false;
      }
    }
    await save({ ...journal, phase: 'upload_unknown' }, signal);
    if (lease.expiresAt <= now()) throw new UserInputError(expired);
    await ports.transfer(picked, lease, isCurrent, signal);
    await save({ ...journal, phase: 'uploaded' }, signal);
    return lease.documentId;
  }

  return {
    storageKey,

    pending: (signal: AbortSignal) => storeFor(signal).read(),

    start: (amountText: string, signal: AbortSignal) =>
      alone(signal, async (earlier) => {
        if (earlier) throw new UserInputError('已有原企业提现，请先查询原单，不会新建申请');
        const amountMinor = corporateYuan(amountText);
        const { identity, capability } = await client.preflight(signal);
        if (amountMinor < capability.minimumMinor) throw new UserInputError('申请金额低于当前服务最低金额');
        const idempotencyKey = `corporate_${ports.uuid()}`;
        const application = newCorporateJournal(accountId, amountMinor, identity, { idempotencyKey });
        const withdrawal = await sendAnnounced({
          write: () => save(application, signal),
          send: () => client.create(amountMinor, idempotencyKey, signal),
          // Most who are refused have asked for more than their balance, and apply again.
          takeBack: () => ports.storage.remove(storageKey),
          // Both steps check by themselves. After a 403 the client has ended, which would hide the reason.
          check: () => {},
        });
        return detailOf(await saveCreated(application, withdrawal, signal), signal);
      }),

    recover: (signal: AbortSignal) =>
      alone(signal, async (journal) => {
        if (!journal) return { journal, detail: null };
        if (journal.phase === 'create_unknown') {
          const original = await client.original(corporateKey(journal.idempotencyKey), signal);
          if (!original) return { journal, detail: null };
          journal = await saveCreated(journal, original, signal);
        }
        const detail = await detailOf(journal, signal);
        if (journal.phase === 'submit_unknown' && showsSubmitted(journal, detail)) {
          journal = await save({ ...journal, phase: 'submitted' }, signal);
        }
        return { journal, detail };
      }),

    /** Takes over a withdrawal of the history that still waits for its invoice. */
    adopt: (withdrawalId: string, signal: AbortSignal) =>
      alone(signal, async (journal) => {
        if (journal?.withdrawalId === withdrawalId) return journal;
        if (journal) throw new UserInputError('另一笔原申请仍在处理中，请先返回查询');
        const { identity } = await client.preflight(signal);
        const detail = await client.detail(withdrawalId, signal);
        if (!awaitsInvoice(detail) || !isUnder(detail.identity, identity)) {
          throw new UserInputError('本单当前不能补交发票');
        }
        return save(
          newCorporateJournal(accountId, detail.withdrawal.amountMinor, identity, { withdrawalId }),
          signal,
        );
      }),

    upload: (picked: PickedInvoicePdf, signal: AbortSignal) =>
      alone(signal, async (created) => {
        if (created?.phase !== 'created')
          throw new UserInputError('原上传结果尚未确认，不能重建授权或重复上传');
        const { uri, byteSize: fileSize, sha256: fileHash } = picked;
        if (!isInPlace(uri) || !invoiceSize.read(fileSize) || !sha256Text.read(fileHash)) {
          throw new UserInputError('请选择有效的20MB以内PDF原发票');
        }
        const { withdrawal } = await permitInvoiceStep(created, signal);
        const documentId = corporateAttempt(ports.uuid());
        const journal = await save(
          { ...created, phase: 'upload_init_unknown', documentId, fileHash, fileSize },
          signal,
        );
        const lease = await client.upload(withdrawal.id, fileSize, documentId, signal);
        await save({ ...journal, phase: 'upload_ready' }, signal);
        return transfer(journal, picked, lease, '原上传授权已过期，不能继续传输', signal);
      }),

    queryUpload: (signal: AbortSignal) =>
      alone(signal, (journal) => {
        const { withdrawalId, documentId, fileSize } = uploadInDoubt(journal, '没有可查询的原上传责任记录');
        return client.originalUpload(withdrawalId, documentId, fileSize, signal);
      }),

    resumeUpload: (picked: PickedInvoicePdf, signal: AbortSignal) =>
      alone(signal, async (held) => {
        const { journal, withdrawalId, documentId, fileSize } = uploadInDoubt(held, '没有可继续的原上传任务');
        if (picked.sha256 !== journal.fileHash || picked.byteSize !== fileSize || !isInPlace(picked.uri)) {
          throw new UserInputError('只能重新选择同一PDF原文件，不能替换原上传责任');
        }
        await permitInvoiceStep(journal, signal);
        const lease = await client.reauthorize(withdrawalId, documentId, signal);
        return transfer(journal, picked, lease, '原上传授权已过期', signal);
      }),

    submit: (number: string, code: string, signal: AbortSignal) =>
      alone(signal, async (uploaded) => {
        if (uploaded?.phase !== 'uploaded' || !uploaded.documentId) {
          throw new UserInputError('请先完成本单PDF上传；未知结果不会重复提交');
        }
        const { documentId, amountMinor } = uploaded;
        const before = await permitInvoiceStep(uploaded, signal);
        const { taxIdentity: sellerTaxIdentity, platformTaxIdentity: buyerTaxIdentity } = before.identity;
        const invoice = validateCorporateInvoice(
          { number, code, sellerTaxIdentity, buyerTaxIdentity, amountMinor },
          before,
        );
        const journal = await save(
          { ...uploaded, phase: 'submit_unknown', invoiceHash: fingerprint(invoice) },
          signal,
        );
        const answer = await client.submit(before.withdrawal.id, documentId, invoice, signal);
        if (answer.amountMinor !== amountMinor || answer.invoiceDocumentId !== documentId) {
          throw new UserInputError('发票提交原单待确认，请保留责任记录');
        }
        const detail = await detailOf(journal, signal);
        if (!showsSubmitted(journal, detail))
          throw new UserInputError('发票提交结果尚未确认，请查询原单，不要重复提交');
        await save({ ...journal, phase: 'submitted' }, signal);
        return detail;
      }),

    finish: (signal: AbortSignal) =>
      alone(signal, async (journal) => {
        const inDoubt = saying('原操作尚有未知结果，不能移除责任记录');
        if (!journal?.withdrawalId) throw inDoubt();
        const detail = await detailOf(journal, signal);
        if (!mayEnd(journal, detail.withdrawal)) {
          throw isAtRest(journal) ? new UserInputError('请先处理原申请的发票') : inDoubt();
        }
        await storeFor(signal).remove();
        return detail;
      }),
  };
}
