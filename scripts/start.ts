// `npm start`: the phone in a window of its own, on a sandbox that answers in place of the platform.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';

import { findChrome, phoneFlags, prepareProfile, WINDOW_FLAGS } from '../sandbox/browser';
import { developmentServer } from '../sandbox/pages';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { withChineseFont } from '../sandbox/systemFont';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { showProgress } from './showProgress';

const USAGE = `Starts the phone in a window of its own.

  npm start                       on port 8443 of this machine
  npm start -- --port 9443        on another one

CHROME_PATH names a Chrome or Chromium that isn't found by itself.`;

/** Something that the person at the terminal can put right; its message says how. */
class Trouble extends Error {}

const children = new Set<ChildProcess>();
/** New at each start, like the sandbox's world: what an old phone remembers wouldn't fit a new world. */
const profile = mkdtempSync(path.join(tmpdir(), 'zentrova-phone-'));

async function stop(error?: unknown): Promise<void> {
  const gone = [...children].map((child) => once(child, 'exit'));
  for (const child of children) child.kill();
  await Promise.all(gone);
  rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  if (error) console.error(error instanceof Trouble ? error.message : error);
  process.exit(error ? 1 : 0);
}

function startChild(program: string, given: string[], options: Parameters<typeof spawn>[2]): ChildProcess {
  const child = spawn(program, given, options);
  children.add(child);
  child.on('exit', () => children.delete(child));
  child.on('error', () => children.delete(child));
  return child;
}

function readOptions(): { port: number; help: boolean } {
  const options = { port: { type: 'string', default: '8443' }, help: { type: 'boolean' } } as const;
  let given;
  try {
    given = parseArgs({ options }).values;
  } catch (error) {
    const [option] = /'[^']+'/.exec((error as Error).message) ?? ['This option'];
    throw new Trouble(
      `${option} isn't known here or lacks its value; 'npm start -- --help' shows what there is.`,
    );
  }
  const port = Number(given.port);
  if (!Number.isInteger(port) || port < 1 || port > 65535) {
    throw new Trouble(
      `'${given.port}' is no port; take a number from 1 to 65535, as in 'npm start -- --port 9443'.`,
    );
  }
  return { port, help: given.help ?? false };
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as { port: number };
  server.close();
  await once(server, 'close');
  return port;
}

/** Expo's own server rebuilds the app at every change and tells the page. */
async function startExpo(port: number): Promise<void> {
  const { CI: _, ...env } = process.env;
  const cli = createRequire(import.meta.url).resolve('expo/bin/cli');
  const expo = startChild(process.execPath, [cli, 'start', '--port', String(port), '--localhost'], {
    env: { ...env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', BROWSER: 'none' },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  // What it prints before its first page is about addresses that the window doesn't use.
  let early = '';
  let ready = false;
  const show = (text: Buffer) => {
    if (ready) process.stdout.write(text);
    else early += text.toString();
  };
  expo.stdout!.on('data', show);
  expo.stderr!.on('data', show);
  const ended = once(expo, 'exit').then(() => {
    throw new Trouble(`${early}\nExpo's development server ended; the lines above say why.`);
  });
  ended.catch(() => undefined);
  while (!(await fetch(`http://127.0.0.1:${port}/status`).catch(() => null))?.ok) {
    await Promise.race([ended, new Promise((resolve) => setTimeout(resolve, 100))]);
  }
  await Promise.race([ended, buildApp(port)]);
  ready = true;
}

/** Asks for the app as the window will, which would otherwise stand empty meanwhile. It shows any error itself. */
async function buildApp(port: number): Promise<void> {
  const origin = `http://127.0.0.1:${port}`;
  const page = await (await fetch(origin)).text();
  const [, script] = /<script src="([^"]+)"/.exec(page) ?? [];
  if (script) await (await fetch(new URL(script, origin))).arrayBuffer();
}

function openPhone(program: string, flags: string[], env: NodeJS.ProcessEnv): ChildProcess {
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
  const chrome = startChild(program, [...flags, ...own], { stdio: 'ignore', env });
  chrome.on('error', () => console.error(`${program} can't be started; name another Chrome in CHROME_PATH.`));
  chrome.on('exit', (code) => {
    if (code && Date.now() - started < 3000) {
      console.error(`${program} closed at once (${code}); try it by hand or name another in CHROME_PATH.`);
    } else {
      console.log('The phone is closed. Enter starts it again with its data, Ctrl+C ends everything.');
    }
  });
  return chrome;
}

async function main(): Promise<void> {
  const { port, help } = readOptions();
  if (help) {
    console.log(USAGE);
    return stop();
  }
  const sandbox = createSandbox();
  sandbox.world.later.delayMs = 5000;
  const expoPort = await freePort();
  const server = await serve(sandbox, developmentServer(expoPort), { port }).catch(
    (error: NodeJS.ErrnoException) => {
      const other = `choose another with 'npm start -- --port ${port === 9443 ? 9444 : 9443}'`;
      if (error.code === 'EADDRINUSE')
        throw new Trouble(`Port ${port} is taken; end what uses it, or ${other}.`);
      throw new Trouble(`Port ${port} can't be opened (${error.code}); ${other}.`);
    },
  );
  await showProgress('Building the app, which takes longest the first time:', startExpo(expoPort));

  const { phone, publicId, password } = sandbox.world.accounts.lin;
  console.log(`
Sign in as a demo member: ${phone}, or ${publicId} with the password ${password}.
Any other mobile number makes a new member. The SMS code is always the number's last four digits.
Esc is the phone's back button.

The iOS presentation stands on a stage at ${PRODUCTION_WEB_ORIGIN}/#ios, and with its switches on at #ios-open.
In the phone's console, open('#ios') leads there.

Paying and sharing open a cashier beside the phone, where you decide how they end. Any other browser finds it at
https://localhost:${port}/sandbox/cashier, after a warning about its certificate.
`);
  const flags = [`--app=${PRODUCTION_WEB_ORIGIN}/`, ...WINDOW_FLAGS, ...phoneFlags(server)];
  const program = findChrome();
  const display = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  if (program && display) {
    console.log(`The phone opens in a window of its own, on a sandbox at port ${port}. Ctrl+C ends both.`);
    prepareProfile(profile);
    const env = await withChineseFont();
    let phone = openPhone(program, flags, env);
    createInterface({ input: process.stdin }).on('line', () => {
      if (!children.has(phone)) phone = openPhone(program, flags, env);
    });
    return;
  }
  const quoted = flags.map((flag) => (flag.includes(' ') ? `${flag.replace('=', '="')}"` : flag));
  const { CHROME_PATH } = process.env;
  let reason = 'No Chrome or Chromium was found; install one or name it in CHROME_PATH';
  if (!display) reason = 'There is no display here, so no window can open';
  else if (CHROME_PATH) reason = `CHROME_PATH names '${CHROME_PATH}', and there is no such file`;
  console.log(`${reason}. The sandbox serves all the same.

This opens the phone in a Chrome elsewhere:

  google-chrome --user-data-dir=/tmp/zentrova-phone ${quoted.join(' ')}

If that is another machine, bring the port over first: ssh -N -L ${port}:127.0.0.1:${port} THIS_MACHINE`);
}

// The last one comes when the terminal's window is closed.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => void stop());
main().catch(stop);
