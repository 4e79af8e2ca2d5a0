/*
 * Shows the merchant refund panel in a screen whose pull-to-refresh is worked by the panel itself.
 * The panel hands a refresh handle up through onRefreshChange, and the screen reads the spinner's
 * state from it and calls it on a pull.
 */
import { useState } from 'react';

import { shutFlag } from '../../../../core/release/shutFlag';
import { IOSMerchantRefunds } from '../../../../ios/merchant/refunds/IOSMerchantRefunds';
import type { RefreshHandle } from '../../../../merchant/refunds/course/CourseDiamondRefundReviewPanel';
import { Screen } from '../../../../ui/widgets';
import type { SceneInputs } from '../../iosScreen';

export function MerchantRefundsBench(inputs: SceneInputs & { recoveryEnabled?: boolean }) {
  const { token, accountId, communityId, entityId, navigate, recoveryEnabled } = inputs;
  // Null until the panel reports a handle; a pull before that does nothing.
  const [handle, setHandle] = useState<RefreshHandle | null>(null);
  // An entityId from the address takes the place of the scene's community in the scope.
  return (
    <Screen refreshing={handle?.refreshing} onRefresh={() => handle?.refresh()}>
      <IOSMerchantRefunds
        scope={{ token, accountId, communityId: entityId ?? communityId }}
        enabled={shutFlag('refundDecisionsEnabled')()}
        recoveryEnabled={recoveryEnabled}
        onRefreshChange={setHandle}
        onClose={() => navigate('account')}
      />
    </Screen>
  );
}
