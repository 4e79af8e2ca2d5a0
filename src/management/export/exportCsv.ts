import { BYTE_ORDER_MARK, csvLine } from '../../core/csv';
import { nativeEntityId } from '../../core/ids';
import { isKeyOf, recordOf } from '../../core/json';
import { letScreenDraw } from '../../core/letScreenDraw';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { lengthOf } from '../../core/textPieces';
import { systemClock } from '../../platform/clock';
import { EXPORT_TABLES } from './exportTables';
import { type DataExportKind, incompleteExport } from './exportTarget';

const SLICE_MS = 30;
const LINES_IN_PIECE = 500;

export interface DataExportCsv {
  /** Pieces of whole lines. Making one string of a long file would freeze the screen. */
  csv: string[];
  /** The rows below the header. */
  count: number;
}

/**
 * The file for the server's rows; one bad row refuses them all. A long list takes seconds, so the work is cut
 * into slices between which the screen can draw. `check` throws there once nobody waits for the file.
 */
export async function exportCsv(
  kind: DataExportKind,
  rows: unknown,
  check = () => {},
): Promise<DataExportCsv> {
  if (!isKeyOf(EXPORT_TABLES, kind)) throw incompleteExport();
  const { idField, maxRows, maxLength, headers, cellsOf } = EXPORT_TABLES[kind];
  if (!Array.isArray(rows) || rows.length > maxRows) throw incompleteExport();

  const csv = [BYTE_ORDER_MARK + csvLine(headers)];
  const lines: string[] = [];
  const seen = new Set<string>();
  let sliceEndsAt = systemClock.now() + SLICE_MS;
  for (const row of rows) {
    if (lines.length === LINES_IN_PIECE) csv.push(lines.splice(0).join(''));
    if (systemClock.now() > sliceEndsAt) {
      await letScreenDraw();
      check();
      sliceEndsAt = systemClock.now() + SLICE_MS;
    }
    const id = recordOf(row)[idField];
    if (typeof id !== 'string' || seen.has(id)) throw incompleteExport();
    seen.add(nativeEntityId(id));
    lines.push(`\r\n${csvLine(cellsOf(row))}`);
  }
  csv.push(lines.join(''));
  if (lengthOf(csv) > maxLength) throw new NonpaymentInputError('资料较多，暂时无法在手机导出，请使用网页版');
  return { csv, count: rows.length };
}
