import { isLowerCaseUuid } from '../../../core/ids';
import { useController } from '../../../core/useController';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import type { GrowthScope } from '../../growthPages';
import { growthReadAccess } from '../../growthReadAccess';
import { openRedemptionClient, type RedemptionPorts } from '../openRedemptionClient';
import { createRedemptionEditor } from './createRedemptionEditor';
import { RedemptionForm } from './RedemptionForm';
import type { RedemptionTask } from './redemptionInput';

export interface AndroidRedemptionOperationsProps extends GrowthScope, Partial<RedemptionTask> {
  ports?: RedemptionPorts;
}

/** The form that creates a batch of codes, or disables one code of a batch. */
export function AndroidRedemptionOperations(props: AndroidRedemptionOperationsProps) {
  const { accountId, token, communityId, access, action = 'create', batchId = '', ports } = props;
  const isAllowed =
    growthReadAccess(access, accountId, communityId, 'growth') &&
    [accountId, communityId].every(isLowerCaseUuid);
  const operator = { accountId, token, communityId, action };
  const [state, editor] = useController(
    () =>
      createRedemptionEditor({ action, batchId }, (isCurrent) =>
        openRedemptionClient({ ...operator, isCurrent }, ports),
      ),
    [
      ...Object.values(operator),
      access?.contextVersion,
      batchId,
      isAllowed,
      ports?.request,
      ports?.storage,
      ports?.isolatedMutationPort,
    ],
  );
  useAndroidLocalBack('manageRedemptions', state.isExpanded, editor.collapse);
  const isUnsent = state.isEdited || state.preview !== null;
  useAndroidPendingChanges('manageRedemptions', isUnsent, editor.discard, state.busy);

  return isAllowed && <RedemptionForm state={state} editor={editor} communityId={communityId} />;
}
