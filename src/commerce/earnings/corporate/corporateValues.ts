import { isIsoDateTime } from '../../../core/dateTime';
import { isDigest, isUuidText, isUuidV4, isWithdrawalKey } from '../../../core/ids';
import { UserInputError } from '../../../core/messages/inputErrors';
import { yuanToFen } from '../../../core/money';
import { is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { maximumInvoiceBytes } from '../../documents/validateInvoiceBytes';
import { anyRecord, readerOf } from '../records/refusals';

export const CORPORATE_INCOMPLETE = '企业提现信息不完整，请重新读取';

export const corporateObject = readerOf(anyRecord, CORPORATE_INCOMPLETE);
export const corporateId = readerOf(is.either(isUuidText), '企业提现记录标识无效');
export const corporateAmount = readerOf(is.integer(10_000), '企业提现最低申请金额为100元');
export const corporateKey = readerOf(is.either(isWithdrawalKey), '原申请标识无效，请保留记录并联系支持');

/** The id of an upload, which the phone chooses and the document keeps. */
export const corporateAttempt = (value: unknown): string =>
  readerOf(is.either(isUuidV4), '上传原请求必须使用安全UUIDv4')(corporateId(value));

export const corporateText = readerOf(
  is.text(1, 500).where((text) => isFilledText(text) && !/[^ -\uffff]/.test(text)),
  CORPORATE_INCOMPLETE,
);

export const corporateTime = (value: unknown): string =>
  readerOf(is.either(isIsoDateTime), '企业提现日期待确认')(corporateText(value));

export const invoiceSize = is.integer(5, maximumInvoiceBytes);
export const sha256Text = is.either(isDigest);

export function corporateYuan(text: string): number {
  const minor = yuanToFen(text, { digits: 13 });
  if (minor === null) throw new UserInputError('请输入最多两位小数的提现金额');
  return corporateAmount(minor);
}
