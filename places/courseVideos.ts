import type { Places } from '../scripts/places';

export const places: Places = ({ courses }) => {
  const of = (title: string) => ({ screen: 'courseManageDetail', id: courses.titled(title).id }) as const;
  const filmed = of('自己动手修旧书');
  const library = ['选择素材库视频：认一认工具', '从素材库选择视频'];
  return {
    'course-videos-tasks': { ...filmed, steps: ['视频任务中心', '展开批次 1'], shows: '熬一碗浆糊' },
    'course-videos-no-tasks': { ...of('把一本书读出声'), steps: ['视频任务中心'], shows: '暂未找到最近任务' },
    'course-videos-library': { ...filmed, steps: library, shows: '核对并选择：熬一碗浆糊' },
    'course-videos-binding': {
      ...filmed,
      steps: [...library, '核对并选择：熬一碗浆糊', '核对课时当前绑定'],
      shows: '确认绑定到当前课时',
    },
    'course-videos-batch': { ...filmed, steps: ['批量选择视频并分配课时'], shows: '添加视频文件' },
  };
};
