import { uuid } from '../../core/ids';
import { userFacingError } from '../../core/messages/userFacing';
import { createAndroidSecureUuid } from '../../core/secureIds';
import type { CommunityCreationReceipt } from './creationRecord';

/** Where the two screens that create a community differ. */
export interface CreationRules {
  newOperationId: () => string;
  /** Reading an unchanged record again leaves the fields as they are. */
  keepsTyping: boolean;
  /** An outcome is written down even when the screen has gone meanwhile. */
  settlesWhenGone: boolean;
  pending: string;
  created: (receipt: CommunityCreationReceipt) => string;
  createdEarlier: (receipt: CommunityCreationReceipt) => string;
  /** The sentence for a journal that couldn't save the draft or begin the request. */
  unrecorded: (error: unknown) => string;
  refused: (error: unknown) => string;
}

const failedWrite = (label: string) => (error: unknown) =>
  userFacingError(error, label, { operation: 'write' });

const unlessInReview =
  (sentence: string) =>
  ({ status }: CommunityCreationReceipt) =>
    status === 'pending_review' ? '社群已创建，正在等待平台审核' : sentence;

const unfinished = failedWrite('创建未完成，请保留本机记录后重试');

export const androidCreationRules: CreationRules = {
  newOperationId: createAndroidSecureUuid,
  keepsTyping: true,
  settlesWhenGone: false,
  pending: '创建结果暂未确认，请稍后查看，不要重复提交。',
  created: unlessInReview('社群已创建，点击下方按钮进入。'),
  createdEarlier: () => '社群已创建，可以尝试进入。',
  unrecorded: unfinished,
  refused: unfinished,
};

const seeDetails = unlessInReview('社群已创建，请查看社群详情');

export const plainCreationRules: CreationRules = {
  newOperationId: uuid,
  keepsTyping: false,
  settlesWhenGone: true,
  pending: '创建结果尚未核验，请保留原提交，不要再次创建',
  created: seeDetails,
  createdEarlier: seeDetails,
  unrecorded: () => '暂时无法保存提交记录，请稍后重试',
  refused: failedWrite('创建未完成，请核对信息后重试'),
};
