import { refusal } from '../../../../core/messages/inputErrors';
import { type Checked, is } from '../../../../core/shape';

export const isLocalFile = (uri: string): boolean => /^file:\/\/\/[^\s\p{Cc}]+$/u.test(uri);

const coverFile = is.record({
  uri: is.string.where(isLocalFile),
  fileName: is.matching(/^[^/\\]{1,180}$/).where((name) => name.trim() !== '' && !/[^ -\uffff]/.test(name)),
  mimeType: is.oneOf(['image/jpeg', 'image/png', 'image/webp']),
  byteSize: is.integer(1, 10 * 1024 * 1024),
  fingerprint: is.matching(/^[0-9a-f]{32}$/i),
});

/** A cover that was picked on the phone and isn't uploaded yet. Its fingerprint is the file's MD5. */
export type CourseCoverFile = Checked<typeof coverFile>;

export const courseCoverDraft = (value: unknown): CourseCoverFile | null =>
  value === null || value === undefined
    ? null
    : coverFile.require(value, refusal('本机封面记录无法确认，请重新选择图片'));
