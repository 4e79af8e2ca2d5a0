import { NonpaymentInputError } from '../../core/messages/inputErrors';

export type DataExportKind = 'members' | 'registrations' | 'learners';

/** Whose list is exported. Registrations need their activity, learners their course. */
export interface DataExportTarget {
  kind: DataExportKind;
  communityId: string;
  activityId?: string;
  courseId?: string;
}

export const incompleteExport = () => new NonpaymentInputError('导出资料不完整，请稍后重试');
