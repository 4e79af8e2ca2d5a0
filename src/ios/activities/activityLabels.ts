/**
 * Gives the Chinese wording for activity statuses, registration statuses and form field types,
 * keyed by code; a code without an entry reads as undefined at run time.
 */
export const activityStatusLabel = {
  draft: '草稿',
  pending_review: '待审核',
  rejected: '审核未通过',
  published: '已发布',
  registration_closed: '报名截止',
  ongoing: '进行中',
  completed: '已完成',
  postponed: '已延期',
  cancelled: '已取消',
};

export const registrationStatusLabel = {
  all: '全部',
  pending_payment: '待支付',
  confirmed: '已报名',
  waitlisted: '候补中',
  cancelled: '已取消',
  checked_in: '已签到',
  attended: '已参加',
  refunding: '退款中',
  refunded: '已退款',
};

export const fieldTypeLabel = {
  text: '单行文本',
  textarea: '多行文本',
  select: '下拉选择',
  radio: '单选',
  checkbox: '多选',
};
