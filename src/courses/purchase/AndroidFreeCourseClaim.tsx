import { StyleSheet, View } from 'react-native';

import { AndroidCourseRefund } from '../refund/AndroidCourseRefund';
import { useAndroidEntitlementConfirmed } from '../stack/courseStackContext';
import type { AcquisitionProps } from './acquisitionProps';
import { androidCourseDiamondContractEnabled } from './courseDiamondFlags';
import { FreeCourseClaim } from './free/FreeCourseClaim';
import { PaidCoursePurchase } from './PaidCoursePurchase';

/** The part of the course page through which a learner gets the course, free or priced. */
export function AndroidFreeCourseClaim(props: AcquisitionProps) {
  const { accountId, token, course } = props;
  const entitlementConfirmed = useAndroidEntitlementConfirmed();

  async function onGranted(): Promise<void> {
    await props.onGranted();
    await entitlementConfirmed();
  }

  if (course.priceMinor === 0) return <FreeCourseClaim {...props} onGranted={onGranted} />;
  return (
    <View style={styles.column}>
      <PaidCoursePurchase {...props} onGranted={onGranted} />
      {androidCourseDiamondContractEnabled && (
        <AndroidCourseRefund accountId={accountId} token={token} courseId={course.id} onGranted={onGranted} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 16 },
});
