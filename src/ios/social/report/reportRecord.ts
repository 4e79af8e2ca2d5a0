import { dottedCodePoints } from '../../../core/journal/keySpellings';
import { parseJsonRecord } from '../../../core/json';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';

export const unresolvedReportMessage =
  '这次举报的结果尚未确认，原记录和说明已保留；请联系平台核实，不要重复提交。';

const MESSAGES = {
  unconfirmed: unresolvedReportMessage,
  not_sent: '本次举报未送出，说明已保留；请重新打开举报页核对后再提交。',
  storage: '本机举报记录暂时无法核对，请保留说明并稍后重新打开；不会重复提交。',
};

/** Its message is the sentence to show. */
export class ReportSubmissionStateError extends Error {
  readonly kind: keyof typeof MESSAGES;
  readonly record: ReportSubmissionRecord | null;

  constructor(kind: keyof typeof MESSAGES, record: ReportSubmissionRecord | null = null) {
    super(MESSAGES[kind]);
    this.kind = kind;
    this.record = record;
  }
}

const MAX_LENGTH = 120_000;
const unusable = () => new ReportSubmissionStateError('storage');

const reportScope = is.record({
  api: is.text(1, 2048),
  accountId: is.text(1, 2048),
  postId: is.text(1, 2048),
});
export type ReportScope = Checked<typeof reportScope>;

const recordOf = ({ api, accountId, postId }: ReportScope) =>
  is
    .record({
      api: is.equal(api),
      accountId: is.equal(accountId),
      postId: is.equal(postId),
      version: is.equal(1),
      attemptId: is.text(1, Infinity),
      phase: is.oneOf(['prepared', 'submitted', 'not_sent', 'rejected', 'confirmed']),
      detail: isFilledText,
      receiptId: is.nullable(is.text(1, Infinity)),
    })
    .where(({ phase, receiptId }) => (phase === 'confirmed') === (receiptId !== null));
export type ReportSubmissionRecord = Checked<typeof recordOf>;

/** The last report of one post by one account. It's never deleted, and a damaged one stays as it is. */
export function openReportRecord(given: ReportScope) {
  const scope = reportScope.require(given, unusable);
  const key = `ztv_report_submission_v1_${dottedCodePoints(JSON.stringify(scope))}`;
  const shape = recordOf(scope);
  const fail = (): never => {
    throw unusable();
  };
  const bounded = (text: string) => (text.length <= MAX_LENGTH ? text : fail());
  return {
    key,
    async read(): Promise<ReportSubmissionRecord | null> {
      const text = await securePaymentStorage.read(key).catch(fail);
      return text === null ? null : shape.require(parseJsonRecord(bounded(text)), unusable);
    },
    async write(record: ReportSubmissionRecord): Promise<void> {
      await securePaymentStorage
        .write(key, bounded(JSON.stringify(shape.require(record, unusable))))
        .catch(fail);
    },
  };
}
