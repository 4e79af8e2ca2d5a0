import type { Places } from '../scripts/places';

export const places: Places = ({ accounts }) => ({
  account: { screen: 'account', shows: '社群管理' },
  'account-member': { screen: 'account', as: accounts.zhou, shows: '周一宁' },
  'account-settings': { screen: 'settings', shows: '退出当前账号' },
  'account-appearance': { screen: 'settings', steps: ['外观'], shows: '磨砂强度 50%' },
  'account-privacy': { screen: 'privacy', shows: '提交隐私问题' },
  'account-blocked': { screen: 'settings', id: 'blocked-users', as: accounts.chen, shows: '户外尾货清仓' },
  'account-blocked-none': { screen: 'settings', id: 'blocked-users', shows: '暂无已屏蔽用户' },
  'account-notifications': { screen: 'notifications', shows: '你的内容有新评论' },
  'account-notifications-none': { screen: 'notifications', as: accounts.zhou, shows: /^互动、审核/ },
  'account-notification-settings': { screen: 'notificationSettings', as: accounts.chen, shows: '消息分类' },
  'account-content': { screen: 'myContent', shows: '冬天的共读书单（还在挑）' },
  'account-activities': { screen: 'myActivities', shows: /^查看活动：(?!报名记录)/ },
  'account-activities-none': { screen: 'myActivities', as: accounts.zhou, shows: /^还没有活动/ },
  'account-courses': { screen: 'myCourses', shows: '继续学习：慢读一首诗' },
});
