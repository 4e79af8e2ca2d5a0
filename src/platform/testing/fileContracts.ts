import { createHash } from 'node:crypto';

import { describe, expect, test } from 'vitest';

import { PRODUCTION_API_BASE } from '../../core/settings';
import type { ChosenFile } from '../documentPicker.node';
import type { ChosenPicture } from '../imagePicker.node';
import type { DocumentRequest, ImageRequest } from '../ports';
import type { Make } from './portContracts';
import { samplePicture } from './samplePicture';

const md5Of = (content: string | Uint8Array) => createHash('md5').update(content).digest('hex');

export function describeFiles(name: string, make: Make<{ restart: () => Promise<unknown> }>): void {
  describe(`files: ${name}`, () => {
    test('keeps a written file until it is removed, also when the app is killed', async () => {
      const { run, restart } = await make();
      // Longer than any piece that a digest is made in, and no multiple of one.
      const text = `\uFEFF${'成员,a\r\n'.repeat(500_001)}`;
      const uri = await run(async ({ files }, content) => {
        const address = `${files.cacheDirectory()}${encodeURIComponent('成员 50%.csv')}`;
        await files.writeText(address, `${content} and more`);
        await files.writeText(address, content);
        return address;
      }, text);
      expect(uri).toMatch(/^file:\/\/\//);
      await restart();

      const look = () =>
        run(async ({ files }, address) => {
          const cache = files.cacheDirectory() ?? '';
          return {
            info: await files.info(address, { md5: true }),
            cache: await files.info(cache),
            listed: (await files.list(cache)).includes('成员 50%.csv'),
            start: await files.readBytes(address).then(
              async (first) => {
                first.fill(0);
                return [...(await files.readBytes(address)).subarray(0, 4)];
              },
              () => 'refused',
            ),
          };
        }, uri);
      expect(await look()).toMatchObject({
        info: { exists: true, isDirectory: false, size: Buffer.byteLength(text), md5: md5Of(text) },
        cache: { exists: true, isDirectory: true },
        listed: true,
        start: [0xef, 0xbb, 0xbf, 0xe6],
      });

      await run(({ files }, address) => files.remove(address).then(() => files.remove(address)), uri);
      expect(await look()).toMatchObject({ info: { exists: false }, listed: false, start: 'refused' });
    });

    test('takes an address that leads nowhere for a missing file', async () => {
      const { run } = await make();
      const found = await run(
        ({ files }, uris) => Promise.all(uris.map(async (uri) => (await files.info(uri)).exists)),
        ['file:///no/such/file', 'content://gone/7', 'no address', ''],
      );
      expect(found).toEqual([false, false, false, false]);
    });
  });
}

export function describePickers(
  name: string,
  make: Make<{
    willPickFiles: (files: ChosenFile[] | 'cancel') => void;
    willPickPictures: (pictures: ChosenPicture[] | 'cancel') => void;
  }>,
): void {
  describe(`pickers: ${name}`, () => {
    const chosen = [
      { name: '讲义 #1.pdf', content: '%PDF-1.7' },
      { name: '讲义 #1.pdf', content: '' },
    ];

    test.each([
      { copyToCache: true, scheme: 'file' },
      { copyToCache: false, scheme: 'content' },
    ])('documents can be read under $scheme addresses, by HTTP too', async ({ copyToCache, scheme }) => {
      const { run, willPickFiles } = await make();
      const request: DocumentRequest = { types: ['application/pdf'], multiple: true, copyToCache };
      const pick = () => run(({ documentPicker }, asked) => documentPicker.pick(asked), request);
      willPickFiles('cancel');
      expect(await pick()).toEqual({ canceled: true });

      willPickFiles(chosen);
      const picked = await pick();
      const uri = expect.stringMatching(`^${scheme}://`);
      expect(picked).toEqual({
        canceled: false,
        files: [8, 0].map((size) => ({ uri, name: '讲义 #1.pdf', mimeType: 'application/pdf', size })),
      });

      const read = await run(
        async ({ files, http }, addresses) => {
          const seen = [];
          for (const address of addresses) {
            const response = await http.fetch(address);
            const headers = ['Content-Type', 'content-length'].map((header) => response.headers.get(header));
            const { md5 } = await files.info(address, { md5: true });
            seen.push([response.ok, ...headers, await response.text(), md5]);
            seen.push(await http.fetch(`${address}.gone`).catch(() => 'refused'));
          }
          return seen;
        },
        picked.canceled ? [] : picked.files.map((file) => file.uri),
      );
      expect(read).toEqual([
        [true, 'application/pdf', '8', '%PDF-1.7', md5Of('%PDF-1.7')],
        'refused',
        [true, 'application/pdf', '0', '', md5Of('')],
        'refused',
      ]);
    });

    test('pictures come as files, no more than the limit and in the shape asked for', async () => {
      const { run, willPickPictures } = await make();
      const pick = (request: ImageRequest) =>
        run(async ({ imagePicker, files }, asked) => {
          const images = (await imagePicker.requestPermission()) && (await imagePicker.pick(asked));
          if (!images) return images;
          const described = images.map(async ({ uri, fileName, mimeType, fileSize, width, height }) => {
            const isWhole = uri.startsWith('file://') && fileSize === (await files.readBytes(uri)).length;
            return [fileName, mimeType, width, height, isWhole];
          });
          return Promise.all(described);
        }, request);

      willPickPictures('cancel');
      expect(await pick({ multiple: false, quality: 0.9 })).toBeNull();
      willPickPictures([samplePicture('a.png'), samplePicture('b.png', 30, 60), samplePicture('c.png')]);
      expect(await pick({ multiple: true, limit: 2, quality: 0.86 })).toEqual([
        ['a.png', 'image/png', 300, 200, true],
        ['b.png', 'image/png', 30, 60, true],
      ]);
      willPickPictures([samplePicture('a.png')]);
      expect(await pick({ multiple: false, quality: 0.85, cropAspect: [1, 1] })).toEqual([
        ['a.png', 'image/png', 200, 200, true],
      ]);
    });
  });
}

type Handler = (request: Request) => Promise<Response>;

/** `receiveBy` puts a server behind the API's host. */
export function describeUploads(name: string, make: Make<{ receiveBy: (handler: Handler) => void }>): void {
  describe(`uploads: ${name}`, () => {
    const url = `${PRODUCTION_API_BASE}/object?sign=a%2Fb`;

    test('sends the bytes under the given headers alone, and takes any status for an answer', async () => {
      const { run, receiveBy } = await make();
      const received: unknown[] = [];
      receiveBy(async (request) => {
        const names = ['date', 'authorization', 'content-length', 'content-type', 'cookie'];
        const headers = names.map((header) => request.headers.get(header));
        received.push(request.method, request.url, headers, md5Of(await request.text()));
        return new Response('<Error/>', { status: 403 });
      });
      const headers = { Date: 'Sat, 26 Dec 2026 11:00:00 GMT', Authorization: 'signed' };
      const text = '课'.repeat(100_000);
      const outcome = await run(
        async ({ files, uploads }, given) => {
          const uri = `${files.cacheDirectory()}sent.txt`;
          await files.writeText(uri, given.text);
          let progress: number[] = [];
          const onProgress = (...report: number[]) => void (progress = report);
          const upload = uploads.start({ ...given, uri, method: 'PUT', onProgress });
          const answer = await upload.done;
          await upload.cancel();
          return { answer, progress };
        },
        { url, headers, text },
      );
      expect(outcome).toEqual({ answer: { status: 403 }, progress: [300_000, 300_000] });
      expect(received).toEqual(['PUT', url, [headers.Date, 'signed', '300000', null, null], md5Of(text)]);
    });

    test.each([
      { when: 'the file is missing', file: 'missing.txt', cancels: false, requests: 0 },
      { when: 'it is cancelled at once', file: 'sent.txt', cancels: true, requests: 0 },
      { when: 'the connection breaks', file: 'sent.txt', cancels: false, requests: 1 },
    ])('refuses when $when', async ({ file, cancels, requests }) => {
      const { run, receiveBy } = await make();
      let arrived = 0;
      receiveBy(async () => {
        arrived++;
        throw new Error('The connection breaks.');
      });
      const outcome = await run(
        async ({ files, uploads }, given) => {
          await files.writeText(`${files.cacheDirectory()}sent.txt`, 'text');
          const uri = `${files.cacheDirectory()}${given.file}`;
          const upload = uploads.start({ uri, url: given.url, method: 'PUT', headers: {}, onProgress() {} });
          if (given.cancels) await upload.cancel();
          return upload.done.catch(() => 'refused');
        },
        { url, file, cancels },
      );
      expect([outcome, arrived]).toEqual(['refused', requests]);
    });

    test('hears a refusal that comes halfway through the body', async () => {
      const { run, receiveBy } = await make();
      receiveBy(async (request) => {
        await request.body?.getReader().read();
        return new Response(null, { status: 413 });
      });
      const answer = await run(async ({ files, uploads }, address) => {
        const uri = `${files.cacheDirectory()}large.txt`;
        await files.writeText(uri, 'x'.repeat(2_000_000));
        return uploads.start({ uri, url: address, method: 'PUT', headers: {}, onProgress() {} }).done;
      }, url);
      expect(answer).toEqual({ status: 413 });
    });

    test('has stopped when its cancel resolves, and the server never gets a whole body', async () => {
      const { run, receiveBy } = await make();
      const stalled = new Promise<Request>((arrive) =>
        receiveBy(async (request) => {
          const reader = request.body?.getReader();
          await reader?.read();
          reader?.releaseLock();
          arrive(request);
          return new Promise(() => {});
        }),
      );
      await run(async ({ files, uploads, memo }, address) => {
        const uri = `${files.cacheDirectory()}large.txt`;
        // More than a connection can hold while nobody reads from it.
        await files.writeText(uri, 'x'.repeat(32_000_000));
        memo.upload = uploads.start({ uri, url: address, method: 'PUT', headers: {}, onProgress() {} });
        memo.upload.done.catch(() => (memo.refused = true));
      }, url);
      const request = await stalled;
      expect(await run(({ memo }) => memo.upload.cancel().then(() => memo.refused))).toBe(true);
      await expect(request.body?.pipeTo(new WritableStream())).rejects.toThrow();
    });
  });
}

export function describeSharing(
  name: string,
  make: Make<{
    willShare: (outcome: 'shared' | 'dismissed') => Promise<void>;
    /** The message of each sheet so far, or the text of its file. */
    shared: () => Promise<unknown[]>;
    copied: () => Promise<string | undefined>;
    forbidCopying: () => Promise<void>;
  }>,
): void {
  test(`share sheet: ${name}`, async () => {
    const { run, willShare, shared } = await make();
    const shareText = () =>
      run(({ shareSheet }) => shareSheet.share({ title: '邀请', message: '来吧' }).catch(() => 'refused'));
    await willShare('dismissed');
    expect(await shareText()).toBe('dismissed');
    await willShare('shared');
    const outcomes = await run(async ({ files, shareSheet }) => {
      const file = { fileUri: `${files.cacheDirectory()}members.csv`, mimeType: 'text/csv' };
      const missing = await shareSheet.share(file).catch(() => 'refused');
      await files.writeText(file.fileUri, '成员');
      return [missing, await shareSheet.share(file)];
    });
    expect(outcomes).toEqual(['refused', 'shared']);
    expect(await shared()).toEqual(['来吧', '成员']);
  });

  test(`clipboard: ${name}`, async () => {
    const { run, copied, forbidCopying } = await make();
    const copy = (text: string) =>
      run(({ clipboard }, given) => clipboard.write(given).catch(() => 'refused'), text);
    expect([await copy('邀请码 😀'), await copied()]).toEqual([undefined, '邀请码 😀']);
    await forbidCopying();
    expect(await copy('another')).toBe('refused');
  });
}
