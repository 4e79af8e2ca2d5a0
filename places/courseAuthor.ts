import type { Places } from '../scripts/places';

export const places: Places = ({ courses }) => {
  const of = (title: string) => ({ screen: 'courseManageDetail', id: courses.titled(title).id }) as const;
  const letter = of('给朋友写一封长信');
  const priced = of('把一本书读出声');
  return {
    'course-author': { ...letter, shows: '发布免费课程' },
    'course-author-published': { ...of('慢读一首诗'), shows: '保存追加内容' },
    'course-author-preview': { ...priced, steps: ['预览课程'], shows: '课程价格：¥29.00' },
    'course-author-media': {
      ...letter,
      steps: ['更换课程封面'],
      shows: '选择封面并上传',
    },
    'course-author-lost': { screen: 'courseManageDetail', shows: '暂时无法打开课程，请返回课程列表重试' },
  };
};
