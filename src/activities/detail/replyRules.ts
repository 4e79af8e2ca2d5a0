import { is } from '../../core/shape';
import { isFilledText } from '../../core/text';

export const plainText = (maxLength: number) => is.text(0, maxLength).where((text) => !text.includes('\0'));

export const filledText = (maxLength: number) => plainText(maxLength).where(isFilledText);

export const allDiffer = <Item>(items: readonly Item[], keyOf: (item: Item) => unknown): boolean =>
  new Set(items.map(keyOf)).size === items.length;
