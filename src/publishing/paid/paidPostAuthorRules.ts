import { isUuidText } from '../../core/ids';
import { recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { typedYuan, yuanText, yuanToFen } from '../../core/money';
import { type Checked, is } from '../../core/shape';

const MAX_PRICE = 100_000;

const paidWrite = is.record({
  body: is.filled(50_000),
  priceMinor: is.integer(1, MAX_PRICE),
});

/** The paid part of a post, as it's sent. The price is in fen. */
export type PaidContentWrite = Checked<typeof paidWrite>;

/** The paid part as it's typed. The price is in yuan. */
export interface PaidPostDraft {
  enabled: boolean;
  body: string;
  price: string;
}

const typedPrice = (text: string) => yuanToFen(text.trim(), { min: 1, max: MAX_PRICE });

export function paidPostAuthorPrice(text: string): number {
  const priceMinor = typedPrice(text);
  if (priceMinor === null) throw new UserInputError('价格须为0.01至1000元，最多两位小数');
  return priceMinor;
}

export function readPaidPostAuthorWrite(value: unknown): PaidContentWrite {
  const incomplete = () => new UserInputError('请填写付费正文，价格须为0.01至1000元');
  const { body, priceMinor } = paidWrite.require(value, incomplete);
  return { body: body.trim(), priceMinor };
}

/** Whether a post's `paidContent`, as its author reads it, is what was sent. */
export function matchesPaidPostAuthorReadback(readback: unknown, sent?: PaidContentWrite | null): boolean {
  if (!sent) return readback === null || readback === undefined;
  const { offerId, unlocked, priceMinor, protectedBody } = recordOf(readback);
  return (
    isUuidText(offerId) && unlocked === true && priceMinor === sent.priceMinor && protectedBody === sent.body
  );
}

export function paidPostDraftOf(paid?: PaidContentWrite | null): PaidPostDraft {
  return paid
    ? { enabled: true, body: paid.body, price: typedYuan(paid.priceMinor) }
    : { enabled: false, body: '', price: '' };
}

/** Both parts of a paid post in one text, for its author's preview. */
export function paidPostPreview(freeText: string, { body, price }: PaidPostDraft): string {
  const priceMinor = typedPrice(price);
  const label = priceMinor === null ? '价格尚未填写完整' : `标价 ${yuanText(priceMinor)}`;
  return ['免费预览', freeText, '', `以下为付费解锁内容 · ${label}`, body || '尚未填写付费正文'].join('\n');
}
