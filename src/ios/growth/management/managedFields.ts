import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import type { DraftFields } from '../createDraftForm';
import type { GrowthTask } from './openGrowthManagement';

export interface ManagedFieldDefinition {
  key: string;
  label: string;
  hint?: string;
  multiline?: boolean;
  date?: boolean;
  options?: { value: string; label: string }[];
  /** Stands in the place of options when there are none. */
  emptyLabel?: string;
}

const WEEK_MS = 604_800_000;

const benefitOf = (communityId: string) =>
  is.record({
    id: is.string,
    communityId: is.equal(communityId),
    title: is.string,
    tickets: is.optional(is.list(is.record({ id: is.string, name: is.string }))),
  });
export type RedemptionTargetChoice = Checked<typeof benefitOf> & {
  kind: 'community' | 'course' | 'activity';
};

/** What codes can be made for, from the replies for the community, its courses and its activities. */
export function readRedemptionTargets(
  [community, courses, activities]: unknown[],
  communityId: string,
): RedemptionTargetChoice[] {
  const foreign = () => new Error('兑换目标不属于当前社群');
  const { id, name } = is.record({ id: is.equal(communityId), name: is.string }).require(community, foreign);
  const listed = (kind: 'course' | 'activity', reply: unknown) =>
    is
      .list(benefitOf(communityId))
      .require(reply, foreign)
      .map((benefit) => ({ ...benefit, kind }));
  return [
    { kind: 'community', id, communityId, title: name },
    ...listed('course', courses),
    ...listed('activity', activities),
  ];
}

/** The inputs that name the chosen record. No field shows them. */
export const targetFields = ({ operation, targetId = '', batchId = '' }: GrowthTask): DraftFields =>
  operation === 'batch' ? {} : operation === 'review' ? { eventId: targetId } : { codeId: targetId, batchId };

export function initialFields({ operation, communityId }: GrowthTask): DraftFields {
  if (operation === 'disable') return {};
  if (operation === 'review') return { decision: 'approve', points: '1', reason: '' };
  const now = serverNow();
  return {
    kind: 'community',
    targetId: communityId,
    quantity: '1',
    discount: '100',
    validFrom: new Date(now).toISOString(),
    validUntil: new Date(now + WEEK_MS).toISOString(),
  };
}

const optionsOf = (labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

export const reviewDefinitions = ({ decision }: DraftFields): ManagedFieldDefinition[] => [
  {
    key: 'decision',
    label: '审核决定',
    options: optionsOf({ approve: '通过', reject: '不通过', revoke: '撤销已通过的贡献' }),
  },
  ...(decision === 'approve'
    ? [{ key: 'points', label: '审核确认积分', hint: '填写1至1000000之间的整数，审核通过不代表奖励到账。' }]
    : []),
  { key: 'reason', label: '审核说明', multiline: true },
];

/** The benefits are null until they have been read. */
export function batchDefinitions(
  { kind, targetId }: DraftFields,
  benefits: RedemptionTargetChoice[] | null,
): ManagedFieldDefinition[] {
  const ofKind = benefits?.filter((benefit) => benefit.kind === kind) ?? [];
  const chosen = ofKind.find(({ id }) => id === targetId);
  const none = kind === 'course' ? '当前社群暂无可选课程。' : '当前社群暂无可选活动。';
  const target = {
    key: 'targetId',
    label: '兑换目标',
    options: ofKind.map(({ id, title }) => ({ value: id, label: title })),
    emptyLabel: benefits ? none : '可选内容还没加载完成，请稍候或重试。',
  };
  const ticket = {
    key: 'targetOptionId',
    label: '活动票种',
    options: chosen?.tickets?.map(({ id, name }) => ({ value: id, label: name })) ?? [],
    emptyLabel: chosen ? '所选活动暂无可用票种。' : '请先选择活动，再选择票种。',
  };
  return [
    {
      key: 'kind',
      label: '权益类型',
      options: optionsOf({ community: '社群', course: '课程', activity: '活动' }),
    },
    ...(kind === 'community' ? [] : [target]),
    ...(kind === 'activity' ? [ticket] : []),
    { key: 'quantity', label: '生成数量（1至500）', hint: '填写1至500之间的整数。' },
    {
      key: 'discount',
      label: '优惠比例（%，100为全免）',
      hint: '填写大于0且不超过100的百分比，最多两位小数。100表示无需支付。',
    },
    { key: 'validFrom', label: '兑换码生效时间', date: true },
    { key: 'validUntil', label: '兑换码到期时间', date: true },
  ];
}
