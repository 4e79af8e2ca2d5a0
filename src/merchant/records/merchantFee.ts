import { nativeEntityId } from '../../core/ids';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { merchantMinor, merchantRecord } from './merchantFields';

/** What the platform charged for a sale, in fen, and what refunds have taken back of it. */
export interface MerchantFeeRow {
  id: string;
  gross: number;
  reversed: number;
  net: number;
  currency: 'CNY';
}

export function merchantFee(reply: unknown): MerchantFeeRow {
  const { id, grossFeeMinor, reversedFeeMinor, netFeeMinor, currency } = merchantRecord(reply);
  const gross = merchantMinor(grossFeeMinor);
  const reversed = merchantMinor(reversedFeeMinor);
  const net = merchantMinor(netFeeMinor);
  if (currency !== 'CNY' || net !== gross - reversed)
    throw new NonpaymentInputError('服务费金额暂时无法核对');
  return { id: nativeEntityId(id), gross, reversed, net, currency };
}
