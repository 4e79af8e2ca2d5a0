export const MERCHANT_STATUS = {
  draft: '草稿',
  submitted: '已提交',
  reviewing: '审核中',
  active: '已激活',
  rejected: '已驳回',
  suspended: '已暂停',
  closed: '已关闭',
};

export const RISK_STATUS = {
  clear: '无当前限制',
  supplement_required: '需补充资料',
  suspended: '已暂停',
  closed: '已关闭',
};

export const AUTHENTICATION_STATUS = {
  verified: '已认证',
  pending: '认证中',
  unverified: '未认证',
  rejected: '认证未通过',
};

export const FEE_STATUS = { recognized: '已确认', partially_reversed: '部分冲回', reversed: '已冲回' };

export const INVOICE_STATUS = {
  requested: '已申请',
  reviewing: '审核中',
  issued: '已开具',
  rejected: '已驳回',
  red_adjustment_pending: '红冲处理中',
  partially_red_adjusted: '部分红冲',
  red_adjusted: '已红冲',
  cancelled: '已取消',
};

export const RESOURCE_STATUS = {
  provisioning: '配置中',
  active: '已生效',
  provisioning_failed: '配置失败',
  expiring: '到期处理中',
  expired: '已到期',
  revoking: '撤销中',
  revoked: '已撤销',
  deprovision_failed: '回收失败',
};

export const RESOURCE_KIND = {
  storage: '存储空间',
  cdn_traffic: '内容分发流量',
  acceleration: '内容加速',
  member_capacity: '成员名额',
  admin_seat: '管理员席位',
};

export const ACCELERATION_TIER = { standard: '标准', professional: '专业', enterprise: '企业' };
