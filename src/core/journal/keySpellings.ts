// The ways in which a text becomes a part of a storage key. Records on phones lie under each of them, so a
// record keeps its spelling for good. The examples spell "a-😀".

const hex = (code: number, digits: number) => code.toString(16).padStart(digits, '0');
const codePoints = (text: string) => Array.from(text, (character) => character.codePointAt(0) ?? 0);

/** Each UTF-16 unit with at least so many digits: "612dd83dde00" with 1 or 2, "0061002dd83dde00" with 4. */
export const hexUnits = (text: string, digits: 1 | 2 | 4): string =>
  text.replace(/[^]/g, (unit) => hex(unit.charCodeAt(0), digits));

/** Four digits for each character, of a pair only its first half: "0061002dd83d". */
export const hexFirstUnits = (text: string): string =>
  Array.from(text, (character) => hex(character.charCodeAt(0), 4)).join('');

/** Six digits for each code point: "00006100002d01f600". */
export const hexCodePoints = (text: string): string =>
  codePoints(text)
    .map((code) => hex(code, 6))
    .join('');

/** The code points with dots between them: "61.2d.1f600". */
export const dottedCodePoints = (text: string): string =>
  codePoints(text)
    .map((code) => hex(code, 1))
    .join('.');

/** "_" for each unit that a key can't hold: "a-__". Different texts can come out the same. */
export const underscored = (text: string): string => text.replace(/[^A-Za-z0-9_-]/g, '_');

/** Percent-encoded first, then underscored: "a-_F0_9F_98_80". */
export const keySlug = (text: string): string => underscored(encodeURIComponent(text));
