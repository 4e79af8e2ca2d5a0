import type { Places } from '../scripts/places';

export const places: Places = ({ communities }) => ({
  'course-operations': { screen: 'manageCourses', id: communities.reading.id, shows: /^课程交付 · 共 [1-9]/ },
  'course-management-lost': { screen: 'manageCourses', shows: '暂时无法打开课程管理，请返回重试。' },
});
