import { readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import path from 'node:path';
import { Script } from 'node:vm';

import { inject } from 'vitest';

const file = inject('androidBundle');
const text = readFileSync(file, 'utf8');

/** Compiled once, and run in each phone's own engine. */
export const bundle = new Script(text, { filename: file });

/** A file that was exported beside the bundle. */
export const bundledAsset = (hash: string) => readFileSync(path.join(file, '../../../../../assets', hash));

/** The file behind each of Metro's module numbers, from the project's root: 'src/app/Root.tsx'. */
export function moduleFiles(): Map<number, string> {
  const map = new SourceMap(JSON.parse(readFileSync(`${file}.map`, 'utf8')));
  const files = new Map<number, string>();
  let source: string | undefined;
  text.split('\n').forEach((line, index) => {
    const entry = map.findEntry(index, line.length);
    if ('generatedLine' in entry && entry.generatedLine === index) source ??= entry.originalSource;
    // A module's last line has its number.
    const id = /^\},(\d+),[[{]/.exec(line)?.[1];
    if (id && source) files.set(Number(id), source.replace(/^\//, ''));
    if (id || line.startsWith('__d(')) source = undefined;
  });
  return files;
}
