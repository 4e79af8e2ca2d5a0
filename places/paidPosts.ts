/*
 * Gives two paid posts: one still locked, seen with enough balance, with too little and through
 * the payment details, and one whose files can be downloaded without any step.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, posts }) => {
  const locked = { screen: 'postDetail', id: posts.titled('一个人走山，我会提前做的七件事').id } as const;
  const own = { screen: 'postDetail', id: posts.titled('整理了读书会两年来读过的二十三本书').id } as const;
  return {
    'paid-post': { ...locked, shows: /^可用余额/ },
    'paid-post-poor': { ...locked, as: accounts.zhou, shows: '前往钻石账户' },
    'paid-post-wechat': { ...locked, steps: ['支付与权益详情'], shows: '查看我的订单' },
    'paid-post-files': { ...own, shows: '下载 推荐顺序.txt' },
    'paid-post-conditions': { ...own, steps: ['支付与权益详情'], shows: '重新检查微信付款条件' },
  };
};
