import { Asset } from 'expo-asset';

import { http } from '../http';
import source from './pdfPage.generated.html';

/** The page that draws PDFs. It's an asset, since the library in it would take a third of the bytecode. */
export async function loadPdfPage(): Promise<{ html: string; baseUrl: string }> {
  const { localUri, uri } = await Asset.fromModule(source).downloadAsync();
  const response = await http.fetch(localUri ?? uri);
  return { html: await response.text(), baseUrl: 'https://pdf.invalid/' };
}
