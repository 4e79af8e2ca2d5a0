/*
 * Turns a failure kind into an `Error` with a fixed Chinese sentence as its message, so that
 * throwers name only the kind.
 */
import { isKeyOf } from '../../../core/json';

const SENTENCES = {
  unavailable: '课程钻石购买暂不可用，请稍后再试',
  recovery: '原课程购买查询暂不可用，记录已保留，请勿重复付款',
  quote: '课程报价暂时无法确认，请重新获取',
  expired: '课程报价已过期，请重新获取后确认',
  receipt: '原课程购买结果暂时无法确认，请保留记录继续查询',
  stored: '本机课程购买记录无法读取，请先核对原记录，不要重复付款',
  existing: '已保留原课程购买记录，请查询原单，不要重复付款',
  account: '当前登录身份未能确认，请重新登录后查询',
  retired: '账号或页面已变化，原购买记录已保留',
  resolution: '暂时无法确认这次购买的处理结果，请保留购买记录并稍后重试',
  rights: '最新课程权益或正式钻石余额尚未确认，请重新查询后再决定是否购买',
};

export type CourseDiamondErrorKind = keyof typeof SENTENCES;

/** A refusal of the validators or of the keyed journal. */
export class CourseDiamondError extends Error {
  constructor(readonly kind: CourseDiamondErrorKind) {
    // A kind outside the table, which only unchecked code could pass, gets the sentence for
    // `stored`.
    super(isKeyOf(SENTENCES, kind) ? SENTENCES[kind] : SENTENCES.stored);
  }
}
