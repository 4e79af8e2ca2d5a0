/*
 * Draws PDFs in a hidden web view and talks to it in messages. Once the page has reported that
 * it's ready, the document goes over in pieces, then the page count is asked for, which makes the
 * viewer open it. Questions carry numbers, so that answers find their callers in any order. An
 * abort, a crash or a late answer ends the view and all its questions.
 */
import { createElement, createRef } from 'react';

import { mountOffscreen } from '../offscreen';
import type { PdfPageImage, PdfRenderer } from '../ports';
import { WebFrame } from '../webFrame';
import { LOCKED_WEB_FRAME, type WebFrameHandle } from '../webFrameProps';
import { loadPdfPage } from './pdfPage';
import { READY, type ViewerOrder } from './viewerOrders';

/** A web view takes a long text only in pieces. */
const PIECE_LENGTH = 1_000_000;
const ANSWER_LIMIT_MS = 30_000;

let frames = 0;

/** Each document gets a locked, hidden web view of its own, and everything of it goes with that view. */
export const pdfRenderer: PdfRenderer = {
  async open(base64, signal) {
    const page = await loadPdfPage();
    // The listener in `openFrame` would miss an abort that happened while the page was loading.
    if (signal.aborted) throw new Error('The document was closed.');
    const { ready, tell, ask } = openFrame(page, signal);
    await ready;
    // 2,500,000 characters go as two pieces of 1,000,000 and one of 500,000, in order, since the
    // viewer simply joins them.
    for (let at = 0; at < base64.length; at += PIECE_LENGTH) {
      tell({ piece: base64.slice(at, at + PIECE_LENGTH) });
    }
    return { pageCount: await ask<number>(), page: (index) => ask<PdfPageImage>(index) };
  },
};

function openFrame(page: { html: string; baseUrl: string }, signal: AbortSignal) {
  const frame = createRef<WebFrameHandle>();
  const waiting = new Map<number, (data: string | null) => void>();
  let questions = READY;
  let hasEnded = false;

  function end(): void {
    // Later questions then fail at once and don't wait for the time limit.
    hasEnded = true;
    unmount();
    for (const answer of waiting.values()) answer(null);
  }

  /** The page posts the question's number, a colon, and JSON that is null after a failure. */
  async function answerTo<T>(question: number): Promise<T> {
    const timer = setTimeout(end, ANSWER_LIMIT_MS);
    const data = hasEnded
      ? null
      : await new Promise<string | null>((resolve) => waiting.set(question, resolve));
    clearTimeout(timer);
    waiting.delete(question);
    const answer: T | null = JSON.parse(data ?? 'null');
    if (answer === null) throw new Error("The document can't be drawn.");
    return answer;
  }

  const tell = (order: ViewerOrder) => frame.current?.postMessage(JSON.stringify(order));

  const unmount = mountOffscreen(
    createElement(WebFrame, {
      ...page,
      key: `pdf-${(frames += 1)}`,
      ref: frame,
      title: 'PDF',
      settings: LOCKED_WEB_FRAME,
      allowNavigation: (url) => url === page.baseUrl || url === 'about:blank',
      // In "3:null" `parseInt` stops at the colon and gives 3. An answer that nobody waits for any
      // more is dropped.
      onMessage: ({ data }) => waiting.get(Number.parseInt(data, 10))?.(data.slice(data.indexOf(':') + 1)),
      onLoadError: end,
      onHttpError: () => {},
      onProcessGone: end,
      onProcessTerminated: end,
    }),
  );
  signal.addEventListener('abort', end);

  return {
    ready: answerTo<true>(READY),
    tell,
    ask<T>(index?: number): Promise<T> {
      // `READY` is 0, so the first real question is 1.
      questions += 1;
      tell({ question: questions, index });
      return answerTo<T>(questions);
    },
  };
}
