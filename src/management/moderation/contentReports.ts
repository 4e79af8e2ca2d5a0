import { isOneOf } from '../../core/json';
import { readEntries } from '../../core/paging/listReply';
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';

const anyText = is.readBy(textOf);

const report = is.record({
  id: is.string,
  status: anyText,
  targetType: anyText,
  targetId: anyText,
  reporterUserId: anyText,
  reason: anyText,
  detail: anyText,
});

export interface ContentReport extends Checked<typeof report> {
  /** Reviewed from here, and not read again since. */
  isHandled?: boolean;
}

export const readContentReports = (reply: unknown) => readEntries(reply, report.read);

export const awaitsReview = ({ status, isHandled }: ContentReport): boolean =>
  !isHandled && isOneOf(['submitted', 'reviewing'], status);

export const REPORT_VERDICTS = [
  {
    title: '驳回举报',
    variant: 'light',
    question: { title: '驳回举报', message: '确认驳回这条举报？提交后将保存处理记录。' },
    body: { decision: 'rejected', action: 'none' },
    done: '举报已处理',
  },
  {
    title: '成立并隐藏',
    variant: 'danger',
    question: {
      title: '隐藏举报内容',
      message: '确认举报成立并隐藏对应内容？仅有处理权限的管理员可以操作。',
    },
    body: { decision: 'resolved', action: 'hide_target' },
    done: '举报成立，违规内容已隐藏并写入审计',
  },
] as const;

export type ReportVerdict = (typeof REPORT_VERDICTS)[number];
