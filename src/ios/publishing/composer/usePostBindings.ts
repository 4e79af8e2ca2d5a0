import { isUnderWay, keptDocument } from '../documents/documentItem';
import { useIOSDocumentAttachments } from '../documents/useIOSDocumentAttachments';
import { useIOSPostLocalDraft } from '../drafts/useIOSPostLocalDraft';
import type { ComposerForm } from './composerForm';

interface Options {
  enabled: boolean;
  active: boolean;
  accountId: string;
  communityId: string;
  token: string;
  busy: boolean;
  form: ComposerForm;
  change: (next: Partial<ComposerForm>) => void;
}

/** The documents of the post form, and its draft on the phone, which holds them too. */
export function usePostBindings({ busy, form, change, ...scope }: Options) {
  const { enabled, accountId, communityId, token } = scope;
  const { title, body, paidPost, submitToPlaza, assets } = form;
  const documents = useIOSDocumentAttachments({
    enabled,
    scopeKey: JSON.stringify([accountId, token, communityId]),
    communityId,
    token,
    existingCount: assets.length,
    disabled: busy,
    paidEnabled: paidPost.enabled,
  });
  const draft = useIOSPostLocalDraft({
    ...scope,
    blocked: busy || documents.picking || documents.items.some(isUnderWay),
    fields: { title, body, paidPost, submitToPlaza, assets, documents: documents.items.map(keptDocument) },
    async restore({ documents: kept, ...fields }, isCurrent) {
      if (kept.length > 0) await documents.restore(kept, fields.assets.length, isCurrent);
      else documents.clear();
      if (isCurrent()) change(fields);
    },
  });
  return { documents, draft };
}
