/*
 * Gives the publish screen with text written, as paid content, as a preview, as a notice and as
 * refused.
 */
import type { Places } from '../scripts/places';

/**
 * Labels must match the fields exactly, the ellipsis included; the preview repeats these steps
 * before its own.
 */
const written = [
  { into: '标题', type: '十一月共读小结' },
  { into: '分享观点、方法、案例或社群动态…', type: '这个月读完了两本书，来的人比上个月多了五位。' },
];

export const places: Places = ({ accounts }) => ({
  publish: { screen: 'publish', steps: written, shows: '立即发布' },
  'publish-paid': { screen: 'publish', steps: ['设置为付费图文'], shows: /^保存或发布前会再次检查资格/ },
  'publish-preview': { screen: 'publish', steps: [...written, '预览图文'], shows: '返回编辑' },
  'publish-notice': {
    screen: 'publish',
    steps: ['通知', { into: '昵称或Zentrova通行证', type: '陈' }, '搜索成员', '陈知远 · ZTV100002'],
    shows: '已选成员（1/100）',
  },
  'publish-no-rights': { screen: 'publish', as: accounts.zhou, shows: '未授权' },
});
