import { isIsoDateTime } from '../../core/dateTime';
import { isRecord } from '../../core/json';
import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { yuanText } from '../../core/money';
import { is, type Shape } from '../../core/shape';
import { type DataExportKind, incompleteExport } from './exportTarget';

/** One sort of export: its limits, its columns, and how a row of the server fills them. */
export interface ExportTable {
  idField: string;
  maxRows: number;
  /** In UTF-16 units, for the whole file. */
  maxLength: number;
  headers: string[];
  cellsOf: (row: unknown) => string[];
}

const MIB = 1024 * 1024;
const SEPARATOR = ' | ';

const ROLES = { owner: '社群主', admin: '管理员', member: '成员', creator: '讲师', promoter: '推广员' };
const MEMBER_STATUSES = { active: '正常', expired: '已到期', blacklisted: '已拉黑', left: '已退出' };
const ACCESS_STATUSES = { active: '有效', expired: '已过期', revoked: '已撤销', blocked: '已暂停学习' };
const SOURCES = {
  standalone_purchase: '单独购买',
  community_benefit: '社群附赠',
  redemption: '兑换码',
  trial: '试学',
  admin_grant: '平台发放',
};

const text = is.text(0, 200_000);
const time = text.where(isIsoDateTime);
const count = is.integer(0);
const wechat = { wechatMiniBound: is.boolean, wechatMiniOpenIds: is.list(text) };
const isPercent = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && value <= 100;
const isAnswers = (value: unknown): value is Record<string, string> =>
  isRecord(value) && Object.values(value).every((answer) => text.read(answer) !== null);

interface WechatIds {
  wechatMiniBound: boolean;
  wechatMiniOpenIds: string[];
}

const openIds = ({ wechatMiniOpenIds }: WechatIds) => wechatMiniOpenIds.join(SEPARATOR);

function columns<Row extends WechatIds>(shape: Shape<Row>, byHeader: Record<string, (row: Row) => string>) {
  const coherent = shape.where((row) => row.wechatMiniBound === row.wechatMiniOpenIds.length > 0);
  const cells = Object.values(byHeader);
  return {
    headers: Object.keys(byHeader),
    cellsOf(row: unknown): string[] {
      const checked = coherent.require(row, incompleteExport);
      return cells.map((cell) => cell(checked));
    },
  };
}

const member = is.record({
  userId: text,
  nickname: text,
  phoneCountryCode: text,
  phone: text,
  role: is.keyOf(ROLES),
  joinedAt: time,
  expiresAt: is.nullable(time),
  status: is.keyOf(MEMBER_STATUSES),
  ...wechat,
});

const registration = is.record({
  registrationId: text,
  attendeeName: text,
  attendeePhone: text,
  ticketName: text,
  status: text,
  amountMinor: count,
  formAnswers: isAnswers,
  checkedInAt: is.nullable(time),
  createdAt: time,
  ...wechat,
});

const learner = is
  .record({
    publicId: text.where((id) => id !== ''),
    nickname: text,
    accessStatus: is.keyOf(ACCESS_STATUSES),
    entitlementSources: is.list(is.keyOf(SOURCES)),
    entitlementStartsAt: time,
    entitlementExpiresAt: is.nullable(time),
    completedLessons: count,
    lessonCount: count,
    progressPercent: isPercent,
    accumulatedSeconds: count,
    lastLearnedAt: is.nullable(time),
    suspiciousEventCount: count,
    blockReason: is.nullable(text),
    ...wechat,
  })
  .where(({ completedLessons, lessonCount }) => completedLessons <= lessonCount);

export const EXPORT_TABLES: Record<DataExportKind, ExportTable> = {
  members: {
    idField: 'userId',
    maxRows: 50_000,
    maxLength: 10 * MIB,
    ...columns(member, {
      用户ID: (row) => row.userId,
      昵称: (row) => row.nickname,
      国家码: (row) => row.phoneCountryCode,
      手机号: (row) => row.phone,
      身份: (row) => ROLES[row.role],
      加入时间: (row) => row.joinedAt,
      到期时间: (row) => row.expiresAt ?? '',
      状态: (row) => MEMBER_STATUSES[row.status],
      微信小程序已绑定: (row) => (row.wechatMiniBound ? '是' : '否'),
      OpenID: openIds,
    }),
  },
  registrations: {
    idField: 'registrationId',
    maxRows: 50_000,
    maxLength: 10 * MIB,
    ...columns(registration, {
      报名ID: (row) => row.registrationId,
      姓名: (row) => row.attendeeName,
      手机号: (row) => row.attendeePhone,
      微信OpenID: openIds,
      票种: (row) => row.ticketName,
      状态: (row) => androidStatusLabel('registration', row.status),
      '实付金额(元)': (row) => yuanText(row.amountMinor).slice(1),
      签到时间: (row) => row.checkedInAt ?? '',
      报名时间: (row) => row.createdAt,
      附加表单: (row) => JSON.stringify(row.formAnswers),
    }),
  },
  learners: {
    idField: 'userId',
    maxRows: 20_000,
    maxLength: 4 * MIB,
    ...columns(learner, {
      Zentrova通行证: (row) => row.publicId,
      昵称: (row) => row.nickname,
      学员状态: (row) => ACCESS_STATUSES[row.accessStatus],
      权益来源: (row) => row.entitlementSources.map((source) => SOURCES[source]).join(SEPARATOR),
      权益开始时间: (row) => row.entitlementStartsAt,
      权益有效期至: (row) => row.entitlementExpiresAt ?? '长期有效',
      完成课时: (row) => String(row.completedLessons),
      课程课时: (row) => String(row.lessonCount),
      学习进度: (row) => `${row.progressPercent}%`,
      累计学习秒数: (row) => String(row.accumulatedSeconds),
      最近学习时间: (row) => row.lastLearnedAt ?? '未开始',
      异常次数: (row) => String(row.suspiciousEventCount),
      暂停原因: (row) => row.blockReason ?? '',
      微信OpenID: openIds,
    }),
  },
};
