// `npm start`: the phone in a window of its own, on a sandbox that answers in place of the platform.
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';

import { findChrome, phoneFlags } from '../sandbox/browser';
import { developmentServer } from '../sandbox/pages';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';

const USAGE = `Starts the phone in a window of its own.

  npm start                       on port 8443 of this machine
  npm start -- --port 9443        on another one

CHROME_PATH names a Chrome or Chromium that isn't found by itself.`;

const children: ChildProcess[] = [];
const profile = mkdtempSync(path.join(tmpdir(), 'zentrova-phone-'));

function stop(sentence?: string): never {
  for (const child of children) child.kill();
  rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  if (sentence) console.error(sentence);
  process.exit(sentence ? 1 : 0);
}

function readPort(): number {
  let values;
  try {
    const options = { port: { type: 'string', default: '8443' }, help: { type: 'boolean' } } as const;
    values = parseArgs({ options }).values;
  } catch (error) {
    const [option] = /'[^']+'/.exec((error as Error).message) ?? ['This option'];
    return stop(`${option} isn't known here or lacks its value; 'npm start -- --help' shows what there is.`);
  }
  if (values.help) {
    console.log(USAGE);
    return stop();
  }
  const port = Number(values.port);
  if (!Number.isInteger(port) || port < 1 || port > 65535) {
    return stop(
      `'${values.port}' is no port; take a number from 1 to 65535, as in 'npm start -- --port 9443'.`,
    );
  }
  return port;
}

function freePort(): Promise<number> {
  return new Promise((resolve) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address() as { port: number };
      server.close(() => resolve(port));
    });
  });
}

/** Expo's own server rebuilds the app at every change and tells the page. */
async function startExpo(port: number): Promise<void> {
  const { CI: _, ...env } = process.env;
  const cli = createRequire(import.meta.url).resolve('expo/bin/cli');
  const expo = spawn(process.execPath, [cli, 'start', '--port', String(port), '--localhost'], {
    env: { ...env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', BROWSER: 'none' },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  children.push(expo);
  let early = '';
  let ready = false;
  const show = (text: Buffer) => {
    if (ready) process.stdout.write(text);
    else early += text.toString();
  };
  expo.stdout.on('data', show);
  expo.stderr.on('data', show);
  expo.on('exit', () => stop(`${early}\nExpo's development server ended; the lines above say why.`));
  while (!(await fetch(`http://127.0.0.1:${port}/status`).catch(() => null))?.ok) {
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  // What it prints before its first page is about addresses that the window doesn't use.
  setTimeout(() => (ready = true), 500);
}

function openPhone(program: string, flags: string[]): void {
  const own = [
    `--user-data-dir=${profile}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--password-store=basic',
    '--use-mock-keychain',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
  const started = Date.now();
  const chrome = spawn(program, [...flags, ...own], { stdio: 'ignore' });
  children.push(chrome);
  chrome.on('error', () => console.error(`${program} can't be started; name another Chrome in CHROME_PATH.`));
  chrome.on('exit', (code) => {
    if (code && Date.now() - started < 3000) {
      console.error(`${program} closed at once (${code}); try it by hand or name another in CHROME_PATH.`);
    } else {
      console.log('The phone is closed. Enter starts it again with its data, Ctrl+C ends everything.');
    }
  });
}

async function main() {
  const port = readPort();
  process.on('SIGINT', () => stop());
  process.on('SIGTERM', () => stop());

  const sandbox = createSandbox();
  const expoPort = await freePort();
  const server = await serve(sandbox, developmentServer(expoPort), { port }).catch(
    (error: NodeJS.ErrnoException) =>
      stop(
        error.code === 'EADDRINUSE'
          ? `Port ${port} is taken; end what uses it, or choose another with 'npm start -- --port ${port + 1}'.`
          : `Port ${port} can't be opened (${error.message}); choose another with 'npm start -- --port 9443'.`,
      ),
  );

  await startExpo(expoPort);

  const flags = [
    `--app=${PRODUCTION_WEB_ORIGIN}/`,
    '--window-size=390,874',
    '--lang=zh-CN',
    '--test-type',
    ...phoneFlags(server),
  ];
  const { phone, publicId, password } = sandbox.world.accounts.lin;
  console.log(`
Sign in as a demo member: ${phone}, or ${publicId} with the password ${password}.
Any other mobile number makes a new member. The SMS code is always the number's last four digits.
`);
  const program = findChrome();
  const display = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  if (program && display) {
    console.log(`The phone opens in a window of its own, on a sandbox at port ${port}. Ctrl+C ends both.`);
    openPhone(program, flags);
    createInterface({ input: process.stdin }).on('line', () => openPhone(program, flags));
    return;
  }
  const quoted = flags.map((flag) => (flag.includes(' ') ? flag.replace('=', '="') + '"' : flag));
  console.log(
    program
      ? 'There is no display here, so no window can open; the sandbox serves all the same.'
      : 'No Chrome or Chromium was found; install one or name it in CHROME_PATH. The sandbox serves all the same.',
  );
  console.log(`
This opens the phone in a Chrome elsewhere:

  google-chrome --user-data-dir=/tmp/zentrova-phone ${quoted.join(' ')}

If that is another machine, bring the port over first: ssh -N -L ${port}:127.0.0.1:${port} THIS_MACHINE`);
}

void main();
