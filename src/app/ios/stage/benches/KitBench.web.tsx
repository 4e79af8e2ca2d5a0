import { Screen } from '../../../../ui/ios/kit/Screen';
import { IOSKitWidgets } from '../../../gallery/IOSKitPage.web';

/** The gallery's iOS widgets inside a scene, whose bar takes over the header's title. */
export function KitBench() {
  return (
    <Screen>
      <IOSKitWidgets />
    </Screen>
  );
}
