import { API_URL } from '../../../../core/api';
import { useLease } from '../../../../core/currentness/useLease';
import { nativeEntityId } from '../../../../core/ids';
import { publishApiOrigin } from '../../../../core/session/publishStorage';
import { useController } from '../../../../core/useController';
import { useLatest } from '../../../../navigation/useLatest';
import { Notice } from '../../../../ui/widgets';
import type { PurchasePanelProps } from '../../acquisitionProps';
import { androidCourseDiamondContractEnabled } from '../../courseDiamondFlags';
import { courseDiamondInteger, courseDiamondUnavailable } from '../courseDiamondReaders';
import { openCourseDiamondPurchase } from '../openCourseDiamondPurchase';
import { CourseDiamondPanelView } from './CourseDiamondPanelView';
import { createCourseDiamondPanel } from './createCourseDiamondPanel';

export interface CourseDiamondPurchaseProps extends PurchasePanelProps {
  resolutionEnabled?: boolean;
}

/** Buys a course with diamonds, or settles an earlier purchase whose outcome is open. */
export function AndroidCourseDiamondPurchase(props: CourseDiamondPurchaseProps) {
  return isForSale(props) ? <CourseDiamondSession {...props} /> : <Notice>{courseDiamondUnavailable}</Notice>;
}

function isForSale({ accountId, course }: PurchasePanelProps): boolean {
  try {
    for (const id of [accountId, course.id, course.communityId]) nativeEntityId(id);
    publishApiOrigin(API_URL);
    return courseDiamondInteger(course.priceMinor, 1);
  } catch {
    return false;
  }
}

function CourseDiamondSession(props: CourseDiamondPurchaseProps) {
  const { accountId, token, course, onRecharge } = props;
  const { recoveryOnly = false, resolutionEnabled = androidCourseDiamondContractEnabled } = props;
  const latest = useLatest(props);
  const { isCurrent } = useLease([accountId, token, course.id, course.communityId, resolutionEnabled]);
  const [, panel] = useController(() => {
    const client = openCourseDiamondPurchase({ accountId, token, course, isCurrent }, { resolutionEnabled });
    const onGranted = () => latest.current.onGranted();
    return createCourseDiamondPanel({
      accountId,
      courseId: course.id,
      client,
      recoveryOnly,
      isCurrent,
      onGranted,
    });
  }, [isCurrent]);
  return <CourseDiamondPanelView panel={panel} onRecharge={onRecharge} />;
}
