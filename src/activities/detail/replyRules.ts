/*
 * Text rules for replies: a length limit, no NUL character, and optionally not blank.
 */
import { is } from '../../core/shape';
import { isFilledText } from '../../core/text';

export const plainText = (maxLength: number) => is.text(0, maxLength).where((text) => !text.includes('\0'));

export const filledText = (maxLength: number) => plainText(maxLength).where(isFilledText);
