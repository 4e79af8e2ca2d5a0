import { checkedBy } from '../../../core/currentness/checkedBy';
import { ensure } from '../../../core/ensure';
import { exclusive } from '../../../core/journal/exclusive';
import { isOneOf, isRecord, isSameJsonText, recordOf, recordsIn, type JsonRecord } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import { textOf } from '../../../core/text';
import type { BusinessActionSlot } from '../businessActionStorage';
import {
  areStorableFields,
  type BusinessActionDraft,
  businessActionDraft,
  type BusinessActionFields,
  type BusinessActionOwner,
  type BusinessActionPlan,
  MALFORMED_DRAFT,
  readBusinessActionDraft,
} from './businessActionDraft';
import { prepareBusinessAction, requireSignedInUser } from './prepareBusinessAction';

export interface BusinessActionOptions extends BusinessActionOwner, BusinessActionSlot {
  current: () => boolean;
  request: Send;
  now?: () => number;
}

const carries = (record: JsonRecord, expected: JsonRecord) =>
  Object.entries(expected).every(([name, value]) => record[name] === value);

/** What the member confirmed. The agreement is ticked after the review, so it doesn't count. */
const confirmedPart = ({ expected, body, notice, summary }: BusinessActionPlan) => [
  expected,
  { ...body, agreementAccepted: undefined },
  notice,
  summary,
];

/** The request carries no key: only the pending record keeps it from being sent twice. */
export function createBusinessAction(options: BusinessActionOptions) {
  const { accountId, scope, kind, current, now = serverNow } = options;
  const lock = { space: 'business action in flight', key: JSON.stringify([accountId, scope]) };

  const whileCurrent = checkedBy(() => ensure(current(), '账号或页面已变化，请重新打开'));
  const send: Send = (path, init) => whileCurrent(() => options.request(path, init));
  const prepare = (fields: BusinessActionFields) => prepareBusinessAction({ ...options, send, now }, fields);

  async function readDraft(): Promise<BusinessActionDraft | null> {
    const stored = await whileCurrent(options.read);
    return stored === null ? null : readBusinessActionDraft(stored, options);
  }

  async function keep(state: Parameters<typeof businessActionDraft>[1]) {
    // A record that the next read refuses would block the slot for good.
    ensure(areStorableFields(state.fields), MALFORMED_DRAFT);
    const draft = businessActionDraft(options, state);
    await options.write(draft);
    return draft;
  }
  const store: typeof keep = (state) => whileCurrent(() => keep(state));

  async function verify({ plan, receiptId }: BusinessActionDraft): Promise<JsonRecord> {
    ensure(plan !== null, '原提交记录不完整，请联系支持核对');
    const list = await send(plan.readPath);
    ensure(Array.isArray(list), '原提交记录未能读取，请稍后查询');
    ensure(Boolean(receiptId), '原提交结果尚未确认，请查看已有记录，不要重复提交');
    const entry = recordsIn(list).find(({ id }) => id === receiptId);
    ensure(
      entry !== undefined && carries(entry, plan.expected),
      '原提交结果尚未确认，请稍后查询，不要重复提交',
    );
    ensure(
      kind !== 'contribution' || isOneOf(['submitted', 'verified', 'rejected', 'revoked'], entry.status),
      '贡献审核状态尚未确认，请稍后查询',
    );
    await store({ fields: {}, receiptId });
    return entry;
  }

  /** The id of what was created, and all that its entry in the list must carry. */
  function readReceipt(reply: unknown, expected: JsonRecord) {
    const { community, record } = recordOf(reply);
    const result = { activation: community, redemption: record, promotion: reply, contribution: reply }[kind];
    ensure(isRecord(result), '提交结果尚未确认，请先查询原记录');
    const receiptId = textOf(result.id);
    ensure(receiptId !== '' && carries(result, expected), '提交结果与当前操作不匹配，请先核对记录');
    ensure(kind !== 'contribution' || result.status === 'submitted', '贡献提交状态尚未确认，请先核对记录');
    if (kind !== 'promotion') return { receiptId, expected };
    const { communityId, promoterUserId } = result;
    ensure(typeof communityId === 'string' && typeof promoterUserId === 'string', '推广绑定尚未确认');
    return { receiptId, expected: { ...expected, communityId, promoterUserId } };
  }

  async function submit(fields: BusinessActionFields) {
    const reviewed = await readDraft();
    ensure(!reviewed?.pending, '原提交结果尚未确认，请先查询记录');
    ensure(!!reviewed?.plan, '请先预览并确认操作内容');
    const plan = await prepare(fields);
    ensure(
      isSameJsonText(confirmedPart(reviewed.plan), confirmedPart(plan)),
      '操作信息已变化，请重新预览确认',
    );
    ensure(!plan.notice || fields.agreed === 'yes', '请阅读并同意目标社群加入协议');
    await store({ fields, plan, pending: true });
    // Only the reply names the record to ask for later, so it's kept even if the member has gone elsewhere meanwhile.
    const reply = await options.request(plan.path, {
      method: 'POST',
      body: JSON.stringify(plan.body),
      retryCount: 0,
    });
    const { receiptId, expected } = readReceipt(reply, plan.expected);
    return verify(await keep({ fields, plan: { ...plan, expected }, pending: true, receiptId }));
  }

  async function recover() {
    await requireSignedInUser(send, accountId);
    const draft = await readDraft();
    return draft?.pending ? verify(draft) : null;
  }

  const alone = <T>(refusal: string, operation: () => Promise<T>) =>
    exclusive(lock, () => new Error(refusal), operation);

  return {
    readDraft,
    async save(fields: BusinessActionFields): Promise<BusinessActionDraft> {
      const draft = await readDraft();
      return draft?.pending ? draft : store({ fields });
    },
    async review(fields: BusinessActionFields): Promise<BusinessActionPlan> {
      ensure(!(await readDraft())?.pending, '原提交结果尚未确认，请先查询记录，不要重复提交');
      const plan = await prepare(fields);
      await store({ fields, plan });
      return plan;
    },
    submit: (fields: BusinessActionFields) => alone('正在处理，请勿重复提交', () => submit(fields)),
    recover: () => alone('正在处理，请勿重复查询', recover),
  };
}
