/*
 * Shows a draft read-only, with its details as prepared lines of text. `of` names the draft's
 * source, which selects the destination line and decides whether completeness is checked.
 */
import { IOSPublishPreview } from '../../../publishing/IOSPublishPreview';
import { incompleteDraft } from '../activityPayload';
import { activityPreviewDetails } from '../previewTexts';
import type { EditorState } from '../session/editorState';

const DESTINATIONS = {
  form: '当前社群 · 只读预览',
  server: '服务器最新活动资料 · 只读对照，不替换本页草稿',
  device: '本机编辑草稿 · 只读预览，不替换当前资料',
};

export function EditorPreview({
  of,
  draft,
  onClose,
}: NonNullable<EditorState['preview']> & { onClose: () => void }) {
  // A server copy is never marked incomplete. An empty `posterUrl` gives an empty image list, not
  // an image without an address.
  return (
    <IOSPublishPreview
      visible
      onClose={onClose}
      title={draft.title}
      body={draft.description}
      destination={DESTINATIONS[of]}
      images={draft.posterUrl ? [{ uri: draft.posterUrl }] : []}
      details={activityPreviewDetails(draft)}
      incomplete={of !== 'server' && incompleteDraft(draft)}
    />
  );
}
