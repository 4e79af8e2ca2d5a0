import { LEGACY_RECORD } from '../redemptionFailures';
import type { StoredRedemption } from '../redemptionRecord';

const LOOKUPS = {
  none: '处理结果暂未确认，请先查看结果，不要重复提交',
  pending: '正在处理，请稍后查看结果，不要重复提交',
  not_found: '暂时查不到处理结果，记录已保留，请稍后再查',
};

const REJECTIONS = {
  create: '本次未生成，兑换内容或有效期已变化，请重新检查后预览',
  disable: '本次未停用，这张兑换码已不可停用，请重新选择',
};

export function statusLine(record: StoredRedemption): string {
  if (record.version === 1) return LEGACY_RECORD;
  if (record.phase === 'prepared') return '内容已保存，尚未提交';
  const result = record.receipt?.result;
  if (!result) return LOOKUPS[record.lastLookup ?? 'none'];
  if (result.outcome === 'rejected') return REJECTIONS[record.intent.action];
  return 'createdCodeCount' in result ? `生成成功，共 ${result.createdCodeCount} 张兑换码` : '停用成功';
}

export const keptLine = ({ intent }: StoredRedemption): string =>
  intent.action === 'create'
    ? `已填数量：${intent.input.quantity}；兑换内容已保留`
    : '上次选择的兑换码已保留';
