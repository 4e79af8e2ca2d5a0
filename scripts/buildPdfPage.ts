// The page in which the app draws PDFs. It's megabytes of a library, so Metro's configuration makes it
// and the repository doesn't hold it.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { buildSync } from 'esbuild';

import { CARRIED_SCRIPT } from './carriedScripts';

const ROOT = path.join(__dirname, '..');
const LIBRARY = path.join(ROOT, 'node_modules/pdfjs-dist');
const FOLDER = path.join(ROOT, 'src/platform/pdf');
const PAGE_FILE = path.join(FOLDER, 'pdfPage.generated.html');
const SOURCES = [
  ...['viewer.web.ts', 'viewerOrders.ts', 'drawPage.web.ts'].map((name) => path.join(FOLDER, name)),
  path.join(LIBRARY, 'package.json'),
  __filename,
];

/** What simplified Chinese documents and scanned stamps need, beside the phone's own fonts. */
const CARRIED = {
  cmaps: /GB/,
  standard_fonts: /^Foxit(?:Symbol|Dingbats)/,
  wasm: /^(?:jbig2|openjpeg)\.wasm$/,
};

function carriedFiles(): Record<string, string> {
  const files = Object.entries(CARRIED).flatMap(([folder, wanted]) =>
    readdirSync(path.join(LIBRARY, folder))
      .filter((name) => wanted.test(name))
      .map((name) => [name, readFileSync(path.join(LIBRARY, folder, name), 'base64')]),
  );
  return Object.fromEntries(files);
}

const scriptOf = (file: string, define: Record<string, string> = {}) =>
  buildSync({ ...CARRIED_SCRIPT, entryPoints: [file], define }).outputFiles[0]!.text;

function buildPdfPage(): string {
  const script = scriptOf(path.join(FOLDER, 'viewer.web.ts'), {
    WORKER_SCRIPT: JSON.stringify(scriptOf(path.join(LIBRARY, 'legacy/build/pdf.worker.mjs'))),
    CARRIED_FILES: JSON.stringify(carriedFiles()),
  }).replaceAll('<!--', '\\x3C!--');
  const digest = createHash('sha256').update(script).digest('base64');
  const policy = `default-src 'none'; script-src 'sha256-${digest}' 'wasm-unsafe-eval'; worker-src blob:`;
  return `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}"><script>${script}</script>`;
}

export function writePdfPage(): void {
  const changedAt = (file: string) => statSync(file).mtimeMs;
  if (existsSync(PAGE_FILE) && SOURCES.every((file) => changedAt(file) < changedAt(PAGE_FILE))) return;
  // Two exports may run side by side, and neither must read half a page.
  const unfinished = `${PAGE_FILE}.${process.pid}`;
  writeFileSync(unfinished, buildPdfPage());
  renameSync(unfinished, PAGE_FILE);
}
