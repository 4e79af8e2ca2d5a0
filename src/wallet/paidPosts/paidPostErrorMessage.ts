import { labelFor } from '../../core/labels';
import { verifiedAndroidErrorMessage } from '../../core/messages/mobileErrorMessage';
import { fieldsOf } from '../../core/request/apiError';

const SENTENCES = {
  400: '购买结果还没确认，请核对余额并查看原订单，先不要重复支付。',
  401: '登录已失效，请重新登录；待处理记录会按原账号保留。',
  403: '当前账号无权操作此内容，请联系管理员或社群主。',
  404: '内容或报价已不可用，请返回列表刷新。',
  409: '报价、资格或原记录已变化，请查询原记录；不会自动重新扣钻。',
};

/** What a screen shows when the purchase of a post, or a question about it, failed. */
export function paidPostErrorMessage(error: unknown): string {
  return (
    verifiedAndroidErrorMessage(error) ??
    labelFor(SENTENCES, String(fieldsOf(error).status), '暂时无法确认结果，请查询原记录；不会自动重新扣钻。')
  );
}
