// `npm run bench`: runs every file in bench/ and prints the table that its `bench` answers.
// `npm run bench -- lists plaza` runs only some, and `taps:members,courses` only these places of one.
import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { Bench } from './measure';

async function main(): Promise<void> {
  const folder = path.join(import.meta.dirname, 'bench');
  const asked = process.argv.slice(2);
  const all = readdirSync(folder)
    .filter((file) => file.endsWith('.ts'))
    .map((file) => path.basename(file, '.ts'));
  for (const word of asked.length > 0 ? asked : all.sort()) {
    const [name, ...places] = word.split(/[:,]/);
    const { bench } = (await import(path.join(folder, `${name}.ts`))) as { bench: Bench };
    const { title, rows } = await bench(places);
    console.log(title);
    console.table(rows);
  }
}

void main();
