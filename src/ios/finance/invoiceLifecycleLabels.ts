/** The stages of an invoice at the tax service. */
export const invoiceLifecycleLabels: Readonly<Record<string, string>> = {
  REQUESTED: '已申请',
  AWAITING_REVIEW: '待审核',
  APPROVED: '已批准',
  SUBMITTING: '提交中',
  ACCEPTED: '已受理',
  ISSUED: '已开具',
  DELIVERING: '交付中',
  DELIVERED: '已交付',
  REJECTED: '已驳回',
  FAILED_RETRYABLE: '失败，可重试',
  FAILED_FINAL: '最终失败',
  RESULT_UNKNOWN: '结果待确认',
  REVERSAL_PENDING: '待红冲',
  REVERSING: '红冲中',
  REVERSED: '已红冲',
  REISSUE_PENDING: '待重开',
};
