/*
 * Validates the locally kept post draft and tells whether the form holds anything worth keeping.
 * An outline check covers the texts and the attachment count, then each image and document is read
 * by its own rules. One bad attachment refuses the whole draft, so none is dropped silently. The
 * file isn't opened here: only the stored facts are checked.
 */
import { ensure } from '../../../core/ensure';
import { isRecord, recordOf } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { is, type Shape } from '../../../core/shape';
import type { LocalFile } from '../../../publishing/attachments/attachmentFileRules';
import { type KeptDocument, keptDocument } from '../documents/documentItem';
import {
  documentMimeTypes,
  isFileName,
  MAX_DOCUMENT_BYTES,
  MAX_POST_ATTACHMENTS,
} from '../documents/inspectDocument';
import type { IOSPaidPost } from '../paid/paidPostForm';

export interface PostLocalDraft {
  title: string;
  body: string;
  submitToPlaza: boolean;
  paidPost: IOSPaidPost;
  assets: LocalFile[];
  documents: KeptDocument[];
}

/**
 * Entries stay unknown in the outline, so the count is settled before their contents are read.
 */
const anyList = is.list(is.unknown);
const outline = is
  .record({
    title: is.text(0, 200),
    body: is.text(0, 50_000),
    submitToPlaza: is.boolean,
    paidPost: is.record({ enabled: is.boolean, diamonds: is.text(0, 100), body: is.text(0, 50_000) }),
    assets: anyList,
    documents: anyList,
  })
  .where(({ assets, documents }) => assets.length + documents.length <= MAX_POST_ATTACHMENTS);

/**
 * The scheme and type rules come from the caller. Images pass no `maxBytes`, so this function
 * gives them a lower bound of one byte but no limit of its own above it.
 */
function readFile(entry: unknown, scheme: RegExp, mimeType: Shape<string>, maxBytes?: number): LocalFile {
  ensure(isRecord(entry), '附件草稿无法读取');
  return is
    .record({
      uri: is.text(0, 4000).where((uri) => scheme.test(uri)),
      fileName: is.string.where(isFileName),
      mimeType,
      byteSize: is.integer(1, maxBytes),
    })
    .require(entry, refusal('附件草稿无法读取，请保留原记录'));
}

const readImage = (entry: unknown) =>
  readFile(entry, /^(file|ph|assets-library):\/\//, is.matching(/^image\/[A-Za-z\d.+-]+$/));

function readDocument(entry: unknown): KeptDocument {
  const file = readFile(
    entry,
    /^file:\/\//,
    is.oneOf<string>(Object.values(documentMimeTypes)),
    MAX_DOCUMENT_BYTES,
  );
  // An entry without a visibility is read as preview. Any other value but 'paid' is refused rather
  // than defaulted, as it decides who may see the document.
  const { visibility = 'preview', attachmentId: id } = recordOf(entry);
  ensure(visibility === 'preview' || visibility === 'paid', '文档可见范围无法确认，请保留原草稿');
  // The id may be missing, but a malformed one refuses the draft instead of being dropped.
  const attachmentId = is.optional(is.matching(/^[\w-]{1,200}$/)).require(id, refusal('文档草稿无法读取'));
  return keptDocument({ ...file, visibility, attachmentId });
}

export function validatePostLocalDraft(value: unknown): PostLocalDraft {
  const draft = outline.require(value, refusal('图文草稿无法读取，请保留原记录'));
  return { ...draft, assets: draft.assets.map(readImage), documents: draft.documents.map(readDocument) };
}

/**
 * Strings and lists are both judged by `length`, so a title of one space already counts as input.
 */
export const hasPostDraftInput = ({
  title,
  body,
  paidPost,
  assets,
  documents,
  submitToPlaza,
}: PostLocalDraft) =>
  submitToPlaza ||
  paidPost.enabled ||
  [title, body, paidPost.body, paidPost.diamonds, assets, documents].some(({ length }) => length > 0);
