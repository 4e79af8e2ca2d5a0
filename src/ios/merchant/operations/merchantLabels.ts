export const merchantStates = {
  draft: '资料草稿',
  submitted: '资料已提交',
  reviewing: '资料审核中',
  active: '商户资料已启用',
  rejected: '资料已退回',
  suspended: '商户已暂停',
  closed: '商户已关闭',
};

export const RISK_STATES = {
  clear: '当前无风控限制',
  supplement_required: '需补充资料',
  suspended: '已暂停收款',
  closed: '已关闭收款',
};

export const ORDER_STATES = {
  pending_payment: '待付款',
  paid: '已付款',
  partially_refunded: '部分退款',
  refunded: '已退款',
  cancelled: '已取消',
  closed: '已关闭',
};

export const PROVIDER_STATES = {
  created: '待付款',
  paying: '付款结果待确认',
  succeeded: '支付机构已确认',
  failed: '付款未完成',
  closed: '支付已关闭',
  partially_refunded: '部分退款',
  refunded: '已退款',
};

export const SPLIT_STATES = {
  not_available: '暂无分账记录',
  pending: '分账待处理',
  succeeded: '分账已完成',
  exception: '分账异常，需核对',
};

export const SETTLEMENT_STATES = {
  pending: '待结算',
  processing: '结算处理中',
  succeeded: '结算已确认',
  failed: '结算失败，需核对原记录',
  reversed: '结算已冲回',
};

/** In the order in which they are shown, as are the counters. */
export const TOTALS = {
  grossSalesMinor: '实收合计',
  refundedMinor: '已退款',
  channelFeeMinor: '支付通道费',
  platformFeeMinor: '平台服务费',
  promotionMinor: '推广激励',
  contributionMinor: '贡献激励',
  reserveMinor: '风险准备金',
  beneficiaryNetMinor: '经营净额',
  pendingSettlementMinor: '待结算',
  settledMinor: '已结算',
  negativeMinor: '负余额',
};

export const COUNTERS = {
  refundTaskCount: '退款待办',
  invoiceTaskCount: '发票待办',
  invoiceAdjustmentTaskCount: '发票调整待办',
  reconciliationExceptionCount: '对账异常',
};

export const CHANNELS = { wechat: '微信支付', alipay: '支付宝支付' };

export const CHANNEL_MODES = {
  wechat_partner: '商户直接收款',
  wechat_direct: '平台自营收款',
  alipay_direct: '支付宝直连',
  yeepay_merchant: '商户收款',
};

export const CHANNEL_STATES = {
  approved: '配置已批准，仍需核对商户实际资格',
  sandbox_only: '仅测试环境',
  mock_only: '仅模拟环境，不可收款',
  disabled: '收款已停用',
  not_configured: '尚未完成配置',
};

export const PRODUCTS = {
  app: 'APP支付',
  native: '二维码支付',
  h5: '网页支付',
  jsapi: '微信内支付',
  miniapp: '小程序支付',
  page: '电脑网页支付',
  wap: '手机网页支付',
};
