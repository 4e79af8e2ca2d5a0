import { isAttemptId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { isOneOf, type JsonRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';
import { merchantDataError, merchantRecord } from '../records/merchantFields';
import type { OperationsContext } from './operationsContext';
import type { MerchantAction } from './pendingOperation';

interface PreparedWrite {
  path: string;
  body: object;
  /** Whether a reply proves the write. Without this, it must carry the target's id. */
  accepts?: (reply: JsonRecord) => boolean;
}

interface MerchantWrite {
  action: MerchantAction;
  targetId: string;
  signal?: AbortSignal;
  /** Reads the target again, and refuses one that has changed. */
  prepare: () => Promise<PreparedWrite>;
}

/** These prove that the server has done nothing. */
const REFUSALS = [400, 403, 409, 422, 425];

/** These writes have no key that the server knows, so one whose outcome is unknown is never sent again. */
export async function writeOnce(context: OperationsContext, write: MerchantWrite): Promise<void> {
  const { ports, scope, writes, pendingRecord, check, requireAccess } = context;
  const { action, targetId, signal } = write;
  check(signal);
  if (!(action === 'refund_decision' ? writes.refunds : writes.invoices)) {
    throw new NonpaymentInputError('本版本暂未开放经营操作，可先查询原记录');
  }

  const lock = { storage: ports.storage, space: 'merchant operations', key: scope.scopeText };
  const busy = refusal('经营操作正在处理中，请勿重复点击');
  await exclusive(lock, busy, async () => {
    if (await pendingRecord.read()) {
      throw new NonpaymentInputError('上次经营操作结果尚未确认，请先查询原记录，不会自动重复执行');
    }
    await requireAccess(signal);
    const { path, body, accepts = ({ id }) => id === targetId } = await write.prepare();
    await requireAccess(signal);
    const requestId = ports.uuid();
    if (!isAttemptId(requestId)) throw new NonpaymentInputError('原操作标识未就绪，请稍后重试');
    const { accountId, communityId, origin } = scope;
    await pendingRecord.write({ accountId, communityId, origin, action, targetId, requestId });

    let isSent = false;
    try {
      check(signal);
      isSent = true;
      const reply = await context.send(path, { method: 'POST', body: JSON.stringify(body), signal });
      if (!accepts(merchantRecord(reply))) throw merchantDataError();
      await pendingRecord.remove();
    } catch (failure) {
      if (isSent && !isOneOf(REFUSALS, fieldsOf(failure).status)) {
        throw new NonpaymentInputError('经营操作结果尚未确认，请查询原记录；不会自动重复执行');
      }
      await pendingRecord.remove();
      throw new NonpaymentInputError('本次操作未完成，请核对原记录、资料与处理权限后重试');
    }
  });
}
