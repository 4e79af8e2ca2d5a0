import { once } from 'node:events';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { finished, pipeline } from 'node:stream/promises';

import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { type Certificate, createCertificate, productHosts } from './certificate';
import type { AppPages } from './pages';
import { requestOf } from './requestOf';
import type { Sandbox } from './sandbox';

const THIS_MACHINE = ['localhost', '127.0.0.1'];

/** Serves all the product's hosts on one TLS port of this machine; port 0 takes a free one. */
export async function serve(
  sandbox: Pick<Sandbox, 'handle' | 'knows'>,
  pages: AppPages,
  options: { port?: number; certificate?: Certificate } = {},
) {
  const certificate = options.certificate ?? (await createCertificate());
  const server = createServer({ cert: certificate.cert, key: certificate.private }, (request, response) => {
    answer(request, response).catch(() => request.socket.destroy());
  });

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const url = addressOf(request);
    if (!url) {
      response.writeHead(421, { 'content-type': 'text/plain' }).end('The sandbox has no such host.\n');
      return;
    }
    const ownPage = url.origin === PRODUCTION_WEB_ORIGIN;
    if (ownPage && !sandbox.knows(request.method!, url)) {
      pages.answer(request, response);
      return;
    }
    // Chrome sends a request again by itself when a used connection breaks, and a lost write would come twice.
    response.setHeader('connection', 'close');
    if (request.headers.origin === PRODUCTION_WEB_ORIGIN && !ownPage) {
      response.setHeader('access-control-allow-origin', PRODUCTION_WEB_ORIGIN);
      response.setHeader('vary', 'origin');
      // A phone sends and reads any header without asking, so the browser is allowed whatever it asks for.
      response.setHeader('access-control-expose-headers', '*');
      if (request.method === 'OPTIONS') {
        const { headers } = request;
        response.setHeader('access-control-allow-headers', headers['access-control-request-headers'] ?? '');
        response.setHeader('access-control-allow-methods', headers['access-control-request-method'] ?? '');
        response.setHeader('access-control-max-age', '600');
        response.writeHead(204).end();
        return;
      }
    }
    const gone = new AbortController();
    response.on('close', () => gone.abort());
    const reply = await sandbox.handle(requestOf(request, url, gone.signal));
    // A client that is still sending would see a broken connection in place of an early refusal.
    // A reader that stopped halfway still listens, and would keep the rest from flowing.
    await finished(request.removeAllListeners('readable').resume());
    response.writeHead(reply.status, Object.fromEntries(reply.headers));
    await pipeline(reply.body ?? [], response);
  }

  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    if (pages.upgrade && addressOf(request)?.origin === PRODUCTION_WEB_ORIGIN)
      pages.upgrade(request, socket, head);
    else socket.destroy();
  });
  server.listen(options.port ?? 0, '127.0.0.1');
  await once(server, 'listening');

  return {
    port: (server.address() as AddressInfo).port,
    keyHash: certificate.keyHash,
    async close() {
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
}

/**
 * The product's own address of a request; this machine's names count as the web origin. Any other name has
 * none, or a stranger's page could point its own at this machine and read the log.
 */
function addressOf(request: IncomingMessage): URL | null {
  const host = request.headers.host?.replace(/:\d+$/, '') ?? '';
  if (!request.url?.startsWith('/')) return null;
  if (productHosts().includes(host)) return new URL(`https://${host}${request.url}`);
  return THIS_MACHINE.includes(host) ? new URL(PRODUCTION_WEB_ORIGIN + request.url) : null;
}
