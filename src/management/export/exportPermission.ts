import { isRecord } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { grantedAccess, holdsActively, type Right } from '../../core/session/requireRight';
import { textOf } from '../../core/text';
import { type DataExportKind, type DataExportTarget, incompleteExport } from './exportTarget';

const NEEDED: Record<DataExportKind, readonly string[]> = {
  members: ['data.export'],
  registrations: ['data.export', 'activity.manage'],
  learners: ['data.export', 'course.manage'],
};

/** The user whom the access context allows this export. Without an expected one, it may be any user. */
export function exportPermission(access: unknown, target: DataExportTarget, expectedUserId?: string): string {
  if (!isRecord(access)) throw incompleteExport();
  const accountId = expectedUserId || textOf(access.userId);
  const mayExport: Right = (proven) =>
    NEEDED[target.kind].every((capability) => holdsActively(capability)(proven));
  if (!grantedAccess(access, { accountId, communityId: target.communityId }, mayExport)) {
    throw new NonpaymentInputError('未获得导出权限，请联系管理员或社群主');
  }
  return accountId;
}
