import { isVideoBatchTargetConflict, type VideoBatchRecord } from './batchRecord';

const standing = (record: VideoBatchRecord) =>
  isVideoBatchTargetConflict(record) ? 'targetChanged' : record.phase;

const IN_THE_FORM = {
  prepared: '请确认下方课时分配后登记。',
  unknown: '未取得可靠回执，只能用原请求继续核对。',
  registered: '已取得批次回执，可返回查看任务。',
  targetChanged: '课时已变化，需要再次核对并确认新尝试。',
  conflict: '原请求状态存在冲突，原单已保留；暂不可创建新尝试。',
};

const ONLY_THE_ORIGINAL = '仅用原标识、原文件顺序和原目标版本核对，不重新生成请求';

const IN_THE_RECOVERY = {
  prepared: ONLY_THE_ORIGINAL,
  unknown: ONLY_THE_ORIGINAL,
  registered: '已保存批次回执，请刷新列表核对当前处理状态',
  targetChanged: '目标已变化，原请求保留；需要重新核对并单独确认新尝试',
  conflict: '原请求状态存在冲突，原单已保留；不可新建重复批次',
};

export const phaseSentence = (record: VideoBatchRecord): string => IN_THE_FORM[standing(record)];
export const recoverySentence = (record: VideoBatchRecord): string => IN_THE_RECOVERY[standing(record)];
