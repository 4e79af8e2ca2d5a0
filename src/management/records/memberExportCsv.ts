/*
 * Checks an unknown reply and renders it as CSV text with a byte order mark, a header and CRLF
 * line ends. One bad row rejects the whole export, so no partial text comes out. Cells pass
 * through `csvCell`, after an apostrophe is put before a leading tab or line end.
 */
import { areDistinct } from '../../core/areDistinct';
import { BYTE_ORDER_MARK, csvCell } from '../../core/csv';
import { isDateTime } from '../../core/dateTime';
import { type Checked, is } from '../../core/shape';
import { ROLE_LABELS } from '../reports/auditChanges';

const MAX_ROWS = 50_000;
/**
 * Counted in UTF-16 units of the finished text, not in bytes: a character such as 字 counts as one
 * but takes three bytes in UTF-8.
 */
const MAX_LENGTH = 10 * 2 ** 20;
const HEADER = ['用户ID', '昵称', '电话区号', '手机号', '角色', '加入时间', '到期时间', '状态'];
const STATUSES = { active: '有效', expired: '已到期', blacklisted: '已拉黑', left: '已退出' };

const cellText = (min: number, max: number) => is.text(min, max).where((text) => !text.includes('\0'));

const exportRow = is.record({
  userId: cellText(1, 512),
  nickname: cellText(0, 4096),
  phoneCountryCode: cellText(0, 16),
  phone: cellText(0, 64),
  role: is.keyOf(ROLE_LABELS),
  status: is.keyOf(STATUSES),
  joinedAt: isDateTime,
  expiresAt: is.nullable(isDateTime),
});
export type MemberExportRow = Checked<typeof exportRow>;

/**
 * IDs that differ in case alone count as duplicates: `a` and `A` together fail.
 */
const exportRows = is
  .list(exportRow)
  .where((rows) => areDistinct(rows.map(({ userId }) => userId.toLowerCase())));

/**
 * The order must match `HEADER`, since nothing else ties a cell to its column.
 */
const cellsOf = (row: MemberExportRow) => [
  row.userId,
  row.nickname,
  row.phoneCountryCode,
  row.phone,
  ROLE_LABELS[row.role],
  row.joinedAt,
  row.expiresAt ?? '',
  STATUSES[row.status],
];

// Some spreadsheets also take a leading tab or line end for the start of a formula.
const lineOf = (cells: string[]) => cells.map((text) => csvCell(text.replace(/^[\t\r\n]/, "'$&"))).join(',');

export function memberExportCsv(rows: unknown): string {
  // The row limit comes first, so an oversized reply is refused before its rows are checked.
  if (!Array.isArray(rows) || rows.length > MAX_ROWS) throw new Error('导出记录过多或格式不正确');
  const members = exportRows.require(rows, () => new Error('成员导出数据格式不正确'));
  const text = BYTE_ORDER_MARK + [HEADER, ...members.map(cellsOf)].map(lineOf).join('\r\n');
  if (text.length > MAX_LENGTH) throw new Error('导出文件过大，请联系管理员缩小范围');
  return text;
}
