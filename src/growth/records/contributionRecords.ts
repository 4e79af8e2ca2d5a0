import { is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import { CONTRIBUTION_STATUSES, CONTRIBUTION_TYPES } from '../contributions/contributionDraft';
import { count, filled, type GrowthRecordReader, id, incomplete, label, money, time } from './growthRecord';

const PERIOD_STATUSES = { open: '提交期开放', closed: '提交期已关闭', settled: '本期已结算' };

export const readPeriod: GrowthRecordReader = (item, { communityId }) => {
  const period = is
    .record({
      id,
      communityId: is.equal(communityId),
      title: isFilledText,
      status: is.keyOf(PERIOD_STATUSES),
      startsAt: time,
      endsAt: time,
      budgetMinor: money,
      personalCapMinor: money,
      totalVerifiedPoints: count,
      publicRule: is.string,
      evidenceRequirement: is.string,
    })
    .require(item, incomplete);
  return {
    id: period.id,
    title: period.title,
    lines: [
      PERIOD_STATUSES[period.status],
      `${period.startsAt} 至 ${period.endsAt}`,
      `本期预算：${period.budgetMinor}`,
      `个人上限：${period.personalCapMinor}`,
      `已核定积分：${period.totalVerifiedPoints}`,
      period.publicRule,
      `证据要求：${period.evidenceRequirement}`,
    ],
    detail: { kind: 'rewards', parentId: period.id },
    ...(period.status === 'open' && { contributionDraft: { periodId: period.id, title: period.title } }),
  };
};

/** Only the owner may see what others have contributed. */
export const readEvent: GrowthRecordReader = (item, { accountId, communityId, owner }) => {
  const event = is
    .record({
      id,
      communityId: is.equal(communityId),
      periodId: id,
      contributorUserId: id.where((contributor) => owner || contributor === accountId),
      evidenceUrl: is.string,
      description: isFilledText,
      type: label(CONTRIBUTION_TYPES),
      status: label(CONTRIBUTION_STATUSES),
      proposedPoints: count,
      approvedPoints: is.nullable(count),
      decisionReason: is.nullable(is.string),
      createdAt: time,
    })
    .require(item, incomplete);
  return {
    id: event.id,
    title: event.description,
    lines: filled([
      event.type,
      event.status,
      `申报积分：${event.proposedPoints}`,
      `核定积分：${event.approvedPoints ?? '尚未核定'}`,
      event.decisionReason,
      event.createdAt,
    ]),
  };
};

export const readOwnEvent: GrowthRecordReader = (item, viewer) =>
  readEvent(item, { ...viewer, owner: false });

export const readReward: GrowthRecordReader = (item, { parentId }) => {
  const reward = is
    .record({
      id,
      periodId: is.equal(parentId),
      contributorUserId: id,
      status: label({ settled: '已结算', partially_reversed: '部分冲回', reversed: '已冲回' }),
      points: count,
      grossRewardMinor: money,
      reserveMinor: money,
      withdrawableMinor: money,
      reversedMinor: money,
      settledAt: time,
    })
    .require(item, incomplete);
  return {
    id: reward.id,
    title: '贡献奖励记录',
    lines: [
      reward.status,
      `积分：${reward.points}`,
      `奖励总额：${reward.grossRewardMinor}`,
      `保留金额：${reward.reserveMinor}`,
      `本条可提金额：${reward.withdrawableMinor}`,
      `已冲回：${reward.reversedMinor}`,
      reward.settledAt,
    ],
  };
};
