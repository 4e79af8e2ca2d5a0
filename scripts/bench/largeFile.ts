/*
 * Measures how much memory the sending processes gain while a 2 GiB file is hashed and uploaded to
 * a local server, first from a Node child process and then from a browser. Both senders offer the
 * same three functions, so `measure` treats them alike: a small upload, a base reading of memory,
 * then repeated readings while the large upload runs. `receive` answers 200 only for a body whose
 * digest matches the header, and any other status fails the measurement. The first sender is
 * closed before the second is made, while the server and the temporary folder outlast both.
 */
import { execFile, fork } from 'node:child_process';
import { createHash, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdtemp, open, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';

import { chromium } from 'playwright-core';

import { browserProgram } from '../../journeys/browser';
import { bundledApp } from '../../journeys/bundle';
import { phoneFlags } from '../../sandbox/browser';
import { createCertificate } from '../../sandbox/certificate';
import { serve } from '../../sandbox/server';
import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import type { Bench } from '../measure';
import { hashAndSend, type Outcome } from './largeFile/hashAndSend';

const MIB = 2 ** 20;
/**
 * In units of a million bytes, as `residentMb` counts, not in MiB. It is only printed beside the
 * measured growth.
 */
const LIMIT_MB = 100;

interface Sender {
  /**
   * Asked again for each reading, since a browser may start or end processes during an upload.
   */
  processes(): Promise<number[]>;
  send(file: string): Promise<Outcome>;
  close(): Promise<unknown>;
}

/** Mostly holes, so that it's made at once; the marks keep its pieces from being alike. */
async function makeFile(file: string, size: number): Promise<string> {
  const handle = await open(file, 'w');
  await handle.truncate(size);
  // `at` is the position in the file: 2,048 MiB take 2,048 writes of 16 bytes, 32 KiB in all, and
  // the rest stays as `truncate` left it.
  for (let at = 0; at < size; at += MIB) await handle.write(randomBytes(16), 0, 16, at);
  await handle.close();
  return file;
}

/** Takes a body only if it has the digest that the sender found. */
async function receive({ body, headers }: Request): Promise<Response> {
  const hash = createHash('md5');
  // Hashed chunk by chunk, so the body is never gathered whole. A request without a body gets the
  // digest of no bytes.
  await body?.pipeTo(new WritableStream({ write: (chunk: Uint8Array) => void hash.update(chunk) }));
  return new Response(null, { status: hash.digest('hex') === headers.get('x-md5') ? 200 : 400 });
}

function nodeSender(port: number, certificateFile: string): Sender {
  // Node reads this variable when a process starts, so the certificate has to be on the disk
  // before the fork.
  const env = { ...process.env, NODE_EXTRA_CA_CERTS: certificateFile };
  const child = fork(path.join(import.meta.dirname, 'largeFile/inNode.ts'), { env });
  return {
    processes: async () => [child.pid!],
    send: (file) =>
      new Promise((resolve, reject) => {
        // A promise settles only once, so the exit that `close` brings about later changes nothing
        // for a file already answered.
        child.once('message', resolve).once('exit', () => reject(new Error('The sending process ended.')));
        child.send({ uri: pathToFileURL(file).href, url: `https://localhost:${port}/object` });
      }),
    // `kill` answers false when the signal can't be delivered, as when the child has already
    // ended; waiting for another exit would then never finish.
    close: () => (child.kill() ? once(child, 'exit') : Promise.resolve()),
  };
}

/** With a profile on the disk, as in `npm start`: picking then makes a real copy. */
async function browserSender(args: string[], profile: string): Promise<Sender> {
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: await browserProgram(),
    args,
  });
  // The session belongs to the whole browser, not to one page, because the list of processes
  // covers them all.
  const devtools = await context.browser()!.newBrowserCDPSession();
  const page = await context.newPage();
  await page.goto(PRODUCTION_WEB_ORIGIN);
  // tsx wraps a function's inner functions in this helper, which the page lacks.
  await page.evaluate('window.__name = (made) => made');
  const phone = await page.evaluateHandle(() => window.phone);
  return {
    processes: async () => (await devtools.send('SystemInfo.getProcessInfo')).processInfo.map(({ id }) => id),
    async send(file) {
      // Listens before `pick` is called, so that the chooser can't open unnoticed. `once` leaves
      // the next file to the next call.
      page.once('filechooser', (chooser) => chooser.setFiles(file));
      const picked = await phone.evaluate(({ documentPicker }) =>
        documentPicker.pick({ types: [], multiple: false, copyToCache: true }),
      );
      if (picked.canceled) throw new Error('No file was picked.');
      // Playwright sends the function to the page as text and hands it the phone's ports as the
      // first argument.
      return phone.evaluate(hashAndSend, { uri: picked.files[0]!.uri, url: `${PRODUCTION_API_BASE}/object` });
    },
    close: () => context.close(),
  };
}

async function residentMb(processes: number[]): Promise<number> {
  // The empty title after `rss=` drops the heading, leaving one number of KiB a line. A reading of
  // 51,200 becomes 52.4 MB, and the empty piece after the last line break counts as 0. Memory
  // shared by several processes is counted for each of them.
  const { stdout } = await promisify(execFile)('ps', ['-o', 'rss=', '-p', processes.join(',')]);
  return stdout.split('\n').reduce((sum, kib) => sum + (Number(kib) * 1024) / 1e6, 0);
}

async function measure(sender: Sender, small: string, large: string) {
  try {
    // Loads the code that any upload needs, whatever its size.
    await sender.send(small);
    const memory = async () => residentMb(await sender.processes());
    // Read after the small upload, so that code loaded for it isn't taken for growth.
    const before = await memory();
    let most = before;
    const sending = sender.send(large);
    // `sleep` gives undefined, which keeps the loop going, and the outcome is an object, which
    // ends it. A failed upload makes the race throw. A peak between two readings goes unseen.
    while (!(await Promise.race([sending, sleep(100)]))) most = Math.max(most, await memory());
    const { status, reports, hashMs, sendMs, cancelMs } = await sending;
    if (status !== 200) throw new Error('What arrived has another digest than the file.');
    return {
      'memory grew, MB': Math.round(most - before),
      'at most': LIMIT_MB,
      'hashed, s': (hashMs / 1000).toFixed(1),
      'sent, s': (sendMs / 1000).toFixed(1),
      'progress reports': reports,
      'cancelled, ms': Math.round(cancelMs),
    };
  } finally {
    // Also runs after a failure, so no child process or browser is left behind.
    await sender.close();
  }
}

export const bench: Bench = async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'zentrova-bench-'));
  const at = (name: string) => path.join(folder, name);
  const certificate = await createCertificate();
  const storage = { handle: receive, knows: (method: string) => method === 'PUT' };
  const server = await serve(storage, await bundledApp('portsPage.ts'), { certificate });
  try {
    await writeFile(at('certificate.pem'), certificate.cert);
    const small = await makeFile(at('small.mp4'), MIB);
    const large = await makeFile(at('large.mp4'), 2048 * MIB);
    // The values are awaited in the order written, so the browser starts only once the Node sender
    // is closed and can't disturb its readings.
    const rows = {
      Node: await measure(nodeSender(server.port, at('certificate.pem')), small, large),
      'browser, all processes': await measure(
        await browserSender(phoneFlags(server), at('profile')),
        small,
        large,
      ),
    };
    return {
      title: "A file of 2 GiB hashed, sent through the sandbox's server, then sent again and cancelled",
      rows,
    };
  } finally {
    await server.close();
    // Reached after a failed measurement too, so the large file and the browser's profile don't
    // stay on the disk.
    await rm(folder, { recursive: true, force: true });
  }
};
