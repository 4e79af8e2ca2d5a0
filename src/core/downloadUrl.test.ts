import { expect, test } from 'vitest';

import { validatedLessonDownloadUrl } from './downloadUrl';

const token = 'zts_secret';

test.each([
  'https://files.example.com/lesson.pdf?Expires=1790000000&Signature=a%2Bb%2Fc%3D',
  'HTTPS://files.example.com:443/100%25',
  'https://100.example.com/',
])('%s can be opened', (url) => {
  expect(validatedLessonDownloadUrl(url, token)).toBe(url);
});

const nine = encodeTimes('%', 9);
function encodeTimes(text: string, times: number): string {
  return times ? encodeTimes(encodeURIComponent(text), times - 1) : text;
}

test.each([
  ['no text', null],
  ['a blank at the end', 'https://a.example.com/ '],
  ['no secure scheme', 'http://a.example.com/'],
  ['no host', 'https:///a.example.com/'],
  ['a backslash', 'https://a.example.com\\b'],
  ['a DEL', 'https://a.example.com/\u007f'],
  ['a user', 'https://me@a.example.com/'],
  ['an empty user', 'https://@a.example.com/'],
  ['a fragment', 'https://a.example.com/#'],
  ['another port', 'https://a.example.com:8443/'],
  ['the token', `https://a.example.com/?t=${token}`],
  ['the token, encoded twice', 'https://a.example.com/?t=zts%255fsecret'],
  ['a malformed escape', 'https://a.example.com/%'],
  ['too many layers of escapes', `https://a.example.com/${nine}`],
  ['a host without a dot', 'https://intranet/'],
  ['a name that begins like this phone', 'https://localhost.example.com/'],
  ['this phone as a hexadecimal address', 'https://0x7f.0.0.1/'],
  ['a private address', 'https://172.20.0.1/'],
  ['a local name with a dot at its end', 'https://printer.local./'],
  ['a home network', 'https://box.home.arpa/'],
])('an address with %s is refused', (_, url) => {
  expect(() => validatedLessonDownloadUrl(url, token)).toThrow('下载地址暂时不可用，请重新打开本节');
});

test('without a session nothing is opened', () => {
  expect(() => validatedLessonDownloadUrl('https://a.example.com/', '')).toThrow();
});
