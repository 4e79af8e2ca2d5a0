/*
 * Times three things through the ports it's given: hashing a file, uploading it whole, and
 * cancelling a second upload of it. The outcome is plain numbers, so it can be passed between
 * processes or out of a page.
 */
import type { Files, Uploads } from '../../../src/platform/ports';

/** Runs where the ports live, in a browser too, so it may use nothing from outside. */
export async function hashAndSend(
  { files, uploads }: { files: Files; uploads: Uploads },
  { uri, url }: { uri: string; url: string },
) {
  const times = [performance.now()];
  const { md5 = '' } = await files.info(uri, { md5: true });
  times.push(performance.now());

  const request = { uri, url, method: 'PUT', headers: { 'x-md5': md5 } } as const;
  let reports = 0;
  const { status } = await uploads.start({ ...request, onProgress: () => reports++ }).done;
  times.push(performance.now());

  const cancelMs = await new Promise<number>((resolve, reject) => {
    const upload = uploads.start({
      ...request,
      // Later reports may ask to cancel again, but only the first answer settles the promise.
      onProgress(sent, total) {
        if (sent < total / 4) return;
        const asked = performance.now();
        void upload.cancel().then(() => resolve(performance.now() - asked));
      },
    });
    // An upload that ends before it's cancelled gives NaN. A failure waits a second, so that a
    // `cancel` answered in that time still decides the result.
    upload.done.then(
      () => resolve(Number.NaN),
      (error) => setTimeout(reject, 1000, error),
    );
  });
  const [start = 0, hashed = 0, sent = 0] = times;
  return { status, reports, hashMs: hashed - start, sendMs: sent - hashed, cancelMs };
}

export type Outcome = Awaited<ReturnType<typeof hashAndSend>>;
