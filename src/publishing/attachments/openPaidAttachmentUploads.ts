import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { uuid } from '../../core/ids';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { transferCourseFile } from '../../courses/media/transferCourseFile';
import { createPaidAttachmentUploads, type PaidAttachmentPorts } from './createPaidAttachmentUploads';

/** The private uploads of one account in one community, on this phone's storage and the platform's server. */
export const openPaidAttachmentUploads = (
  owner: Pick<PaidAttachmentPorts, 'accountId' | 'communityId' | 'token' | 'isCurrent' | 'now'>,
) =>
  createPaidAttachmentUploads({
    ...owner,
    storage: securePostDraftStorage,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
    uuid,
    transfer: transferCourseFile,
  });
