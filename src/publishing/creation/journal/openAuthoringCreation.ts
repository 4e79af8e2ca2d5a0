import { API_URL, apiRequest } from '../../../core/api';
import { parseJsonRecord } from '../../../core/json';
import { createAndroidSecureUuid } from '../../../core/secureIds';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { isFilledText } from '../../../core/text';
import { openCourseUploadClient } from '../../../courses/media/upload/openCourseUploadClient';
import { androidAuthoringCreationRecoveryEnabled } from '../creationRelease';
import type { CreationKind } from './authoringCreationPayload';
import { createAuthoringCreationRecovery } from './createAuthoringCreationRecovery';
import type { AuthoringCreationRecord } from './creationJournal';

export interface Creator {
  accountId: string;
  token: string;
  communityId: string;
  isCurrent: () => boolean;
}

/** The upload slot for the cover of a course that doesn't exist yet. A community has one for each account. */
export const initialCoverSlot = ({ accountId, token, communityId }: Omit<Creator, 'isCurrent'>) =>
  ({ accountId, token, communityId, courseId: '', lessonId: '', kind: 'cover', initialCover: true }) as const;

export const creationOptionsOfPhone = (creator: Creator) => ({
  apiUrl: API_URL,
  enabled: androidAuthoringCreationRecoveryEnabled,
  createKey: createAndroidSecureUuid,
  // Left in its slot, this course's cover would be forced on the next course.
  async beforeForgetting({ body }: AuthoringCreationRecord): Promise<void> {
    const cover = parseJsonRecord(body)?.coverUrl;
    if (!isFilledText(cover)) return;
    await openCourseUploadClient(initialCoverSlot(creator), creator.isCurrent).releaseUsed(cover);
  },
});

export const openAuthoringCreation = (kind: CreationKind, creator: Creator) =>
  createAuthoringCreationRecovery({
    kind,
    ...creator,
    ...creationOptionsOfPhone(creator),
    storage: securePostDraftStorage,
    request: apiRequest,
  });
