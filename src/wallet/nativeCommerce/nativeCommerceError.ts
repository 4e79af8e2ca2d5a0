/** Any failure of a WeChat order. Its text is a sentence for the member. */
export class NativeCommerceError extends Error {
  constructor(message = '微信订单暂时无法确认，请保留原记录，不要重复付款') {
    super(message);
    this.name = 'NativeCommerceError';
  }
}
