/*
 * Gives the stops for running the reading community: its menu, content, reports, statistics and
 * audit. Shared bases hold the screen and id, and each entry adds the account, the taps and the
 * expected text.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const { id } = communities.reading;
  // Opened by three accounts: two get the same heading, and `accounts.zhou` gets the refusal.
  const menu = { screen: 'management', id } as const;
  // The id carries the section after a bar, so a community `7` would open as `7|content`. The
  // member events stop puts a member's id there instead.
  const content = { screen: 'management', id: `${id}|content` } as const;
  const records = { screen: 'communityReports', id } as const;
  // Used both as the text to find in the list and as the button that opens the post, so the two
  // cannot drift apart.
  const draft = '冬天的共读书单（还在挑）';
  return {
    management: { ...menu, shows: '社群基础管理' },
    'management-admin': { ...menu, as: accounts.named('沈砚秋'), shows: '社群基础管理' },
    'management-refused': { ...menu, as: accounts.zhou, shows: '未获得授权，请联系管理员或社群主' },
    'management-growth': { screen: 'management', id: `${id}|growth`, shows: '贡献激励' },
    'management-posts': { ...content, shows: draft },
    'management-comments': { ...content, steps: ['全部评论'], shows: /正常展示/ },
    'management-post': { ...content, steps: [draft], shows: '编辑与发布草稿' },
    'management-post-edit': { ...content, steps: [draft, '编辑与发布草稿'], shows: '保存修改' },
    'management-reports': { ...content, steps: ['举报审核'], shows: '成立并隐藏' },
    'management-moderation': { screen: 'moderation', id, shows: '成立并隐藏' },
    'management-analytics': { screen: 'communityAnalytics', id, shows: '社群概览' },
    'management-member-events': {
      screen: 'memberEvents',
      id: `${id}|${accounts.zhou.id}`,
      shows: '成员加入社群',
    },
    'management-audit': {
      screen: 'communityAudit',
      id,
      steps: ['资料设置', '查看变更详情'],
      shows: '收起变更详情',
    },
    'management-approvals': { screen: 'joinApprovals', id, shows: '查看全部申请' },
    'management-records': { ...records, shows: '成员加入社群' },
    'management-records-audit': { ...records, steps: ['经营审计', '筛选操作：全部'], shows: '全部操作' },
    'management-records-figures': { ...records, steps: ['经营统计'], shows: /有效成员/ },
  };
};
