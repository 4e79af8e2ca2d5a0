/*
 * Gives the stops for the plaza, one post with its menus, an author and the search.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, posts }) => {
  const { id, title } = posts.titled('旧书店要关了');
  const post = { screen: 'postDetail', id } as const;
  // The pattern asks for at least one character after 搜索, so it matches the field's longer label
  // and not the button, which is 搜索 alone.
  const search = [{ into: /^搜索.+/, type: '旧书店' }, '搜索'];
  return {
    plaza: { screen: 'plaza', shows: /^点赞/ },
    post: { ...post, shows: title },
    'post-more': { ...post, steps: ['更多操作'], shows: '屏蔽该作者' },
    'post-report': { ...post, steps: ['更多操作', '举报内容'], shows: '提交举报' },
    'post-share': { ...post, steps: [/^分享/], shows: '朋友圈' },
    author: { screen: 'author', id: accounts.chen.id, shows: accounts.chen.nickname },
    search: { screen: 'search', shows: '全局搜索' },
    'search-results': { screen: 'search', steps: search, shows: title },
  };
};
