// The page of export.ts: the export control alone.
import { createRoot } from 'react-dom/client';

import { AndroidDataExportControl } from '../src/management/export/AndroidDataExportControl';
import type { ExportIdentity } from '../src/management/export/createExportControl';
import { DialogHost } from '../src/ui/DialogHost';

declare global {
  interface Window {
    showExport(identity: ExportIdentity): void;
  }
}

window.showExport = (identity) =>
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <>
      <AndroidDataExportControl {...identity} />
      <DialogHost />
    </>,
  );
