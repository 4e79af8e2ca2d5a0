// The phone's bundle must build, as the bytecode that a phone runs, hold the right files and stay small.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { androidBundle } from './androidBundle';
import { bundleFaults, linkingFaults, windowFaults } from './androidContents';

/**
 * In megabytes of a million bytes, as megabytesOf counts them; exactly 8 still passes.
 */
const LIMIT_MB = 8;

/**
 * A platform that isn't named here takes the Linux compiler.
 */
const COMPILERS: Partial<Record<NodeJS.Platform, string>> = { darwin: 'osx-bin', win32: 'win64-bin' };

/** Compiles as Gradle does by default, with the compiler that React Native brings. */
function megabytesOf(bundle: string, folder: string): number {
  // Resolving the package's own package.json finds its folder wherever npm has installed it.
  const compiler = path.join(
    path.dirname(createRequire(import.meta.url).resolve('hermes-compiler/package.json')),
    'hermesc',
    COMPILERS[process.platform] ?? 'linux64-bin',
    'hermesc',
  );
  const bytecode = path.join(folder, 'index.hbc');
  // Throws when the compiler fails, and main's catch turns that into a failed check.
  execFileSync(compiler, ['-w', '-emit-binary', '-O', '-output-source-map', '-out', bytecode, bundle]);
  return statSync(bytecode).size / 1e6;
}

async function main() {
  const folder = mkdtempSync(path.join(tmpdir(), 'zentrova-android-'));
  try {
    const bundle = await androidBundle();
    const megabytes = megabytesOf(bundle, folder);
    // The word 'Figure: ' at the start makes check.ts print this line even when the check passes.
    console.log(`Figure: ${megabytes.toFixed(2)} MB of bytecode, at most ${LIMIT_MB}`);
    const { sources } = JSON.parse(readFileSync(`${bundle}.map`, 'utf8'));
    // The faults are gathered before any is thrown, so that one run names them all.
    const faults = [...bundleFaults(sources), ...linkingFaults(), ...windowFaults()];
    if (megabytes > LIMIT_MB) faults.push('The bytecode is too large.');
    if (faults.length) throw new Error(faults.join('\n'));
  } catch (error) {
    console.error((error as Error).message);
    // Setting the code, rather than calling process.exit, lets the block below still remove the
    // folder.
    process.exitCode = 1;
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

void main();
