import { fault } from '../../core/ensure';
import { isDateTime } from '../../core/dateTime';
import { isOneOf, isSameJsonText, recordOf } from '../../core/json';
import { type Checked, is } from '../../core/shape';

export const NAME_LIMIT = 100;
export const DESCRIPTION_LIMIT = 2000;
const REJECTIONS = [400, 401, 403, 404, 409, 422, 429];

export const creationId = is.matching(/^[A-Za-z0-9_-]{1,160}$/);

/** The server has said no, so nothing was created. Any other failure leaves that open. */
export const definiteCreationRejection = (status: unknown): status is number => isOneOf(REJECTIONS, status);

const draft = is.record({ name: is.text(0, NAME_LIMIT), description: is.text(0, DESCRIPTION_LIMIT) });
export type CommunityCreationDraft = Checked<typeof draft>;

export const readCreationDraft = (value: unknown): CommunityCreationDraft =>
  draft.require(value, fault('本机创建草稿无法核对，请保留原记录'));

export const isLongEnough = (name: string): boolean => name.trim().length >= 2;

export interface CommunityCreationPayload extends CommunityCreationDraft {
  joinFeeMinor: 0;
}

export function communityCreationPayload(given: unknown): CommunityCreationPayload {
  const { name, description } = readCreationDraft(given);
  if (!isLongEnough(name)) throw new Error('社群名称需要 2 至 100 个字');
  return { name: name.trim(), description: description.trim(), joinFeeMinor: 0 };
}

const receiptOf = (ownerUserId: string, name: string) =>
  is.record({
    id: creationId,
    ownerUserId: is.equal(ownerUserId),
    name: is.equal(name),
    status: is.oneOf(['pending_review', 'active']),
    joinFeeMinor: is.equal(0),
  });
export type CommunityCreationReceipt = Checked<typeof receiptOf>;

export const readCreationReceipt = (reply: unknown, ownerUserId: string, name: string) =>
  receiptOf(ownerUserId, name).require(reply, fault('创建结果尚未核验，请保留原提交，不要再次创建'));

const operationHead = is.record({
  protocol: is.equal('legacy'),
  id: creationId,
  phase: is.oneOf(['pending', 'confirmed', 'rejected', 'not_sent']),
  createdAt: isDateTime,
  payload: is.record({ joinFeeMinor: is.equal(0) }),
});

export interface CommunityCreationOperation extends Checked<typeof operationHead> {
  payload: CommunityCreationPayload;
  receipt: CommunityCreationReceipt | null;
  rejectionStatus: number | null;
}

export interface CommunityCreationRecord {
  version: 1;
  api: string;
  accountId: string;
  revision: number;
  draft: CommunityCreationDraft;
  operation: CommunityCreationOperation | null;
}

/** A request that has made a community, or may have, rules out another. */
export const barsCreation = (record: CommunityCreationRecord | null): boolean =>
  isOneOf(['pending', 'confirmed'], record?.operation?.phase);

function readOperation(value: unknown, accountId: string): CommunityCreationOperation {
  const damaged = fault('本机原提交无法核对，请保留原记录');
  const head = operationHead.require(value, damaged);
  const stored = recordOf(value);
  const payload = communityCreationPayload(stored.payload);
  if (!isSameJsonText(stored.payload, payload)) throw damaged();

  const receipt =
    head.phase === 'confirmed' ? readCreationReceipt(stored.receipt, accountId, payload.name) : null;
  if (!isSameJsonText(stored.receipt, receipt)) {
    throw new Error(receipt ? '本机创建回执无法核对' : '本机创建回执状态无法核对');
  }
  const unclear = fault('本机提交结果无法核对');
  const rejectionStatus =
    head.phase === 'rejected'
      ? is.oneOf(REJECTIONS).require(stored.rejectionStatus, unclear)
      : is.equal(null).require(stored.rejectionStatus, unclear);
  return { ...head, payload, receipt, rejectionStatus };
}

export function readCreationRecord(value: unknown, api: string, accountId: string): CommunityCreationRecord {
  const stored = recordOf(value);
  const head = is
    .record({
      version: is.equal(1),
      api: is.equal(api),
      accountId: is.equal(accountId),
      revision: is.integer(1),
    })
    .where(() => Object.hasOwn(stored, 'operation'))
    .require(value, fault('本机创建记录无法核对，请保留原记录'));
  const record = {
    ...head,
    draft: readCreationDraft(stored.draft),
    operation: stored.operation === null ? null : readOperation(stored.operation, accountId),
  };
  const asSent = { ...recordOf(stored.draft), joinFeeMinor: 0 };
  if (barsCreation(record) && !isSameJsonText(asSent, record.operation?.payload)) {
    throw new Error('本机原提交内容已变化，请保留原记录');
  }
  return record;
}
