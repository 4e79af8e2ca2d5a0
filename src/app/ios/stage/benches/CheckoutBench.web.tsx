import { useOptionalProviderPayments } from '../../../../ios/checkout/hosted/useProviderPayments';
import { useIOSDiamondMarketplace } from '../../../../ios/checkout/marketplace/IOSDiamondMarketplaceProvider';
import { Notice, RecordCard, Screen, SpacedButton } from '../../../../ui/widgets';

/** What the hosted checkout and the marketplace offer, which no screen shows. */
export function CheckoutBench() {
  const payments = useOptionalProviderPayments();
  const { packs, prices, error } = useIOSDiamondMarketplace();
  const offers = packs.map(({ name, iosProductId }) => `${name} · ${prices.get(iosProductId) ?? '—'}`);
  return (
    <Screen>
      <RecordCard title="marketplace" lines={error ? [...offers, error] : offers} />
      {payments ? (
        <>
          <RecordCard title="hosted checkout" lines={[`pending: ${payments.pending?.orderId ?? 'none'}`]} />
          <SpacedButton
            title="retryPendingProviderPayment"
            onPress={() => void payments.retryPendingProviderPayment().catch(() => {})}
          />
        </>
      ) : (
        <Notice>The hosted checkout is only there under #ios-open.</Notice>
      )}
    </Screen>
  );
}
