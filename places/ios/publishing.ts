/*
 * Gives the stops for publishing, editing and quick forms. Texts to type are kept in two lists,
 * which are spread into the steps of more than one stop, so a change to a list reaches all of
 * them.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

/**
 * Each entry names a field by its label and gives the text for it, so a relabelled field breaks
 * both course stops.
 */
const course = [
  { into: '课堂主题', type: '读诗的第一步' },
  { into: '课堂介绍与首节图文内容', type: '先读出声，再去想它的意思。' },
  { into: '第一节标题', type: '从一首绝句开始' },
];
const activity = [
  { into: '活动主题', type: '冬夜围炉读书会' },
  { into: '活动介绍与参与价值', type: '每人带一本今年最想重读的书。' },
];

export const places: StagePlaces = ({ accounts, posts, unpublishedPosts }) => {
  // One post serves two stops: the default account gets the save button, while `accounts.zhou`
  // gets the refusal.
  const published = { at: 'postEdit', id: posts.titled('雨天适合读的五本薄书').id };
  // Has no `id` of its own; `publish-full` adds `activity`, and `publish-quick` goes without.
  const quick = { at: 'bench/quickForm' };
  return {
    publish: { at: 'publish', shows: '发布图文' },
    'publish-activity': { at: 'publish', steps: ['活动', ...activity], shows: '发布活动' },
    'publish-course': { at: 'publish', steps: ['课堂', ...course], shows: '发布课堂' },
    'publish-no-rights': { at: 'publish', as: accounts.zhou, shows: '未授权' },
    'publish-edit': { ...published, shows: '保存修改' },
    'publish-edit-paid': {
      at: 'postEdit',
      id: unpublishedPosts.find(({ paid }) => paid)!.id,
      shows: '保存并发布',
    },
    'publish-edit-refused': { ...published, as: accounts.zhou, shows: '返回我的内容' },
    'publish-notice': { at: 'bench/notice', shows: '发送通知' },
    'publish-post-form': { at: 'bench/postForm', steps: ['链接'], shows: '插入链接' },
    'publish-post-paid': { at: 'bench/postForm', steps: ['添加钻石付费正文'], shows: '添加付费附件' },
    'publish-quick': { ...quick, steps: [...course, '保存草稿'], shows: '草稿已保存在本机，尚未提交或发布' },
    'publish-full': {
      ...quick,
      id: 'activity',
      steps: [...activity, '进入完整活动设置', '保留并进入'],
      shows: '创建活动',
    },
  };
};
