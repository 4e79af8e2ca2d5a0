import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import type { RefundOrderSummary } from '../refundOrder';
import { type CustomerRefundReceipt, hasKnownStatus, isFinalRefund } from '../refundReceipt';
import type { CustomerRefundView, RefundWish } from '../refundView';
import { answersNewest, createRefundChains, type RefundChain, usesRequestKey } from './createRefundChains';
import { type CustomerRefundIntent, fingerprintOf, type IntentReaders, intentView } from './refundIntent';
import { refundRequestBody, refundRequestKey, requestRecord } from './refundRequest';

export interface RefundRecoveryPorts extends Pick<IntentReaders, 'sha256'> {
  uuid: () => string;
  queryEnabled: boolean;
  submitEnabled: boolean;
}

export interface RefundRecoveryOptions extends Pick<
  IntentReaders,
  'current' | 'parseRefund' | 'parseSnapshot'
> {
  accountId: string;
  orderId: string;
  token: string;
  apiUrl: string;
  storage: TextStorage;
  ports: RefundRecoveryPorts;
  /** A GET, or with a body a POST. Each is sent once. */
  call: (path: string, body?: object) => Promise<unknown>;
}

/** Proves that a request may follow the one that ended so, and answers the order as it stands now. */
type ConfirmSuccessor = (receipt: CustomerRefundReceipt) => Promise<RefundOrderSummary>;

export type CustomerRefundRecovery = ReturnType<typeof createCustomerRefundRecovery>;

const mismatch = refusal('原退款申请回执不匹配，记录已保留');

/** A request is written down and sent once. What became of it is only ever asked by its key. */
export function createCustomerRefundRecovery(options: RefundRecoveryOptions) {
  const { token, ports, current, call, parseRefund } = options;
  const owner = {
    accountId: nativeEntityId(options.accountId),
    apiUrl: options.apiUrl.replace(/\/+$/, ''),
    apiOrigin: publishApiOrigin(options.apiUrl),
    orderId: nativeEntityId(options.orderId),
  };
  if (!owner.apiOrigin.startsWith('https://'))
    throw new NonpaymentInputError('现金退款仅允许已核验的HTTPS服务');
  const readers = { ...options, owner, sha256: ports.sha256 };
  const chains = createRefundChains(options.storage, readers);
  const path = `/orders/${owner.orderId}/refunds`;
  const maySend = () => ports.queryEnabled && ports.submitEnabled;

  /** Also answers the chain as it stands afterwards, since a refund that is found is written into it. */
  async function ask(chain: RefundChain): Promise<{ view: CustomerRefundView; chain: RefundChain }> {
    const { intent } = chain;
    const stillPending = (sentence: string) => ({ view: intentView(intent, sentence), chain });
    if (!ports.queryEnabled) return stillPending('原申请查询尚未开放，已保留原键与正文，不会再次提交');
    await chains.prove(chain);
    const reply = requestRecord(await call(`${path}/requests/${intent.requestKey}`));
    is.record({
      contractVersion: is.equal('consumer-refund-request-v1'),
      orderId: is.equal(owner.orderId),
      requestKey: is.equal(intent.requestKey),
      canSubmitNewRequest: is.equal(false),
    }).require(reply, refusal('原申请查询身份不匹配，记录已保留'));
    await chains.prove(chain);

    const { status, requestFingerprint, refund } = reply;
    if (status === 'found' && requestFingerprint === intent.fingerprint) {
      const receipt = parseRefund(refund);
      if (!answersNewest(chain, receipt) || !hasKnownStatus(receipt)) throw mismatch();
      return {
        view: intentView(intent, '已按原键核对同一申请；仅显示该申请回执，审核状态不代表退款到账', receipt),
        chain: intent.refundId === null ? await chains.name(chain, receipt.id) : chain,
      };
    }
    if (status !== 'not_found') throw new NonpaymentInputError('原申请摘要不匹配，记录已保留，不能重新提交');
    if (refund !== null || requestFingerprint !== null)
      throw new NonpaymentInputError('原申请未查到结果格式不可验证');
    return stillPending('原键暂未查到申请；这不是重新提交许可，请保留原记录稍后查询');
  }

  const query = async (chain: RefundChain) => (await ask(chain)).view;

  async function draw(
    snapshot: RefundOrderSummary,
    wish: RefundWish,
    previous?: RefundChain,
  ): Promise<CustomerRefundIntent> {
    if (!maySend()) throw new NonpaymentInputError('现金退款提交条件已变化，原记录已保留');
    const requestKey = refundRequestKey(ports.uuid());
    const body = refundRequestBody(
      {
        ...wish,
        requestedMinor: wish.amountMinor,
        diamondExceptionReason: wish.exceptionReason ?? undefined,
      },
      requestKey,
    );
    if (previous && usesRequestKey(previous, requestKey)) {
      throw new NonpaymentInputError('新申请不能复用任何历史申请键，原记录已保留');
    }
    const texts = [body.reason, requestKey, ...body.evidence.flatMap(({ type, url }) => [type, url])];
    if (texts.some((text) => text.includes(token)))
      throw new NonpaymentInputError('申请正文包含账号凭据，已停止提交');
    const fingerprint = await fingerprintOf(readers, body);
    return { version: 1, ...owner, requestKey, body, fingerprint, snapshot, refundId: null };
  }

  async function sendOnce(written: RefundChain): Promise<CustomerRefundView> {
    const { intent } = written;
    if (!maySend()) return intentView(intent, '提交开关已关闭，原意图已保留，请查询原键，不会重复提交');
    let named: RefundChain;
    try {
      const receipt = parseRefund(await call(path, intent.body));
      if (!answersNewest(written, receipt)) throw mismatch();
      named = await chains.name(written, receipt.id);
    } catch {
      current();
      return intentView(intent, '提交结果未知，原键和原正文已保留；请查询原键，不会再次提交');
    }
    return query(named);
  }

  async function create(
    snapshot: RefundOrderSummary,
    wish: RefundWish,
    confirm?: ConfirmSuccessor,
  ): Promise<CustomerRefundView> {
    current();
    if (!maySend()) throw new NonpaymentInputError('现金退款原键提交尚未开放');
    const previous = await chains.read();
    if (!previous) return sendOnce(await chains.begin(await draw(snapshot, wish)));

    const { view, chain } = await ask(previous);
    const [receipt] = view.records;
    if (!receipt || !isFinalRefund(receipt) || !confirm) return view;
    const intent = await draw(await confirm(receipt), wish, chain);
    return sendOnce(await chains.append(chain, receipt, intent));
  }

  return { pending: () => chains.read(), query, create };
}
