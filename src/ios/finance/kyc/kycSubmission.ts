import {
  financialRequest,
  type FinancialSession,
  readFinancial,
} from '../../../core/finance/financialRequest';
import { fieldsOf } from '../../../core/request/apiError';
import { deviceCrypto } from '../../../platform/deviceCrypto';
import { untilRestart } from '../../../platform/untilRestart';
import { CHANGE_CONFIRMATION, type KycSubmissionBody } from './kycFields';
import { kycMode } from './kycProfile';
import {
  type KycSubmissionContext,
  type KycSubmissionReceipt,
  parseKycSubmissionContext,
  parseKycSubmissionReceipt,
  profileToken,
} from './kycReplies';
import { canonicalId, kycRequestJournal, requireCurrent } from './kycRequestJournal';

export interface KycSubmission {
  body: KycSubmissionBody;
  profileToken: string;
  agreementAccepted: boolean;
}

type Settled = { kind: 'receipt'; receipt: KycSubmissionReceipt };
type Unresolved = { kind: 'unresolved'; requestId: string };
export type KycSubmissionOutcome =
  | Settled
  | Unresolved
  | { kind: 'context-changed'; context: KycSubmissionContext }
  | { kind: 'conflict'; requestId: string; context?: KycSubmissionContext };

type IsCurrent = () => boolean;
interface BusySlot {
  requestId: string | null;
  /** Once it's aborted, the operation sends nothing more and holds up no other. */
  signal: AbortSignal;
}

const SUBMISSIONS = '/me/kyc/submissions';

/** A submission and a recovery have a slot each, so that one that hangs can be settled meanwhile. */
const busySlots = untilRestart(new Map<string, BusySlot>());

export function readKycSubmissionContext(scope: FinancialSession, signal: AbortSignal, isCurrent: IsCurrent) {
  const parse = (reply: unknown) => parseKycSubmissionContext(reply, scope.accountId);
  return readFinancial(scope, 'account', '/me/kyc/submission-context', signal, parse, isCurrent);
}

/** The steps that submission and recovery share, for one caller. */
function protocolFor(scope: FinancialSession, signal: AbortSignal, isCurrent: IsCurrent) {
  const journal = kycRequestJournal(scope);
  const goOn = () => requireCurrent(signal, isCurrent);

  async function finishReceipt(receipt: KycSubmissionReceipt): Promise<Settled> {
    const { requestId } = receipt;
    if (!(await journal.complete(requestId, signal, isCurrent))) {
      throw new Error('本机原请求记录已变化，请重新核对');
    }
    const submitting = `${journal.key}:submit`;
    if (busySlots.get(submitting)?.requestId === requestId) busySlots.delete(submitting);
    goOn();
    return { kind: 'receipt', receipt };
  }

  return {
    journal,
    goOn,
    /** Passes over a failure, unless the caller has gone. */
    passOver: (): undefined => {
      goOn();
    },
    async exclusive<T>(operation: 'submit' | 'recover', work: (slot: BusySlot) => Promise<T>): Promise<T> {
      const name = `${journal.key}:${operation}`;
      const slot: BusySlot = { requestId: null, signal };
      goOn();
      if (busySlots.get(name)?.signal.aborted === false) throw new Error('正在处理原实名请求，请勿重复操作');
      busySlots.set(name, slot);
      try {
        return await work(slot);
      } finally {
        if (busySlots.get(name) === slot) busySlots.delete(name);
      }
    },
    /** Settles the request if the server knows it. */
    async lookup(id: string): Promise<Settled | null> {
      const parse = (reply: unknown) => parseKycSubmissionReceipt(reply, scope, id);
      const receipt = await readFinancial(scope, 'account', `${SUBMISSIONS}/${id}`, signal, parse, isCurrent);
      goOn();
      return receipt && finishReceipt(receipt);
    },
    /** Sends once. Anything but a receipt for the id is a failure. */
    async post(path: string, id: string, body?: string): Promise<Settled> {
      const options = { method: 'POST', body, signal, retryCount: 0 };
      const reply = await financialRequest(scope, path, options, isCurrent);
      goOn();
      const receipt = parseKycSubmissionReceipt(reply, scope, id);
      if (!receipt) throw new Error('实名原请求回执与当前账号、编号或状态不符');
      return finishReceipt(receipt);
    },
  };
}

/** The request carries personal data, so it's sent at most once. After that the server is only asked about its id. */
export async function submitKycApplication(
  scope: FinancialSession,
  submission: KycSubmission,
  signal: AbortSignal,
  isCurrent: IsCurrent,
  enabled: boolean,
  onReserved?: (requestId: string) => void,
): Promise<KycSubmissionOutcome> {
  if (!enabled) throw new Error('本版实名提交尚未开放，可保留准备状态');
  const { body, agreementAccepted } = submission;
  const token = profileToken.read(submission.profileToken);
  if (!agreementAccepted || !token) throw new Error('请重新核对实名资料并主动确认协议');
  const { journal, goOn, passOver, exclusive, lookup, post } = protocolFor(scope, signal, isCurrent);

  return exclusive('submit', async (slot): Promise<KycSubmissionOutcome> => {
    if (await journal.read()) throw new Error('原实名请求仍待核对，不能重复提交');
    goOn();
    const context = await readKycSubmissionContext(scope, signal, isCurrent);
    goOn();
    const mode = kycMode(context.profile, body.changeConfirmation === CHANGE_CONFIRMATION);
    if (context.profileToken !== token || mode === 'readonly') return { kind: 'context-changed', context };

    const requestId = (slot.requestId = canonicalId(deviceCrypto.randomUuid()));
    await journal.reserve(requestId, signal, isCurrent);
    goOn();
    onReserved?.(requestId);
    try {
      const request = { ...body, requestId, profileToken: token, agreementAccepted };
      return await post(SUBMISSIONS, requestId, JSON.stringify(request));
    } catch (failure) {
      goOn();
      const settled = await lookup(requestId).catch(passOver);
      if (settled) return settled;
      if (fieldsOf(failure).status !== 409) return { kind: 'unresolved', requestId };
      const fresh = await readKycSubmissionContext(scope, signal, isCurrent).catch(passOver);
      goOn();
      return { kind: 'conflict', requestId, context: fresh };
    }
  });
}

/** With `allowResolve`, a request that the server doesn't know is ended there for good. */
export async function recoverKycApplication(
  scope: FinancialSession,
  given: string,
  signal: AbortSignal,
  isCurrent: IsCurrent,
  allowResolve: boolean,
  enabled: boolean,
): Promise<Settled | Unresolved> {
  if (!enabled) throw new Error('原实名请求核对服务尚未开放，请保留原编号');
  const { journal, goOn, passOver, exclusive, lookup, post } = protocolFor(scope, signal, isCurrent);

  return exclusive('recover', async (): Promise<Settled | Unresolved> => {
    const requestId = canonicalId(given);
    if ((await journal.read()) !== requestId) throw new Error('本机原请求编号已变化，不能处理另一请求');
    goOn();
    const settled = await lookup(requestId)
      .then(
        (found) => found ?? (allowResolve ? post(`${SUBMISSIONS}/${requestId}/resolve`, requestId) : null),
      )
      .catch(passOver);
    return settled ?? { kind: 'unresolved', requestId };
  });
}
