/*
 * Gives the lesson previews of one course and the learner lists of several, each course found by
 * title.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ courses }) => {
  const of = (title: string) => ({ screen: 'courseManageDetail', id: courses.titled(title).id }) as const;
  // The lesson's title becomes part of the button's label: `一段示范` gives the step `预览已保存的一段示范`. The
  // lesson must belong to the course named here.
  const lesson = (title: string) => ({
    ...of('把一本书读出声'),
    steps: ['预览课程', `预览已保存的${title}`],
  });
  return {
    'lesson-preview-article': { ...lesson('选一段合适的'), shows: /先默读两遍，把会绊住舌头的词圈出来/ },
    'lesson-preview-video': { ...lesson('在哪里换气'), shows: '播放预览' },
    'lesson-preview-audio': { ...lesson('一段示范'), shows: '播放预览' },
    'lesson-preview-picture': { ...lesson('练习用的十个段落'), shows: '已保存的图片课件' },
    'course-learners': { ...of('慢读一首诗'), steps: ['查看学员名单'], shows: /^第 1 \/ 3 页/ },
    'course-learners-none': { ...of('给朋友写一封长信'), steps: ['查看学员名单'], shows: '当前没有课程学员' },
    'course-learners-operations': {
      ...of('写读书笔记：从抄一句话到写一页纸'),
      steps: ['读取学员与学习统计'],
      shows: '限制 陈知远 学习',
    },
    'course-learners-many': { ...of('慢读一首诗'), steps: ['读取学员与学习统计'], shows: '限制 周一宁 学习' },
  };
};
