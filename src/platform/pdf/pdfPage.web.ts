/*
 * Fetches the page that draws PDFs as text.
 */
import source from './pdfPage.generated.html';

export async function loadPdfPage(): Promise<{ html: string; baseUrl: string }> {
  const response = await fetch(String(source));
  // `fetch` resolves for a 404 too, whose text would otherwise pass for the page.
  if (!response.ok) throw new Error("The page that draws PDFs didn't load.");
  return { html: await response.text(), baseUrl: location.origin };
}
