import type { BatchAsset } from './readVideoBatch';
import { TARGET_CHANGED } from './videoBatchRequest';
import type { StoredVideoBatch } from './videoBatchStorage';

const STATUS_LABELS: Record<BatchAsset['status'], string> = {
  intent_prepared: '等待上传',
  creating: '准备上传',
  creation_unknown: '上传准备待确认',
  uploading: '上传中',
  processing: '处理中',
  ready: '已就绪',
  failed: '处理失败',
};

export const assetLine = ({ fileName, status }: BatchAsset) => `${fileName} · ${STATUS_LABELS[status]}`;

export const OLDER_RECORD =
  '这批视频是旧版本保存的，暂时不能继续创建上传任务。记录仍保留，请联系管理员协助查看，不要重复新建。';

/** Whatever went wrong, what the member may do next follows from the record. */
export function failureSentence(stored: StoredVideoBatch | null): string {
  if (!stored) return '暂未创建上传任务，请检查课程管理权限、已保存课时、视频文件和手机存储后重试。';
  return stored.value.receipt || stored.value.expectedBindings
    ? '这批视频的状态还未确认，记录仍保留。请按页面提示刷新状态或继续处理这批视频，不要另建重复任务。'
    : OLDER_RECORD;
}

/** What the server has just said about the batch. */
export function answerSentence({ value: { receipt, rejection } }: StoredVideoBatch): string {
  if (receipt) {
    return '上传任务状态已更新，请查看各视频的上传与处理进度；这不代表课时中的视频已可播放，课程也不会自动发布。';
  }
  return rejection === TARGET_CHANGED
    ? '所选课时已有变化，这批视频尚未创建上传任务。记录已保留，请重新检查视频和课时后确认。'
    : '这批视频与已保存的上传任务不一致。记录已保留，请联系管理员协助查看，不要修改后重复提交。';
}
