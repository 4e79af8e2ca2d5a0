import { isSafeMarkdownUrl } from './parseMarkdown';

export interface TextSelection {
  start: number;
  end: number;
}

export interface MarkdownEdit {
  value: string;
  selection: TextSelection;
}

export type MarkdownFormat = 'bold' | 'link' | 'heading' | 'quote' | 'list';

const BOLD = '**';

export function clampSelection(text: string, selection: TextSelection): TextSelection {
  const clamp = (offset: number, fallback: number) =>
    Number.isFinite(offset) ? Math.max(0, Math.min(text.length, Math.trunc(offset))) : fallback;
  const start = clamp(selection.start, 0);
  const end = clamp(selection.end, start);
  return { start: Math.min(start, end), end: Math.max(start, end) };
}

/** Gives the selection a format, or takes it away. A link that can't be made fails with a sentence. */
export function applyMarkdownFormat(
  text: string,
  selection: TextSelection,
  format: MarkdownFormat,
  url = '',
): MarkdownEdit {
  const range = clampSelection(text, selection);
  switch (format) {
    case 'bold':
      return toggleBold(text, range);
    case 'link':
      return insertLink(text, range, url);
    case 'heading':
      return toggleLineMarker(text, range, '## ');
    case 'quote':
      return toggleLineMarker(text, range, '> ');
    default:
      return toggleLineMarker(text, range, '- ');
  }
}

/** Puts `inner` with its marks in the place of the range, and selects it without them. */
function replace(text: string, range: TextSelection, inner: string, before = '', after = ''): MarkdownEdit {
  const start = range.start + before.length;
  return {
    value: text.slice(0, range.start) + before + inner + after + text.slice(range.end),
    selection: { start, end: start + inner.length },
  };
}

function toggleBold(text: string, range: TextSelection): MarkdownEdit {
  const { start, end } = range;
  const selected = text.slice(start, end);
  if (selected.length >= 4 && selected.startsWith(BOLD) && selected.endsWith(BOLD)) {
    return replace(text, range, selected.slice(2, -2));
  }
  if (text.endsWith(BOLD, start) && text.startsWith(BOLD, end)) {
    return replace(text, { start: start - 2, end: end + 2 }, selected);
  }
  return replace(text, range, selected || '粗体文字', BOLD, BOLD);
}

function insertLink(text: string, range: TextSelection, url: string): MarkdownEdit {
  if (!isSafeMarkdownUrl(url)) throw new Error('请输入不含账号信息的完整 HTTPS 链接');
  const selected = text.slice(range.start, range.end);
  if (/[\r\n]/.test(selected)) throw new Error('链接文字不能跨行，请重新选择');
  const label = (selected || '链接文字').replace(/[\\[\]]/g, '\\$&');
  return replace(text, range, label, '[', `](${url.replaceAll(')', '%29').replaceAll('(', '%28')})`);
}

function toggleLineMarker(text: string, { start, end }: TextSelection, marker: string): MarkdownEdit {
  const last = end > start && text[end - 1] === '\n' ? end - 1 : end;
  const lineFeed = text.indexOf('\n', last);
  const block = {
    start: text.slice(0, start).lastIndexOf('\n') + 1,
    end: lineFeed < 0 ? text.length : lineFeed,
  };
  // A carriage return stays at the end of its line, so both kinds of line break are kept.
  const lines = text.slice(block.start, block.end).split('\n');
  const isMarked = lines.every((line) => line.startsWith(marker));
  const toggled = lines.map((line) => (isMarked ? line.slice(marker.length) : marker + line));
  return replace(text, block, toggled.join('\n'));
}
