import { shutFlag } from '../../../../core/release/shutFlag';
import { IOSMerchantInvoices } from '../../../../ios/merchant/invoices/IOSMerchantInvoices';
import { IOSMerchantOperations } from '../../../../ios/merchant/operations/IOSMerchantOperations';
import { Screen } from '../../../../ui/widgets';
import type { SceneInputs } from '../../iosScreen';

const scopeOf = ({ token, accountId, communityId, entityId }: SceneInputs) => ({
  token,
  accountId,
  communityId: entityId ?? communityId,
});

export function MerchantOperationsBench(inputs: SceneInputs) {
  return (
    <Screen>
      <IOSMerchantOperations scope={scopeOf(inputs)} />
    </Screen>
  );
}

export function MerchantInvoicesBench(inputs: SceneInputs) {
  return (
    <Screen>
      <IOSMerchantInvoices scope={scopeOf(inputs)} enabled={shutFlag('merchantInvoiceWritesEnabled')()} />
    </Screen>
  );
}
