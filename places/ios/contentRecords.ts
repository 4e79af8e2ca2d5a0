import type { StagePlaces } from '../../scripts/stagePlaces';

const at = 'bench/contentRecords';

// The steps stay at the top of the list: at its end the next page loads, and no card takes a press meanwhile.
export const places: StagePlaces = ({ posts, communities }) => {
  const ofClub = posts.newestOf(communities.reading.id);
  const comments = ofClub.flatMap(({ id }) => posts.commentsOf(id));
  const newest = comments.reduce((a, b) => (b.createdAt > a.createdAt ? b : a));
  return {
    content: { at, shows: /^当前显示 / },
    'content-review': {
      at,
      steps: [`查看${ofClub[0]!.title}`],
      shows: '内容修改尚未开放，可继续审阅与查询原操作。',
    },
    'content-reason': {
      at,
      open: true,
      steps: ['社群评论', newest.body, '更多管理操作', '隐藏评论'],
      shows: '确认隐藏评论',
    },
  };
};
