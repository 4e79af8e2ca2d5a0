/*
 * Gives one promotion page in three states, which depend on the account and on `open`.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts }) => ({
  referral: { at: 'myPromotion', shows: '公开邀请暂未开放，邀请码和链接暂不能复制或分享。' },
  'referral-none': { at: 'myPromotion', as: accounts.zhou, shows: '开通个人邀请' },
  'referral-open': {
    at: 'myPromotion',
    as: accounts.chen,
    open: true,
    shows: '当前安装包暂不支持邀请海报。',
  },
});
