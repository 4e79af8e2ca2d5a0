/*
 * Gives the activity workspace, and the publish screen after one tap on activity or course.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ communities }) => ({
  'creation-workspace': { screen: 'manageActivities', id: communities.reading.id, shows: '发布活动' },
  'creation-activity': { screen: 'publish', steps: ['活动'], shows: '活动海报（可选）' },
  'creation-course': { screen: 'publish', steps: ['课程'], shows: '选择封面并上传' },
});
