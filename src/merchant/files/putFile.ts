import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { startTimeLimit } from '../../core/request/timeLimit';
import { systemClock } from '../../platform/clock';
import { http } from '../../platform/http';

const TIME_LIMIT_MS = 120_000;

export interface UploadTarget {
  url: string;
  headers: Record<string, string>;
}

interface Transfer extends UploadTarget {
  read: () => Promise<Uint8Array>;
  /** Whether the bytes are still those of the file that was picked. */
  isAsPicked: (bytes: Uint8Array) => boolean | Promise<boolean>;
  isCurrent: () => boolean;
  signal: AbortSignal;
  sentences: { cancelled: string; changed: string; unconfirmed: string };
}

/** Sends a file once to a granted address, with nothing of the member's session, and wipes it from memory. */
export async function putFile(transfer: Transfer): Promise<void> {
  const { url, headers, signal, sentences } = transfer;
  const isWanted = () => transfer.isCurrent() && !signal.aborted;
  if (!isWanted()) throw new NonpaymentInputError(sentences.cancelled);
  const bytes = await transfer.read();
  const limit = startTimeLimit(systemClock, TIME_LIMIT_MS, signal);
  try {
    if (!(await transfer.isAsPicked(bytes)) || !isWanted()) throw new NonpaymentInputError(sentences.changed);
    const response = await http.fetch(url, {
      method: 'PUT',
      headers,
      body: bytes,
      signal: limit.signal,
      credentials: 'omit',
      redirect: 'error',
    });
    if (!response.ok || !isWanted()) throw new NonpaymentInputError(sentences.unconfirmed);
  } finally {
    bytes.fill(0);
    limit.release();
  }
}
