import { LONGEST_TIMER_MS } from '../../core/whenReached';
import type { Clock, OpenPdf, PdfRenderer } from '../../platform/ports';

interface Preview {
  document: Promise<OpenPdf>;
  expiresAt: number;
  drop: () => void;
}

/** `ZtvCoursePdfPreview`. A document is in memory until it's closed or its grant expires. */
export function createPdfPreviewModule(renderer: PdfRenderer, clock: Clock) {
  const previews = new Map<string, Preview>();

  function documentOf(operationId: string): Promise<OpenPdf> {
    const preview = previews.get(operationId);
    if (!preview || clock.now() >= preview.expiresAt)
      throw new Error('The preview is closed or has expired.');
    return preview.document;
  }

  return {
    async open(operationId: string, base64: string, expiresAt: number) {
      const lifetime = expiresAt - clock.now();
      if (previews.has(operationId) || !(lifetime > 0)) throw new Error("The preview can't be opened.");
      const life = new AbortController();
      const timer = clock.setTimeout(drop, Math.min(lifetime, LONGEST_TIMER_MS));
      function drop(): void {
        clock.clearTimeout(timer);
        previews.delete(operationId);
        life.abort();
      }
      previews.set(operationId, { document: renderer.open(base64, life.signal), expiresAt, drop });
      try {
        return { pageCount: (await documentOf(operationId)).pageCount };
      } catch (error) {
        drop();
        throw error;
      }
    },

    async page(operationId: string, index: number) {
      const drawn = await (await documentOf(operationId)).page(index);
      await documentOf(operationId);
      return { page: index, ...drawn };
    },

    async close(operationId: string) {
      previews.get(operationId)?.drop();
      return true;
    },
  };
}
