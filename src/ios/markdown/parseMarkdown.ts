import { safeAttachmentUrl } from '../../social/attachments/attachmentUrl';

export type MarkdownSpan =
  | { kind: 'text' | 'strong'; text: string }
  | { kind: 'link'; text: string; url: string };

export interface MarkdownBlock {
  kind: 'heading' | 'quote' | 'list' | 'paragraph';
  spans: MarkdownSpan[];
}

export interface MarkdownDocument {
  /** One for each line, empty lines included. */
  blocks: MarkdownBlock[];
  truncated: boolean;
}

const MAX_CHARACTERS = 50_000;
const MAX_LINES = 200;
const MAX_SPANS = 128;
const MAX_URL_LENGTH = 2048;

const HEADING_MARK = /^#{1,6}\s+/;
const LINE_SEPARATOR = /[\r\u2028\u2029]/;
// The bounds keep a line full of brackets from being searched to its end again and again.
const BOLD_OR_LINK = /\*\*([^\r\n]*?)\*\*|\[((?:\\.|[^\]\\\r\n]){1,500})\]\(([^)\s]{1,2048})\)/g;

/** Only a complete https address without a login may become a link. */
export function isSafeMarkdownUrl(text: string): boolean {
  return text.length <= MAX_URL_LENGTH && /^https:\/\//i.test(text) && safeAttachmentUrl(text) !== null;
}

export function parseMarkdown(source: string): MarkdownDocument {
  const lines = source.slice(0, MAX_CHARACTERS).split(/\r?\n/);
  return {
    blocks: lines.slice(0, MAX_LINES).map(blockOf),
    truncated: source.length > MAX_CHARACTERS || lines.length > MAX_LINES,
  };
}

function blockOf(line: string): MarkdownBlock {
  const heading = line.replace(HEADING_MARK, '');
  if (heading !== line && !LINE_SEPARATOR.test(heading)) return { kind: 'heading', spans: spansOf(heading) };
  if (line.startsWith('> ')) return { kind: 'quote', spans: spansOf(line.slice(2)) };
  if (line.startsWith('- ')) return { kind: 'list', spans: spansOf(line.slice(2)) };
  return { kind: 'paragraph', spans: spansOf(line) };
}

function spansOf(text: string): MarkdownSpan[] {
  const spans: MarkdownSpan[] = [];
  let taken = 0;
  for (const match of text.matchAll(BOLD_OR_LINK)) {
    if (spans.length >= MAX_SPANS) break;
    if (match.index > taken) spans.push({ kind: 'text', text: text.slice(taken, match.index) });
    spans.push(spanOf(match, text[match.index - 1] === '!'));
    taken = match.index + match[0].length;
  }
  if (taken < text.length || spans.length === 0) spans.push({ kind: 'text', text: text.slice(taken) });
  return spans;
}

function spanOf([whole, bold, label = '', url = '']: RegExpMatchArray, isImage: boolean): MarkdownSpan {
  if (bold !== undefined) return { kind: 'strong', text: bold };
  if (isImage || !isSafeMarkdownUrl(url)) return { kind: 'text', text: whole };
  return { kind: 'link', text: label.replace(/\\([\\[\]])/g, '$1'), url };
}
