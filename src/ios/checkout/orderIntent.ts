import { fault } from '../../core/ensure';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

const mayBeText = is.optional(is.nullable(is.string));

const orderIntent = is.record({
  order: is.record({ id: isFilledText }),
  payment: is.record({
    id: isFilledText,
    channel: isFilledText,
    /** What an app store needs. A hosted checkout's own payload comes when it's prepared. */
    clientPayload: is.optional(
      is.nullable(
        is.record({ productId: mayBeText, appAccountToken: mayBeText, obfuscatedAccountId: mayBeText }),
      ),
    ),
    developmentConfirmToken: mayBeText,
  }),
});

/** A new order, with the payment that the server opened for it. */
export type OrderIntent = Checked<typeof orderIntent>;

export const readOrderIntent = (reply: unknown): OrderIntent =>
  orderIntent.require(reply, fault('订单信息不完整，请查看原订单'));
