import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';

import { decompress } from 'wawoff2';

const FOLDER = path.join(import.meta.dirname, '../.sandbox/fonts');
const SETTINGS = path.join(FOLDER, 'chinese.conf');

/** Browsers may start side by side, and none may find half a file. */
function writeWhole(file: string, content: Uint8Array | string): void {
  const draft = path.join(FOLDER, `.${process.pid}`);
  writeFileSync(draft, content);
  renameSync(draft, file);
}

/** The font comes packed for the web, in numbered slices, and a system takes it only unpacked. */
async function unpackFont(): Promise<void> {
  const styles = createRequire(import.meta.url).resolve('@fontsource-variable/noto-sans-sc/index.css');
  const packed = path.join(path.dirname(styles), 'files');
  mkdirSync(FOLDER, { recursive: true });
  for (const slice of readdirSync(packed).filter((name) => /-\d+-/.test(name))) {
    const font = await decompress(readFileSync(path.join(packed, slice)));
    writeWhole(path.join(FOLDER, slice.replace('.woff2', '.ttf')), font);
  }
  writeWhole(
    SETTINGS,
    '<fontconfig><include ignore_missing="yes">fonts.conf</include><dir prefix="relative">.</dir></fontconfig>',
  );
}

/**
 * The environment for a browser that has a Chinese system font, as every phone has. The poster and PDFs can't use
 * a web font, and only Linux may lack one of its own.
 */
export async function withChineseFont(): Promise<NodeJS.ProcessEnv> {
  if (process.platform !== 'linux' || process.env.FONTCONFIG_FILE) return process.env;
  if (!existsSync(SETTINGS)) await unpackFont();
  return { ...process.env, FONTCONFIG_FILE: SETTINGS };
}
