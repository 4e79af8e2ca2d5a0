/*
 * Gives a local file the shape of an HTTP response. The file is looked up first, and what can't be
 * read is refused before there is a response. The body, text, JSON and buffer then all go through
 * one function that reads the bytes.
 */
import { files } from './files';
import type { HttpBody, HttpInit, HttpResponse } from './ports';

/** A file on the phone as an answer. It's read only when its body is, so a caller can refuse it by its length. */
export async function localResponse(
  uri: string,
  { method = 'GET', signal }: HttpInit,
): Promise<HttpResponse> {
  async function unlessAborted<T>(work: Promise<T>): Promise<T> {
    const result = await work;
    // Checked once the work is done: an abort doesn't cut a read short, it only withholds the
    // result.
    if (signal?.aborted) throw new Error('Reading the file was aborted.');
    return result;
  }

  if (method !== 'GET') throw new TypeError('A file on the phone can only be read.');
  const { exists, isDirectory, size, mimeType } = await unlessAborted(files.info(uri));
  if (!exists || isDirectory) throw new TypeError('There is no such file.');

  // Keys are in lower case, because `get` lowers the name it's asked for.
  const headers = new Map([
    ['content-length', String(size)],
    ['content-type', mimeType],
  ]);
  // Nothing is kept, so `text()` and then `json()` read the file twice.
  const bytes = () => unlessAborted(files.readBytes(uri));
  const text = async () => new TextDecoder().decode(await bytes());
  return {
    status: 200,
    ok: true,
    url: uri,
    redirected: false,
    headers: { get: (name) => headers.get(name.toLowerCase()) ?? null },
    body: inOneChunk(bytes),
    text,
    json: async () => JSON.parse(await text()),
    arrayBuffer: async () => (await bytes()).buffer,
  };
}

function inOneChunk(bytes: () => Promise<Uint8Array>): HttpBody {
  let ended = false;
  return {
    getReader: () => ({
      async read() {
        if (ended) return { done: true };
        // Set before the read, so a second `read()` meanwhile gets `done` and not the same bytes
        // again.
        ended = true;
        return { done: false, value: await bytes() };
      },
      async cancel() {
        ended = true;
      },
    }),
  };
}
