import type { Name, Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const workspace = { screen: 'manageActivities' as const, id: communities.reading.id };
  const inside = (title: string, ...steps: Name[]) => ({
    ...workspace,
    steps: [{ into: '筛选已载入活动名称', type: title }, `管理活动 ${title}`, ...steps],
  });
  return {
    'workspace-list': { ...workspace, shows: /^共 [1-9]\d* 场，已加载 [1-9]/ },
    'workspace-refused': { ...workspace, as: accounts.zhou, shows: '重新加载活动' },
    'workspace-activity': { ...inside('冬日旧书市集'), shows: '确认履约完成' },
    'workspace-registrations': { ...inside('冬日旧书市集', '报名名单'), shows: '导出报名资料' },
    'workspace-postpone': { ...inside('旧书交换日', '延期或取消活动'), shows: '核对操作影响' },
    'workspace-recap': { ...inside('读书会两周年', '编辑活动回顾'), shows: '回顾媒体（3/30）' },
  };
};
