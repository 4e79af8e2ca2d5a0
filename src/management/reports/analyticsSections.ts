/*
 * Turns an analytics reply that has been read into titled sections of finished text lines. Money
 * goes through `analyticsAmount`, quotas and the tier through the shared resource texts, and plain
 * counts are printed as they are.
 */
import { yuanText } from '../../core/money';
import { resourceBytes, resourceTier } from '../../wallet/plans/resourceTexts';
import type { CommunityAnalytics } from './communityAnalytics';

/** In the data centre a minus stands behind the currency sign. */
export const analyticsAmount = (minor: number): string => yuanText(minor).replace('-¥', '¥-');

/**
 * Lines keep the order in which the keys are written, so the literals below also fix the layout. A
 * course count of 3 becomes `课程数：3`.
 */
const section = (title: string, figures: Record<string, string | number>) => ({
  title,
  lines: Object.entries(figures).map(([label, value]) => `${label}：${value}`),
});

/**
 * The net amount is the one figure here that the reader lets fall below zero, so it is where the
 * moved minus sign shows.
 */
export const analyticsSections = ({ overview, rmb, diamonds, promotion, resources }: CommunityAnalytics) => [
  section('社群概览', {
    有效成员: overview.activeMembers,
    周期新增: overview.newMembers,
    周期退出: overview.exitedMembers,
    已发布帖子: overview.publishedPosts,
    课程数: overview.courses,
    活动数: overview.activities,
  }),
  section('交易数据', {
    支付订单: rmb.paidOrderCount,
    成交毛额: analyticsAmount(rmb.grossMinor),
    成功退款: analyticsAmount(rmb.refundedMinor),
    净交易额: analyticsAmount(rmb.netMinor),
  }),
  section('钻石打赏', {
    打赏笔数: diamonds.tipCount,
    消费钻石: diamonds.diamondAmount,
    对应成交金额: analyticsAmount(diamonds.rmbGrossMinor),
  }),
  section('推广归因', {
    有效推广员: promotion.activePromoters,
    归因订单: promotion.attributedOrderCount,
    退款冲回后佣金: analyticsAmount(promotion.commissionMinor),
  }),
  section('云资源权益', {
    存储额度: resourceBytes(String(resources.storageQuotaBytes)),
    流量额度: resourceBytes(String(resources.cdnTrafficQuotaBytes)),
    访问加速: resourceTier(resources.accelerationTier),
    有效扩容权益: resources.activeEntitlementCount,
  }),
];
