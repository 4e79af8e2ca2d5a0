import type { StagePlaces } from '../../scripts/stagePlaces';

const at = 'bench/activities';
const edit = '编辑 春天的诗歌朗读会';

export const places: StagePlaces = () => ({
  'organise-create': { at, steps: ['创建完整活动'], shows: '添加票种' },
  'organise-edit': { at, steps: [edit, '添加报名字段'], shows: '删除报名字段 1' },
  'organise-edit-preview': { at, steps: [edit, '预览活动'], shows: '当前社群 · 只读预览' },
});
