import type { Place, Places } from '../scripts/places';

export const places: Places = ({ accounts, courses, coursePurchases }) => {
  const boughtBy = (as: typeof accounts.lin) =>
    ({ screen: 'courseDetail', id: coursePurchases.of(as.id)[0]!.courseId, as }) satisfies Partial<Place>;
  const toForm = [/^查看购买/, '申请这笔购买退钻'];
  return {
    'course-refund-history': {
      ...boughtBy(accounts.lin),
      steps: [/^查看购买/],
      shows: /^查看申请 · 未获批准/,
    },
    'course-refund-form': { ...boughtBy(accounts.lin), steps: toForm, shows: '申请课程退钻' },
    'course-refund-request': {
      ...boughtBy(accounts.chen),
      steps: ['查看本人课程购买记录', /^查看购买/, /^查看申请/],
      shows: '查询历史申请详情',
    },
    'course-review-draft': {
      screen: 'courseDetail',
      id: courses.titled('慢读一首诗').id,
      steps: [{ into: '我的课程评价', type: '每天读一首，慢下来以后才读出味道。' }],
      shows: '保存本机评价草稿',
    },
  };
};
