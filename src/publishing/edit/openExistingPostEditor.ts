import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { createExistingPostEditor, type ExistingPostEditorOptions } from './createExistingPostEditor';

/** The editor of one post, on this phone's storage and the platform's server. */
export const openExistingPostEditor = (
  options: Omit<ExistingPostEditorOptions, 'storage' | 'request' | 'onSessionExpired'>,
) =>
  createExistingPostEditor({
    ...options,
    storage: securePostDraftStorage,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  });
