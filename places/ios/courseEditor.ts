import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ courses }) => {
  const editor = (title: string) => ({ at: 'bench/courseEditor', id: courses.titled(title).id });
  const letter = editor('给朋友写一封长信');
  return {
    'course-creator': { at: 'bench/courseCreator', shows: '选择本机课程封面' },
    'course-creator-lesson': {
      at: 'bench/courseCreator',
      open: true,
      steps: ['添加章节'],
      shows: '试看：已关闭',
    },
    'course-editor': { ...editor('把一本书读出声'), shows: '已保存的课件' },
    'course-editor-lesson': { ...letter, steps: ['编辑图文课时'], shows: '试看：已关闭' },
    'course-editor-published': { ...editor('写读书笔记：从抄一句话到写一页纸'), shows: '保存新增课时草稿' },
    'course-editor-preview': { ...letter, steps: ['预览课程草稿'], shows: '返回课程编辑' },
  };
};
