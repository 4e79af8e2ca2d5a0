import { storedBatch } from '../journeys/storedBatch';
import { batchView } from '../sandbox/world/videoLibrary';
import type { Places } from '../scripts/places';

export const places: Places = ({ courses, videoLibrary }) => {
  const of = (title: string) => ({ screen: 'courseManageDetail', id: courses.titled(title).id }) as const;
  const filmed = of('自己动手修旧书');
  const library = ['选择素材库视频：认一认工具', '从素材库选择视频'];
  const batch = '批量选择视频并分配课时';
  const picks = [
    { name: '工具.mp4', content: '第一段' },
    { name: '补纸.mp4', content: '第二段录像' },
  ];
  const choosing = [batch, '添加视频文件', '文件1：请选择目标课时', '分配到：认一认工具'];
  return {
    'course-videos-tasks': { ...filmed, steps: ['视频任务中心', '展开批次 1'], shows: '熬一碗浆糊' },
    'course-videos-no-tasks': { ...of('把一本书读出声'), steps: ['视频任务中心'], shows: '暂未找到最近任务' },
    'course-videos-library': { ...filmed, steps: library, shows: '核对并选择：熬一碗浆糊' },
    'course-videos-binding': {
      ...filmed,
      steps: [...library, '核对并选择：熬一碗浆糊', '核对课时当前绑定'],
      shows: '确认绑定到当前课时',
    },
    'course-videos-batch': { ...filmed, steps: [batch], shows: '添加视频文件' },
    'course-videos-selection': { ...filmed, picks, steps: choosing, shows: '文件1：认一认工具' },
    'course-videos-chooser': {
      ...filmed,
      picks,
      steps: [...choosing, '文件2：请选择目标课时'],
      shows: '选择目标课时',
    },
    'course-videos-registered': {
      ...filmed,
      stored: storedBatch(courses.titled('自己动手修旧书'), batchView(videoLibrary.batches[1]!)),
      steps: [batch],
      shows: '选择原视频上传',
    },
  };
};
