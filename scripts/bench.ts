// `npm run bench`: runs every file in bench/ and prints the table that its `bench` answers.
// `npm run bench -- lists plaza` runs only some.
import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { Bench } from './measure';

async function main(): Promise<void> {
  const folder = path.join(import.meta.dirname, 'bench');
  const asked = process.argv.slice(2).map((name) => `${name}.ts`);
  const all = readdirSync(folder).filter((name) => name.endsWith('.ts'));
  for (const file of asked.length > 0 ? asked : all.sort()) {
    const { bench } = (await import(path.join(folder, file))) as { bench: Bench };
    const { title, rows } = await bench();
    console.log(title);
    console.table(rows);
  }
}

void main();
