// The phone's bundle must build, as the bytecode that a phone runs, hold the right files and stay small.
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { bundleFaults, linkingFaults } from './androidContents';
import { expoExport } from './expoExport';

const LIMIT_MB = 6;

async function main() {
  const folder = mkdtempSync(path.join(tmpdir(), 'zentrova-android-'));
  try {
    // As in Gradle's release build, the debug tables go into the source map and not into the bytecode.
    await expoExport('android', folder, ['--source-maps']);
    const files = readdirSync(folder, { recursive: true }).map(String);
    const bytecode = files.find((file) => file.endsWith('.hbc'));
    if (!bytecode) throw new Error('The export has no Hermes bytecode.');
    const megabytes = statSync(path.join(folder, bytecode)).size / 1e6;
    console.log(`Figure: ${megabytes.toFixed(2)} MB of bytecode, at most ${LIMIT_MB}`);
    const { sources } = JSON.parse(readFileSync(path.join(folder, `${bytecode}.map`), 'utf8'));
    const faults = [...bundleFaults(sources), ...linkingFaults()];
    if (megabytes > LIMIT_MB) faults.push('The bytecode is too large.');
    if (faults.length) throw new Error(faults.join('\n'));
  } catch (error) {
    console.error((error as Error).message);
    process.exitCode = 1;
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

void main();
