import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => ({
  'course-operations': { screen: 'manageCourses', id: communities.reading.id, shows: /^课程交付 · 共 [1-9]/ },
  'course-management-list': {
    screen: 'management',
    id: communities.reading.id,
    steps: ['课程经营'],
    shows: /^社群课程 · 共 [1-9]/,
  },
  // Whoever may not manage courses gets the other screen on this route, with a refusal in place of its list.
  'course-management-form': {
    screen: 'manageCourses',
    id: communities.reading.id,
    as: accounts.chen,
    steps: ['未获得授权，请联系管理员或社群主', '创建课程草稿'],
    shows: '创建免费课程草稿',
  },
  'course-management-lost': { screen: 'manageCourses', shows: '暂时无法打开课程管理，请返回重试。' },
});
