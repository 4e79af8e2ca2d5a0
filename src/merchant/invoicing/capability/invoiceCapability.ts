/*
 * Turns the server's reply about a merchant's invoicing authorisation into a checked value. Null
 * passes through as no capability, and anything else must satisfy both the grant and the time
 * shapes or an error is thrown.
 */
import { isDateTime } from '../../../core/dateTime';
import { isRecord } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { managedCapabilityLabels } from '../managed/managedInvoiceWorkspace';

export const unreadableCapability = refusal('开票授权资料无法核对，请重新查询');

/**
 * Built per merchant so that a reply naming another merchant fails like any malformed one.
 */
const grantOf = (merchantId: string) =>
  is.record({
    merchantProfileId: is.equal(merchantId),
    status: is.keyOf(managedCapabilityLabels),
    authorizationMode: is.oneOf(['TENCENT_AUTOMATIC', 'MANUAL_FALLBACK']),
    ordinaryAuthorized: is.boolean,
    specialAuthorized: is.boolean,
  });

/**
 * Takes null or a UTC time such as 2026-05-01T08:00:00.000Z; an offset like +08:00 or a fourth
 * fraction digit is refused.
 */
const time = is.nullable(
  is.matching(/^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d{1,3})?Z$/).where(isDateTime),
);
const times = is.record({
  securityExpiresAt: time,
  resourceExpiresAt: time,
  lastSyncedAt: time,
  lastSuccessfulSyncAt: time,
});

/** What WeChat's invoicing service lets a merchant do. */
export type InvoiceCapability = Checked<typeof grantOf> & Checked<typeof times>;

export function readInvoiceCapability(value: unknown, merchantId: string): InvoiceCapability | null {
  if (value === null) return null;
  if (!isRecord(value)) throw unreadableCapability();
  // Both shapes read the same object separately, so each failure gets its own sentence.
  return {
    ...grantOf(merchantId).require(value, refusal('开票授权与当前商户不一致或状态无法识别，请重新查询')),
    ...times.require(value, refusal('开票授权同步时间无法核对，请重新查询')),
  };
}
