import type { StagePlaces } from '../../scripts/stagePlaces';

const at = 'bench/contentRecords';

export const places: StagePlaces = () => ({
  content: { at, shows: /^当前显示 / },
  'content-review': { at, steps: ['审阅图文'], shows: '内容修改尚未开放，可继续审阅与查询原操作。' },
  'content-reason': { at, open: true, steps: ['社群评论', '审阅评论', '更多管理操作', '隐藏评论'], shows: '确认隐藏评论' },
});
