import { array, assert, constantFrom, oneof, property, string, tuple, webUrl } from 'fast-check';
import { expect, test } from 'vitest';

import { applyMarkdownFormat, clampSelection, type MarkdownFormat } from './applyMarkdownFormat';
import { isSafeMarkdownUrl, parseMarkdown } from './parseMarkdown';

const spansIn = (source: string) => parseMarkdown(source).blocks.flatMap(({ spans }) => spans);

test.each([
  ['#   山 ', 'heading', ['text:山 ']],
  ['#山', 'paragraph', ['text:#山']],
  ['####### 山', 'paragraph', ['text:####### 山']],
  ['# 山\r水', 'paragraph', ['text:# 山\r水']],
  ['> 山', 'quote', ['text:山']],
  ['>山', 'paragraph', ['text:>山']],
  ['- ', 'list', ['text:']],
  ['**a**b**', 'paragraph', ['strong:a', 'text:b**']],
  ['****', 'paragraph', ['strong:']],
  ['**[a](https://a.cn)**', 'paragraph', ['strong:[a](https://a.cn)']],
  ['![a](https://a.cn)', 'paragraph', ['text:!', 'text:[a](https://a.cn)']],
  ['[a\\]\\b](HTTPS://a.cn)。', 'paragraph', ['link:a]\\b', 'text:。']],
])('%j is a %s of %j', (line, kind, spans) => {
  expect(parseMarkdown(line).blocks.map((block) => block.kind)).toEqual([kind]);
  expect(spansIn(line).map((span) => `${span.kind}:${span.text}`)).toEqual(spans);
});

test('long texts are cut, and what is left of a crowded line stays plain', () => {
  const lines = Array(200).fill('山').join('\r\n');
  const cut = [lines, `${lines}\n`, 'a'.repeat(50_000), 'a'.repeat(50_001)].map(parseMarkdown);
  expect(cut.map(({ truncated }) => truncated)).toEqual([false, true, false, true]);
  expect(cut[1]!.blocks).toHaveLength(200);
  const spans = spansIn(Array(200).fill('**a**').join(' '));
  expect(spans).toHaveLength(130);
  expect(spans.at(-1)).toEqual({ kind: 'text', text: ' **a**'.repeat(135) });
});

const noise = array(
  oneof(
    constantFrom('**', '[', ']', '](', ')', '\\', '!', '# ', '> ', '- ', '\n', '\r', '\u2028', '\ud83d'),
    string({ unit: 'binary', maxLength: 3 }),
  ),
  { maxLength: 8 },
).map((pieces) => pieces.join(''));
const address = tuple(
  constantFrom('https://', 'HTTPS://', 'https:', 'http://', 'javascript:', 'zentrova://', '//', ' https://'),
  constantFrom('', '', '', 'me@', ':secret@'),
  constantFrom('a.cn', '山.cn', ''),
  constantFrom('', '/a?b#c', '/\\b.cn', '/\0', '/\x7f', '/\u0085', '/\u3000', `/${'a'.repeat(2048)}`),
).map((pieces) => pieces.join(''));
const anyText = array(
  oneof(
    noise,
    address.map((url) => `[看](${url})`),
  ),
).map((pieces) => pieces.join(''));

test('any text is taken, and only plain https addresses become links', () => {
  let linksSeen = 0;
  const holds = property(anyText, (source) => {
    expect(parseMarkdown(source).blocks).toHaveLength(source.split('\n').length);
    for (const span of spansIn(source)) {
      if (span.kind !== 'link') continue;
      linksSeen += 1;
      expect(span.url).toMatch(/^https:\/\/[^\s\\\0-\x20\x7f\u0085]{1,2040}$/i);
      expect(new URL(span.url)).toMatchObject({ protocol: 'https:', username: '', password: '' });
    }
  });
  assert(holds, { numRuns: 1000 });
  expect(linksSeen).toBeGreaterThan(0);
});

// A search that backtracks without bound would not end within the test's time.
test.each(['[', '[\\', '[a](', `${'['.repeat(499)}](`, '\\\\[', ' '])(
  'a long run of unfinished markup stays text (%#)',
  (piece) => {
    const source = piece.repeat(50_000).slice(0, 50_000);
    expect(spansIn(source)).toEqual([{ kind: 'text', text: source }]);
  },
);

test('a link that the editor makes is read back with its label', () => {
  const label = noise.filter((text) => text !== '' && !/[\r\n]/.test(text));
  const holds = property(
    label,
    webUrl({ validSchemes: ['https'] }).filter(isSafeMarkdownUrl),
    (text, url) => {
      const { value } = applyMarkdownFormat(text, { start: 0, end: text.length }, 'link', url);
      expect(spansIn(value)).toMatchObject([{ kind: 'link', text }]);
    },
  );
  assert(holds);
});

/** The selection is written as «…». */
function edited(marked: string, format: MarkdownFormat, url?: string): string {
  const range = { start: marked.indexOf('«'), end: marked.indexOf('»') - 1 };
  const { value, selection } = applyMarkdownFormat(marked.replace(/[«»]/g, ''), range, format, url);
  const { start, end } = selection;
  return `${value.slice(0, start)}«${value.slice(start, end)}»${value.slice(end)}`;
}

test.each<[MarkdownFormat, string, string]>([
  ['bold', 'a«**x**»', 'a«x»'],
  ['bold', 'a**«x»**', 'a«x»'],
  ['bold', '«»**', '**«粗体文字»****'],
  ['link', '«»', '[«链接文字»](https://a.cn/%28b%29)'],
  ['list', '- «a\r\nb»c', '«- - a\r\n- bc»'],
  ['list', '- «a\n- b\n»c', '«a\nb»\nc'],
  ['heading', '«»\na', '«## »\na'],
  ['quote', 'a\n«»b', 'a\n«> b»'],
])('%s makes of %j %j', (format, before, after) => {
  expect(edited(before, format, 'https://a.cn/(b)')).toBe(after);
});

test('a link needs a safe address and one line', () => {
  expect(() => edited('«a»', 'link', 'https://me@a.cn')).toThrow('请输入不含账号信息的完整 HTTPS 链接');
  expect(() => edited('«a\nb»', 'link', 'https://a.cn')).toThrow('链接文字不能跨行，请重新选择');
});

test('a selection is brought into the text', () => {
  expect(clampSelection('abc', { start: 9, end: 1.8 })).toEqual({ start: 1, end: 3 });
  expect(clampSelection('abc', { start: 2, end: Number.NaN })).toEqual({ start: 2, end: 2 });
});
