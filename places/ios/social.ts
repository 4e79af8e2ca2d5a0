/*
 * Gives five stops of single posts, found by title and opened on the full page or the bench.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ posts }) => {
  // Titles are looked up while the table is built, so renaming a post in the world must be matched
  // here.
  const discussed = posts.titled('三十五岁，转行去做了木工，又回来了').id;
  const withFiles = posts.titled('整理了读书会两年来读过的二十三本书').id;
  const locked = posts.titled('一个人走山，我会提前做的七件事').id;
  return {
    post: { at: 'postDetail', id: discussed, shows: '屏蔽该作者' },
    'post-kit': { at: 'bench/post', id: discussed, open: true, shows: /^1 \/ \d+$/ },
    'post-files': { at: 'bench/post', id: withFiles, shows: '附件仍在安全检测中' },
    'post-locked': { at: 'bench/post', id: locked, shows: '付费附件需解锁后查看' },
    'post-report': { at: 'bench/post', id: discussed, steps: ['更多操作'], shows: '提交举报' },
  };
};
