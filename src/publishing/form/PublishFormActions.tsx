import {
  AndroidAuthoringPreview,
  type AndroidAuthoringPreviewProps,
} from '../actions/AndroidAuthoringPreview';
import { AndroidPublishActions, type AndroidPublishActionsProps } from '../actions/AndroidPublishActions';
import type { PublishForm } from './usePublishForm';

interface PublishFormActionsProps extends Pick<
  AndroidPublishActionsProps,
  'busy' | 'saveDisabled' | 'submitDisabled' | 'submitLabel' | 'onSubmit'
> {
  form: PublishForm;
  preview: Pick<AndroidAuthoringPreviewProps, 'body' | 'images' | 'details'>;
}

/** The action bar, with all that the modes of the publish tab give it alike. */
export function PublishFormActions({ form, preview, busy = false, ...own }: PublishFormActionsProps) {
  const { kind, scopeKey, fields } = form;
  return (
    <AndroidPublishActions
      {...own}
      scopeKey={scopeKey}
      fingerprint={form.fingerprint}
      local={form.local}
      hasInput={form.hasInput}
      busy={busy || form.busy}
      onSave={form.saveDraft}
      preview={
        <AndroidAuthoringPreview
          {...preview}
          kind={kind}
          title={fields.title}
          scopeKey={scopeKey}
          disabled={form.busy}
        />
      }
    />
  );
}
