/*
 * Serves the app's pages in two ways, from an exported folder or by passing requests on to a
 * development server. In both, a request that opens the app gets an HTML page to which the
 * sandbox's font style sheet has been added, while other files go out as they are. Only the
 * development server also passes on upgraded connections, which is why `upgrade` is optional.
 */
import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import { request as forward, type IncomingMessage, type ServerResponse } from 'node:http';
import { connect } from 'node:net';
import path from 'node:path';
import type { Duplex } from 'node:stream';

/** Whatever answers the web origin where the sandbox has no route: the app's own files. */
export interface AppPages {
  answer(request: IncomingMessage, response: ServerResponse): void;
  upgrade?(request: IncomingMessage, socket: Duplex, head: Buffer): void;
}

const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.jpg': 'image/jpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
};

/** The app opens at any address that a person can follow a link to. */
const opensApp = ({ url, headers }: IncomingMessage) =>
  url === '/' || headers['sec-fetch-dest'] === 'document';

/** The app as `expo export` wrote it into a folder. */
export function exportedApp(folder: string): AppPages {
  // Read and changed once, so a new export shows only after this function is called again.
  const index = withFont(readFileSync(path.join(folder, 'index.html'), 'utf8'));
  return {
    answer(request, response) {
      const { pathname } = new URL(request.url!, 'https://any');
      // The result is normalised, and `folder` has to be so as well: with './dist' the path would
      // start with 'dist/' and fail the prefix test below.
      const file = path.join(folder, decodeURIComponent(pathname));
      if (opensApp(request)) {
        response.writeHead(200, { 'content-type': TYPES['.html'] }).end(index);
      } else if (file.startsWith(folder + path.sep) && existsSync(file) && statSync(file).isFile()) {
        response.writeHead(200, { 'content-type': TYPES[path.extname(file)] ?? 'application/octet-stream' });
        createReadStream(file).pipe(response);
      } else {
        response.writeHead(404).end();
      }
    },
  };
}

/** Expo's development server on a port of this machine. Everything but its page passes unchanged. */
export function developmentServer(port: number): AppPages {
  return {
    answer(request, response) {
      const page = opensApp(request);
      // The page is changed as text, and in a compressed reply `</head>` couldn't be found.
      const headers = page ? { ...request.headers, 'accept-encoding': 'identity' } : request.headers;
      const call = forward(
        { host: '127.0.0.1', port, path: request.url, method: request.method, headers },
        (reply) => {
          if (!page) {
            response.writeHead(reply.statusCode!, reply.headers);
            reply.pipe(response);
            return;
          }
          const chunks: Buffer[] = [];
          reply.on('data', (chunk: Buffer) => chunks.push(chunk));
          reply.on('end', () => {
            // The added link makes the old length wrong, and the body is no longer sent in the
            // server's chunks. Node frames the new one itself.
            const { 'content-length': _, 'transfer-encoding': __, ...kept } = reply.headers;
            response.writeHead(reply.statusCode!, kept).end(withFont(Buffer.concat(chunks).toString()));
          });
        },
      );
      call.on('error', () => response.destroy());
      request.pipe(call);
    },
    upgrade(request, socket, head) {
      // Node has already read the request's head off the socket, so it is written anew for the
      // server. `rawHeaders` alternates names and values, hence the steps of two.
      const lines = [`${request.method} ${request.url} HTTP/1.1`];
      for (let i = 0; i < request.rawHeaders.length; i += 2) {
        lines.push(`${request.rawHeaders[i]}: ${request.rawHeaders[i + 1]}`);
      }
      const tunnel = connect(port, '127.0.0.1', () => {
        tunnel.write(`${lines.join('\r\n')}\r\n\r\n`);
        // The first bytes after the headers may have arrived with them; they must go ahead of what
        // the socket still brings.
        tunnel.write(head);
        tunnel.pipe(socket);
        socket.pipe(tunnel);
      });
      tunnel.on('error', () => socket.end());
      socket.on('error', () => tunnel.destroy());
      socket.on('close', () => tunnel.destroy());
    },
  };
}

function withFont(html: string): string {
  return html.replace('</head>', '  <link rel="stylesheet" href="/sandbox/font/index.css">\n  </head>');
}
