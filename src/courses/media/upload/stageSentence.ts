import type { CourseFileKind } from '../courseFileRules';
import type { CourseUploadOutcome } from './createUploadRun';

type Stage = CourseUploadOutcome['stage'];

const SENTENCES: Record<Stage, string> = {
  ready: '课件已就绪，请保存课程后再核对关联；不会自动发布',
  rejected: '课件未通过检查，原任务已保留，不会重新上传。',
  pending: '原课件尚未就绪，可查询原任务或选择原文件继续上传。',
  uploading: '视频尚未传完，请选择原视频继续上传。',
  processing: '视频正在处理，请稍后查询；不需要重新上传。',
  failed: '视频处理未通过，请联系管理员检查；不会自动重复上传。',
};

const OF_COVER: Record<Stage, string> = {
  ...SENTENCES,
  ready: '封面已通过安全检查，可保存课程；不会自动发布',
  rejected: '封面未通过安全检查，原任务和草稿已保留。',
};

export const stageSentence = (stage: Stage, kind: CourseFileKind): string =>
  (kind === 'cover' ? OF_COVER : SENTENCES)[stage];
