import { useCallback, useMemo, useState } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { useReading } from '../../core/useReading';
import { type AccessContext, androidBusinessPermission } from '../../navigation/access';
import { useLatest } from '../../navigation/useLatest';
import { type PaidAttachmentScope, usePaidAttachmentUploads } from '../attachments/usePaidAttachmentUploads';
import { createPaidPostAuthorClient } from './createPaidPostAuthorClient';
import { type PaidContentWrite, paidPostDraftOf, paidPostPreview } from './paidPostAuthorRules';

export interface PaidPostAuthorScope extends PaidAttachmentScope {
  access: AccessContext | null;
}

export type PaidPostAuthor = ReturnType<typeof useAndroidPaidPostAuthor>;

/** The paid part of the post form: what is typed, its private files, and whether it may be published. */
export function useAndroidPaidPostAuthor({ access, ...scope }: PaidPostAuthorScope) {
  const { active, accountId, communityId, token } = scope;
  const [draft, setDraft] = useState(() => paidPostDraftOf());
  const latestDraft = useLatest(draft);
  const restore = useCallback((paid?: PaidContentWrite | null) => setDraft(paidPostDraftOf(paid)), []);
  const reset = useCallback(() => restore(), [restore]);
  const uploads = usePaidAttachmentUploads(scope);

  const { isCurrent } = useLease([active, accountId, communityId, token], { followsForeground: false });
  const client = useScoped([isCurrent], () =>
    createPaidPostAuthorClient({
      ...scope,
      isCurrent,
      request: apiRequest,
      onSessionExpired: notifySessionExpiredFromExternal,
    }),
  );
  const isOn = active && draft.enabled;
  const allowed = active && androidBusinessPermission(access, accountId, communityId, ['content.manage']);
  const { value, loading, error, reload } = useReading([client, access?.contextVersion], {
    read: client.capabilities,
    failure: '付费发布信息读取失败',
    paused: !isOn || !allowed,
  });
  const publishingEnabled = value?.publishingEnabled === true;

  // It stays the same for a key pressed in the free part, so that its editor isn't drawn again.
  return useMemo(
    () => ({
      draft,
      setDraft,
      allowed,
      loading,
      error,
      publishingEnabled,
      privateAttachmentsEnabled: value?.privateAttachmentsEnabled === true,
      uploads,
      blocked: isOn && (!allowed || loading || !publishingEnabled || uploads.blocked),
      /** Something is typed. The private files don't count: they have a journal of their own. */
      dirty: active && (draft.enabled || draft.body !== '' || draft.price !== ''),
      reset,
      restore,
      reload,
      prepare: async (fresh: AccessContext | null) =>
        active ? client.prepare(fresh, latestDraft.current) : undefined,
      preview: (freeText: string): string => (isOn ? paidPostPreview(freeText, draft) : freeText),
    }),
    [
      active,
      allowed,
      client,
      draft,
      error,
      isOn,
      latestDraft,
      loading,
      publishingEnabled,
      reload,
      reset,
      restore,
      uploads,
      value,
    ],
  );
}
