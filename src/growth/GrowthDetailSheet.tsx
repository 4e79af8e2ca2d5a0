/*
 * Shows the child records of one row in a sheet over the list. It shares the list's client but
 * checks the right of its own kind again, since access can change while the sheet is open.
 */
import { Notice } from '../ui/widgets';
import type { GrowthScope } from './growthPages';
import { growthReadAccess } from './growthReadAccess';
import { GrowthSheet } from './GrowthSheet';
import type { GrowthReadClient } from './records/createGrowthReadClient';
import { GROWTH_LISTS } from './records/growthLists';
import type { GrowthDetailLink } from './records/growthRecord';
import { useGrowthRecords } from './records/useGrowthRecords';
import { AndroidRedemptionOperations } from './redemption/form/AndroidRedemptionOperations';

interface GrowthDetailSheetProps {
  scope: GrowthScope;
  client: GrowthReadClient;
  link: GrowthDetailLink;
  onClose: () => void;
}

/** The rewards of a period, or the codes of a batch. */
export function GrowthDetailSheet({
  scope,
  client,
  link: { kind, parentId },
  onClose,
}: GrowthDetailSheetProps) {
  const { label, level } = GROWTH_LISTS[kind];
  const isAllowed = growthReadAccess(scope.access, scope.accountId, scope.communityId, level);
  // Without the right the kind is `null`, and the notice below takes the place of the rows.
  const records = useGrowthRecords({ client, kind: isAllowed ? kind : null, parentId });

  // For rewards `aboveRows` is `false`, not `undefined`. `GrowthSheet` compares with `undefined`
  // only, so both kinds get the virtualized page, and rewards simply have nothing above the rows.
  return (
    <GrowthSheet
      title={label}
      backLabel="返回列表"
      testID="growth-detail-sheet"
      aboveRows={
        kind === 'codes' && <AndroidRedemptionOperations {...scope} action="disable" batchId={parentId} />
      }
      onClose={onClose}
    >
      {isAllowed ? records : <Notice danger>查看权限已变化，请重新进入社群</Notice>}
    </GrowthSheet>
  );
}
