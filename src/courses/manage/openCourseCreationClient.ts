import { apiRequest } from '../../core/api';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import {
  type Creator,
  creationOptionsOfPhone,
} from '../../publishing/creation/journal/openAuthoringCreation';
import { createCourseCreationClient } from './createCourseCreationClient';

export function openCourseCreationClient(creator: Creator) {
  const { accountId, token, communityId, isCurrent } = creator;
  const session = { accountId, token, isCurrent, request: apiRequest };
  return createCourseCreationClient(
    session,
    communityId,
    securePostDraftStorage,
    creationOptionsOfPhone(creator),
  );
}
