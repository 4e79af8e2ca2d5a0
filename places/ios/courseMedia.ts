import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ courses }) => {
  const editor = { at: 'bench/courseEditor', id: courses.titled('把一本书读出声').id };
  const panel = '素材库与批量视频准备';
  return {
    'course-media-uploader': { ...editor, steps: ['编辑媒体课时'], shows: '选择视频并上传' },
    'course-media-library': { ...editor, steps: [panel, '查看社群素材库'], shows: /秒 · 已就绪$/ },
    'course-media-files': {
      ...editor,
      picks: ['第2课.mp4', '第1课.mp4'].map((name) => ({ name, content: name })),
      steps: [panel, '选择多个本机视频'],
      shows: '移除准备项 2',
    },
    'course-media-audio': { ...editor, steps: ['预览播放 · 一段示范'], shows: '1.25倍速' },
    'course-media-video': { ...editor, steps: ['预览播放 · 在哪里换气'], shows: '从头预览' },
    'course-media-file': { ...editor, steps: ['预览文件 · 练习用的十个段落'], shows: /^此文件格式暂不支持/ },
  };
};
