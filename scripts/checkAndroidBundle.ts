// The phone's bundle must build, as the bytecode that a phone runs.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { expoExport } from './expoExport';

async function main() {
  const folder = mkdtempSync(path.join(tmpdir(), 'zentrova-android-'));
  try {
    await expoExport('android', folder);
    const files = readdirSync(folder, { recursive: true }).map(String);
    if (!files.some((file) => file.endsWith('.hbc'))) throw new Error('The export has no Hermes bytecode.');
  } catch (error) {
    console.error((error as Error).message);
    process.exitCode = 1;
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

void main();
