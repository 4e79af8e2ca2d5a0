import { BYTE_ORDER_MARK, csvLine } from '../../../core/csv';
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';

const MAX_ROWS = 50_000;
const MAX_LENGTH = 10_485_760;

const COLUMNS = {
  registrationId: '报名编号',
  attendeeName: '姓名',
  attendeePhone: '手机号',
  ticketName: '票种',
  status: '状态',
  amountMinor: '金额（分）',
  formAnswers: '报名资料',
  checkedInAt: '签到时间',
  createdAt: '报名时间',
};

function cellOf(name: string, value: unknown): string {
  if (name === 'formAnswers') return JSON.stringify(value) ?? '';
  if (value === undefined || value === null) return '';
  return typeof value === 'string' ? value : JSON.stringify(value);
}

function lineOf(entry: unknown): string {
  const row = recordOf(entry);
  ensure(
    ![row.registrationId, row.attendeeName, row.attendeePhone].some((text) => typeof text !== 'string'),
    '报名导出数据格式不正确',
  );
  return csvLine(Object.keys(COLUMNS).map((name) => cellOf(name, row[name])));
}

export function activityRegistrationCsv(reply: unknown): string {
  ensure(Array.isArray(reply) && reply.length <= MAX_ROWS, '导出数据过多或格式不正确');
  const text = BYTE_ORDER_MARK + [csvLine(Object.values(COLUMNS)), ...reply.map(lineOf)].join('\r\n');
  ensure(text.length <= MAX_LENGTH, '导出文件过大，请缩小范围');
  return text;
}
