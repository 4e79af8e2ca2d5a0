import type { Name, Places } from '../scripts/places';

export const places: Places = ({ communities }) => {
  const inside = (title: string, ...steps: Name[]) => ({
    screen: 'manageActivities' as const,
    id: communities.reading.id,
    steps: [{ into: '筛选已载入活动名称', type: title }, `管理活动 ${title}`, ...steps],
  });
  return {
    'draft-editor': { ...inside('春天的诗歌朗读会', '编辑活动草稿'), shows: '更换海报' },
    'draft-questions': { ...inside('书店通宵夜', '编辑活动草稿', '添加报名字段'), shows: '删除字段1' },
    'draft-locked': { ...inside('旧书交换日', '编辑活动草稿'), shows: '当前活动状态不允许编辑。' },
    'draft-listing': { ...inside('书架整理志愿日', '活动上下架'), shows: '重新上架活动' },
  };
};
