import { ensure } from '../../../core/ensure';
import { isRecord, isTextRecord, recordOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';

export type BusinessActionKind = 'promotion' | 'activation' | 'redemption' | 'contribution';
export type BusinessActionFields = Record<string, string>;

export interface BusinessActionOwner {
  accountId: string;
  scope: string;
  kind: BusinessActionKind;
  communityId?: string;
}

const plan = is.record({
  path: is.string,
  readPath: is.string,
  body: isRecord,
  /** What the created record must carry. */
  expected: isRecord,
  summary: is.optional(is.string),
  notice: is.optional(is.string),
});
export type BusinessActionPlan = Checked<typeof plan>;

export interface BusinessActionState {
  fields: BusinessActionFields;
  plan: BusinessActionPlan | null;
  pending: boolean;
  receiptId: string | null;
}
export type BusinessActionDraft = { version: 1 } & Omit<BusinessActionOwner, 'communityId'> &
  BusinessActionState;

export const contributionPath = (communityId: string, rest: string) =>
  `/communities/${encodeURIComponent(communityId)}/growth/contribution/${rest}`;

/** The list that must show what the action created. */
export const readPathOf = ({ kind, communityId = '' }: BusinessActionOwner): string =>
  ({
    promotion: '/growth/me/bindings',
    activation: '/me/communities',
    redemption: '/redemptions/mine',
    contribution: contributionPath(communityId, 'events'),
  })[kind];

export const businessActionDraft = (
  { accountId, scope, kind }: BusinessActionOwner,
  {
    fields,
    plan = null,
    pending = false,
    receiptId = null,
  }: Partial<BusinessActionState> & Pick<BusinessActionState, 'fields'>,
): BusinessActionDraft => ({ version: 1, accountId, scope, kind, fields, plan, pending, receiptId });

export const areStorableFields = (fields: unknown): fields is BusinessActionFields =>
  isTextRecord(fields) &&
  Object.keys(fields).length <= 12 &&
  Object.values(fields).every(({ length }) => length <= 8192);

export const MALFORMED_DRAFT = '原提交草稿格式异常，请先核对已有记录';
const FOREIGN = '原提交记录不匹配，请先核对已有记录';

export function readBusinessActionDraft(value: unknown, owner: BusinessActionOwner): BusinessActionDraft {
  const { fields, pending } = is
    .record({
      version: is.equal(1),
      accountId: is.equal(owner.accountId),
      scope: is.equal(owner.scope),
      kind: is.equal(owner.kind),
      fields: isRecord,
      pending: is.boolean,
    })
    .require(value, () => new Error(FOREIGN));
  ensure(areStorableFields(fields), MALFORMED_DRAFT);
  const stored = recordOf(value);
  const receiptId = is.string.read(stored.receiptId);
  const storedPlan = plan.read(stored.plan);
  ensure(!pending || (storedPlan?.readPath === readPathOf(owner) && receiptId === stored.receiptId), FOREIGN);
  return businessActionDraft(owner, { fields, plan: storedPlan, pending, receiptId });
}
