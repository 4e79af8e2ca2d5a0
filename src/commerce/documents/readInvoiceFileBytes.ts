import { fault } from '../../core/ensure';
import { startTimeLimit } from '../../core/request/timeLimit';
import { parseUrl } from '../../core/url';
import { systemClock } from '../../platform/clock';
import { joinChunks } from '../../platform/httpBody';
import type { Http, HttpBody, HttpResponse } from '../../platform/ports';
import { type InvoiceFileKind, maximumInvoiceBytes, validateInvoiceBytes } from './validateInvoiceBytes';

const TIME_LIMIT_MS = 30_000;

const PDF = { accept: 'application/pdf', types: ['application/pdf', 'application/octet-stream'] };
const OFD = {
  accept: 'application/ofd,application/vnd.ofd',
  types: ['application/ofd', 'application/vnd.ofd', 'application/zip', 'application/octet-stream'],
};

const cancelled = fault('原票下载已取消');
const tooLarge = fault('原票文件大小超限');

/** Downloads a whole, checked file into memory. The caller overwrites the bytes with zeros after use. */
export async function readInvoiceFileBytes(
  client: Http,
  url: string,
  kind: InvoiceFileKind,
  signal: AbortSignal,
): Promise<Uint8Array> {
  if (signal.aborted) throw cancelled();
  const limit = startTimeLimit(systemClock, TIME_LIMIT_MS, signal);
  try {
    // A response names its address in the standard spelling, and any other would pass for a redirect.
    return await readInvoiceResponseBytes(client, parseUrl(url)?.href ?? url, kind, limit.signal);
  } finally {
    limit.release();
  }
}

async function readInvoiceResponseBytes(
  client: Http,
  url: string,
  kind: InvoiceFileKind,
  signal: AbortSignal,
) {
  const { accept, types } = kind === 'pdf' ? PDF : OFD;
  const response = await client.fetch(url, {
    method: 'GET',
    signal,
    credentials: 'omit',
    redirect: 'error',
    headers: { Accept: accept, 'Cache-Control': 'no-store' },
  });
  const reader = response.body?.getReader();
  try {
    if (response.status !== 200 || response.redirected || response.url !== url || !reader) {
      throw new Error('原票下载未完成');
    }
    if (!types.includes(mediaTypeOf(response))) throw new Error('原票文件类型不匹配');
    const bytes = await readWhole(reader, announcedLength(response), signal);
    try {
      validateInvoiceBytes(bytes, kind);
    } catch (error) {
      bytes.fill(0);
      throw error;
    }
    return bytes;
  } finally {
    await reader?.cancel().catch(() => {});
  }
}

const mediaTypeOf = ({ headers }: HttpResponse) =>
  (headers.get('content-type') ?? '').replace(/;.*/s, '').trim().toLowerCase();

function announcedLength({ headers }: HttpResponse): number | null {
  const length = headers.get('content-length');
  if (length === null) return null;
  if (!/^\d+$/.test(length) || Number(length) > maximumInvoiceBytes) throw tooLarge();
  return Number(length);
}

async function readWhole(
  reader: ReturnType<HttpBody['getReader']>,
  length: number | null,
  signal: AbortSignal,
): Promise<Uint8Array> {
  const chunks: Uint8Array[] = [];
  let total = 0;
  try {
    while (!signal.aborted) {
      const { done, value } = await reader.read();
      if (done) {
        if (signal.aborted || total !== (length ?? total)) throw new Error('原票文件不完整');
        return joinChunks(chunks);
      }
      if (!value) continue;
      chunks.push(value);
      total += value.length;
      if (total > maximumInvoiceBytes) throw tooLarge();
    }
    throw cancelled();
  } finally {
    for (const chunk of chunks) chunk.fill(0);
  }
}
