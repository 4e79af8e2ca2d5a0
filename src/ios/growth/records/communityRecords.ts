/*
 * Turns the server's answers about contributions and creation codes into display rows, and the
 * public offer into lines of text. Each record is checked for its owner or community before a row
 * is made from it, and unexpected data throws a message for the reader instead of being shown in
 * part. The personal list reuses the general contribution parser, with its paging checked before
 * and its ids after.
 */
import { haveDistinctIds } from '../../../core/areDistinct';
import { ensure } from '../../../core/ensure';
import { isRecord, isSafeInteger } from '../../../core/json';
import { percentText, yuanText } from '../../../core/money';
import { followsPolicy } from '../../../core/paging/checkedPage';
import { type RecordPage, recordReaders } from '../../recordPage';

const MALFORMED = '记录格式异常';

const { text, status, time, projectPage } = recordReaders({
  reply: MALFORMED,
  list: '列表格式异常',
  total: '列表数量格式异常',
  paging: '分页格式异常',
  record: MALFORMED,
  field: '记录字段格式异常',
  time: '记录时间格式异常',
});

const EVENT_STATUSES = { submitted: '待核验', verified: '已核验', rejected: '未通过', revoked: '已撤销' };
const CODE_STATUSES = {
  purchased_unactivated: '未激活',
  activated: '已激活',
  frozen: '已冻结',
  voided: '已作废',
};

/**
 * Zero counts as given: approved points of 0 are shown as 0, while null or a missing value shows
 * as still to be verified.
 */
const isGiven = (value: unknown) => value !== null && value !== undefined;

/**
 * Takes whole numbers from 0 up; a negative, fractional or textual value throws.
 */
function count(value: unknown): number {
  ensure(isSafeInteger(value, 0), '记录数值格式异常');
  return value;
}

export const parseContributionRecords = (
  reply: unknown,
  accountId: string,
  communityId: string,
  teamReadAllowed: boolean,
): RecordPage =>
  projectPage(reply, (item) => {
    const isOwn = text(item.contributorUserId) === accountId;
    // The community must match even for the reader's own record. Another member's record passes
    // only with team access, and otherwise throws instead of being left out silently.
    ensure(item.communityId === communityId && (isOwn || teamReadAllowed), '贡献记录超出当前社群授权范围');
    const proposed = count(item.proposedPoints);
    const approved = isGiven(item.approvedPoints) ? count(item.approvedPoints) : '待核验';
    return {
      id: text(item.id),
      title: text(item.description),
      lines: [
        isOwn ? '本人贡献' : '授权范围内的成员贡献',
        `状态：${status(EVENT_STATUSES, item.status)}`,
        `申报积分：${proposed} · 核验积分：${approved}`,
        `提交时间：${time(item.createdAt)}`,
      ],
    };
  });

/** This list answers a page behind its end with the last one, and its figures must fit each other exactly. */
export function parsePersonalContributionRecords(
  reply: unknown,
  accountId: string,
  communityId: string,
  askedPage: number,
  pageSize: number,
): RecordPage {
  const misfit = '本人贡献分页格式异常，请重新读取';
  ensure(isRecord(reply), Array.isArray(reply) ? misfit : MALFORMED);
  // Pages run from 1 to 100,000 and sizes from 1 to 100. An asked page outside that fails before
  // the answer's figures are compared with it.
  const isAskable = isSafeInteger(askedPage, 1, 100_000) && isSafeInteger(pageSize, 1, 100);
  ensure(isAskable && followsPolicy(reply, askedPage, pageSize, 'clamp'), misfit);
  // Passing false makes any record of another member an error here, whatever rights the account
  // has.
  const records = parseContributionRecords(reply, accountId, communityId, false);
  ensure(haveDistinctIds(records.items), '本人贡献记录重复，请重新读取');
  return records;
}

export const parseCreationInventory = (reply: unknown, accountId: string): RecordPage =>
  projectPage(reply, (item) => {
    ensure(item.purchaserUserId === accountId, '创建码库存不属于当前账号');
    return {
      id: text(item.id),
      title: '创建码库存记录',
      lines: [
        `状态：${status(CODE_STATUSES, item.status)}`,
        `创建时间：${time(item.createdAt)}`,
        ...(isGiven(item.activatedAt) ? [`激活时间：${time(item.activatedAt)}`] : []),
        '库存中隐藏完整创建码；请在上方输入已有创建码并确认操作。',
      ],
    };
  });

export function parseCreationOffer(reply: unknown): string[] {
  ensure(isRecord(reply), MALFORMED);
  const { nonRefundable, developmentDefault } = reply;
  const price = count(reply.priceMinor);
  const incentive = count(reply.incentiveBps);
  // The rate is in hundredths of a percent, so 10,000 is the full 100 percent and 10,001 is
  // refused.
  ensure(incentive <= 10_000, '奖励比例暂时无法确认');
  // Each flag picks one of two sentences. Without this check a missing flag would count as false
  // and state a rule that the server never sent.
  ensure(typeof nonRefundable === 'boolean' && typeof developmentDefault === 'boolean', '公开说明格式异常');
  return [
    `规则说明金额：${yuanText(price)}（人民币元）`,
    `规则奖励比例：${percentText(incentive)}（仅为规则说明，不代表奖励已到账）`,
    nonRefundable
      ? '按当前规则，普通主动退订不予支持；法定售后权利不受影响。'
      : '普通退订条件以当前规则为准，法定售后权利不受影响。',
    developmentDefault
      ? '当前显示默认说明，不代表你的账号已获准购买。'
      : '此处仅展示公开说明，不代表当前账号具备购买资格。',
  ];
}
