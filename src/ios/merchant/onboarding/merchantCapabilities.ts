/*
 * Reads which payment routes a community has and decides whether direct WeChat payment in the iOS
 * app may be offered. Reading checks only the envelope: the community, the policy flags and that
 * the routes form a list. The routes themselves are judged later, in directAppPaymentEnabled, so
 * an unsuitable one is passed over without spoiling the others.
 */
import { areDistinct } from '../../../core/areDistinct';
import { fault } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { type MerchantContext, merchantRequest } from './merchantAccess';
import type { MerchantJourney } from './merchantJourney';

export interface MerchantCapabilitiesReply {
  communityId: string;
  routes: unknown[];
}

const unconfirmed = fault('商户收款能力尚未确认，请稍后刷新');

export const checkedCapabilities = (reply: unknown, communityId: string): MerchantCapabilitiesReply =>
  is
    .record({
      communityId: is.equal(communityId),
      routes: is.list(is.readBy(recordOf)),
      policy: is.record({
        productionFailClosed: is.equal(true),
        providerApprovalIsAuthoritative: is.equal(true),
      }),
    })
    .require(reply, unconfirmed);

export async function readMerchantCapabilities(context: MerchantContext, signal: AbortSignal) {
  const path = `/merchant-payment-capabilities/communities/${encodeURIComponent(context.communityId)}`;
  const reply = await merchantRequest(context, path, signal);
  // A reply that arrives after cancellation is dropped, even if it is valid.
  if (signal.aborted) throw unconfirmed();
  return checkedCapabilities(reply, context.communityId);
}

/**
 * One route must meet all of these at once. Terminals ["android", "ios"] pass, while ["ios",
 * "ios"] fails for the duplicate and ["android"] for lacking iOS.
 */
const directAppRoute = is.record({
  channel: is.equal('wechat'),
  mode: is.equal('wechat_partner'),
  status: is.equal('approved'),
  capabilityVersion: is.readBy(Boolean).where(Boolean),
  approvalSource: is.string.where((source) => source !== '' && source !== 'mock'),
  enabledProducts: is.list(is.string).where((products) => products.includes('app')),
  appAuthorizedTerminals: is
    .list(is.oneOf(['android', 'ios', 'harmonyos']))
    .where((terminals) => areDistinct(terminals) && terminals.includes('ios')),
});

/** An active merchant is never enough: WeChat must have approved this very one for the iOS app. */
export function directAppPaymentEnabled(
  capabilities: MerchantCapabilitiesReply | null,
  journey: MerchantJourney | null,
): boolean {
  // Missing capabilities also end here, since undefined can't equal the journey's community.
  if (!journey || capabilities?.communityId !== journey.communityId) return false;
  const { merchantProfile: profile, providerApplication } = journey;
  const { application, route } = providerApplication;
  // The merchant number must be present before it is compared; otherwise a profile and an
  // application that both lack one would count as matching.
  return (
    profile?.status === 'active' &&
    !!profile.externalMerchantNo &&
    application?.status === 'approved' &&
    application.externalMerchantAccountReference === profile.externalMerchantNo &&
    route?.environment === 'production' &&
    route.status === 'ready' &&
    capabilities.routes.some((offered) => directAppRoute.read(offered))
  );
}
