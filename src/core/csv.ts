/** Spreadsheets read a file as UTF-8 only if it begins with this. */
export const BYTE_ORDER_MARK = '\uFEFF';

// oxlint-disable-next-line no-control-regex
const FORMULA = /^[\s\0-\x1f\x7f]*[=+\-@]/;

/** A cell in quotes. What a spreadsheet would run as a formula gets an apostrophe in front. */
export const csvCell = (text: string): string =>
  `"${FORMULA.test(text) ? "'" : ''}${text.replaceAll('"', '""')}"`;

export const csvLine = (cells: readonly string[]): string => cells.map(csvCell).join(',');
