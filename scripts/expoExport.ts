/*
 * Runs Expo's command line in a child process and gathers both of its output streams into one
 * text, which becomes the result or the error's message.
 */
import { spawn } from 'node:child_process';
import { createRequire } from 'node:module';

/** Bundles the app as a release would be; resolves with Expo's output, refuses with it when that fails. */
export function expoExport(
  platform: 'web' | 'android',
  folder: string,
  flags: string[] = [],
): Promise<string> {
  return runExpo(['export', '--platform', platform, '--output-dir', folder, ...flags]);
}

export function runExpo(command: string[]): Promise<string> {
  // The script is run with the same Node as this process, without npx or a shell.
  const cli = createRequire(import.meta.url).resolve('expo/bin/cli');
  const expo = spawn(process.execPath, [cli, ...command], {
    env: { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let output = '';
  expo.stdout.on('data', (text: Buffer) => (output += text.toString()));
  expo.stderr.on('data', (text: Buffer) => (output += text.toString()));
  return new Promise((resolve, reject) => {
    // Comes when the process can't be started at all; a child ended by a signal closes with code
    // null and is refused below.
    expo.on('error', reject);
    expo.on('close', (code) => (code === 0 ? resolve(output) : reject(new Error(output))));
  });
}
