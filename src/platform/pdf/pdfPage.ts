import { Asset } from 'expo-asset';
import { File } from 'expo-file-system';

import source from './pdfPage.generated.html';

/** The page that draws PDFs. It's an asset, since the library in it would take a third of the bytecode. */
export async function loadPdfPage(): Promise<{ html: string; baseUrl: string }> {
  const { localUri, uri } = await Asset.fromModule(source).downloadAsync();
  // The phone's `TextDecoder` is a script, and would hold the app up for megabytes at each turn of a page.
  return { html: await new File(localUri ?? uri).text(), baseUrl: 'https://pdf.invalid/' };
}
