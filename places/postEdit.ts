/*
 * Gives the stops of the post editor for published posts and a paid draft, one of them refused to
 * another account.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, posts, unpublishedPosts }) => {
  const editing = (id: string) => ({ screen: 'postEdit', id }) as const;
  // Takes the first unpublished post that is paid, so the world must hold at least one.
  const paidDraft = editing(unpublishedPosts.find(({ paid }) => paid)!.id);
  const published = editing(posts.titled('雨天适合读的五本薄书').id);
  return {
    'post-edit': { ...published, shows: '保存修改' },
    'post-edit-title-only': {
      ...editing(posts.titled('整理了读书会两年来读过的二十三本书').id),
      shows: '保存修改',
    },
    'post-edit-paid': { ...paidDraft, shows: '保存修改' },
    'post-edit-files': { ...paidDraft, steps: ['添加本机就绪私有附件'], shows: '选择私有附件并上传' },
    'post-edit-preview': { ...paidDraft, steps: ['预览图文'], shows: '仅本人预览，尚未发布' },
    'post-edit-refused': { ...published, as: accounts.zhou, shows: '重新读取内容' },
  };
};
