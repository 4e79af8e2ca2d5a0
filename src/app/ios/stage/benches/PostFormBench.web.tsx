/*
 * Holds one post form in local state and joins it to the editors for title, body, documents and
 * paid content. Each editor sends a partial change, which is merged into the form. usePostBindings
 * gets the form together with that same change function and returns the documents and the draft,
 * so restored input can reach the fields by the same path as typing.
 */
import { useState } from 'react';

import { IOSDraftActionBar } from '../../../../ios/forms/IOSDraftActionBar';
import { IOSMarkdownEditor } from '../../../../ios/markdown/IOSMarkdownEditor';
import { type ComposerForm, emptyForm } from '../../../../ios/publishing/composer/composerForm';
import { usePostBindings } from '../../../../ios/publishing/composer/usePostBindings';
import { IOSDocumentAttachments } from '../../../../ios/publishing/documents/IOSDocumentAttachments';
import { IOSPaidPostEditor } from '../../../../ios/publishing/paid/IOSPaidPostEditor';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import { Field, Notice, Screen } from '../../../../ui/widgets';
import type { SceneInputs } from '../../iosScreen';

/** A post's form with all that the composer keeps switched off: its draft, its documents and its paid part. */
export function PostFormBench(inputs: Pick<SceneInputs, 'token' | 'accountId' | 'communityId'>) {
  const { token, accountId, communityId } = inputs;
  const [form, setForm] = useState(() => emptyForm());
  // Merging into the latest state keeps changes that arrive together: { title } followed at once
  // by { body } leaves both set. Spreading the form of the current render instead would let the
  // second undo the first.
  const change = (next: Partial<ComposerForm>) => setForm((now) => ({ ...now, ...next }));
  // Documents and drafts are told when the scene loses focus, through active.
  const scope = { token, accountId, communityId, enabled: true, active: useIOSRouteFocus().focused };
  const { documents, draft } = usePostBindings({ ...scope, busy: false, form, change });
  // Both attachment lists work on the same documents object, and the paid one appears only while
  // the paid part is switched on. The draft bar stays disabled until the stored draft has been
  // looked up, and while a draft operation runs.
  return (
    <Screen>
      <Field
        aria-label="title"
        placeholder="title"
        value={form.title}
        onChangeText={(title) => change({ title })}
      />
      <IOSMarkdownEditor
        label="body"
        placeholder="body"
        testID="body"
        value={form.body}
        onChange={(body) => change({ body })}
      />
      <IOSDocumentAttachments documents={documents} />
      <IOSPaidPostEditor
        value={form.paidPost}
        scopeKey={draft.scope}
        onChange={(paidPost) => change({ paidPost })}
      />
      {form.paidPost.enabled && <IOSDocumentAttachments documents={documents} visibility="paid" />}
      {draft.message !== '' && <Notice>{draft.message}</Notice>}
      <IOSDraftActionBar
        scopeKey={draft.scope}
        hasInput={draft.hasInput}
        hasSavedDraft={draft.hasSavedDraft}
        disabled={!draft.loaded || draft.busy}
        onSave={draft.save}
        onRestore={draft.restore}
        onDelete={draft.remove}
      />
    </Screen>
  );
}
