// `npm run bench`: runs every file in bench/ and prints the table that its `bench` answers.
import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { Bench } from './measure';

async function main(): Promise<void> {
  const folder = path.join(import.meta.dirname, 'bench');
  for (const file of readdirSync(folder).sort()) {
    const { bench } = (await import(path.join(folder, file))) as { bench: Bench };
    const { title, rows } = await bench();
    console.log(title);
    console.table(rows);
  }
}

void main();
