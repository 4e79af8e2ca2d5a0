import type { Places } from '../scripts/places';

export const places: Places = ({ communities, courses }) => {
  const course = courses.of(communities.reading.id)[0]!;
  const lesson = course.chapters[0]!.lessons[0]!;
  return {
    courses: { screen: 'courses', shows: /^查看课程目录/ },
    'courses-filter': { screen: 'courses', steps: [/^筛选社群/], shows: `筛选 ${communities.hiking.name}` },
    'activities-catalogue': { screen: 'activities', shows: /^查看活动/ },
    course: { screen: 'courseDetail', id: course.id, shows: course.title },
    lesson: { screen: 'courseLesson', id: `${course.id}|${lesson.id}`, shows: lesson.title },
  };
};
