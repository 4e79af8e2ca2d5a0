import { isConfirmed } from '../../../core/isConfirmed';

export const CLOSE = { text: '关闭管理' };

export const askToDropReason = () =>
  isConfirmed('关闭上下架管理？', '关闭会放弃尚未提交的原因填写，不会修改活动。', CLOSE, '继续编辑');
