import { type MainPublishFields, validateFields } from '../quick/mainPublishFields';
import type { MainPublishRecord } from '../quick/mainPublishRecord';

/** Quick drafts used to lie in the creation's journal. What belongs to a creation or was handed on is no draft. */
export function legacyEditableFields(record: MainPublishRecord | null): MainPublishFields | null {
  if (!record?.fields) return null;
  const { pending, fullEditor, publishedFingerprint, lastPublishedId, lastSubjectStatus } = record;
  const isUsed = pending || fullEditor || publishedFingerprint || lastPublishedId || lastSubjectStatus;
  return isUsed ? null : validateFields(record.fields);
}
