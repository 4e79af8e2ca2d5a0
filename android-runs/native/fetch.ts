import type { Device } from '../device';
import { expoModule, SharedObject } from './expoClasses';

interface NativeInit {
  method: string;
  headers: [string, unknown][];
}

/**
 * The native half of `expo/fetch`, which hands each request to the sandbox, and once, as `modules/android-host` sees to.
 * A body comes in one piece.
 */
export function fetchModules({ sandbox, engine, faults, later, keepingScreenOn }: Device) {
  const send = later(async (url: string, init: NativeInit, body: Uint8Array | null, signal: AbortSignal) => {
    const headers = new Headers();
    for (const [name, value] of init.headers) {
      if (typeof value === 'string' && /^[\t -~]*$/.test(value)) headers.append(name, value);
      else faults.add(`Android's HTTP client refuses the value of the header '${name}'`);
    }
    // A cache of OkHttp's is a folder of plain files.
    if (headers.has('authorization') && headers.get('cache-control') !== 'no-store')
      faults.add(`What a member gets from ${new URL(url).pathname} would stay on the phone's disk`);
    // Only a file goes out without the session.
    if (init.method === 'PUT' && !headers.has('authorization') && keepingScreenOn.size === 0)
      faults.add('A dark screen would end this upload');
    const request = { method: init.method, headers, body: body && new Uint8Array(body), signal };
    const reply = await sandbox.handle(new Request(url, request));
    return {
      status: reply.status,
      url: new URL(url).href,
      headers: [...reply.headers],
      bytes: engine.bytes(new Uint8Array(await reply.arrayBuffer())),
    };
  });

  class NativeResponse extends SharedObject {
    reply?: Awaited<ReturnType<typeof send>>;

    get status() {
      return this.reply?.status;
    }
    get url() {
      return this.reply?.url;
    }
    get _rawHeaders() {
      return this.reply?.headers;
    }
    startStreaming() {
      return later(() => this.reply?.bytes)();
    }
    cancelStreaming(): void {}
  }

  class NativeRequest extends SharedObject {
    readonly #response: NativeResponse;
    readonly #cancelled = new AbortController();

    constructor(response: NativeResponse) {
      super();
      this.#response = response;
    }

    async start(url: string, init: NativeInit, body: Uint8Array | null): Promise<void> {
      const { signal } = this.#cancelled;
      const reply = await send(url, init, body, signal);
      if (signal.aborted) throw engine.error('Fetch request has been canceled');
      this.#response.reply = reply;
    }

    cancel(): void {
      this.#cancelled.abort();
    }
  }

  return { ExpoFetchModule: expoModule({ NativeRequest, NativeResponse }) };
}
