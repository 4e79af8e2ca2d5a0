import { AndroidMerchantDeliveryIntentSelector } from '../../../management/delivery/AndroidMerchantDeliveryIntentSelector';
import type { Navigate } from '../../../navigation/routes';
import { AndroidAuthoringPreview } from '../../../publishing/actions/AndroidAuthoringPreview';
import { AndroidPublishActions } from '../../../publishing/actions/AndroidPublishActions';
import { activityOfForm } from '../../../publishing/creation/activityForm';
import { AndroidAuthoringRecoveryActions } from '../../../publishing/creation/AndroidAuthoringRecoveryActions';
import { hasTitleAndBody } from '../../../publishing/creation/creationBodies';
import { activityDelivery } from '../../../publishing/creation/deliveryFacts';
import { Card, Notice, SectionTitle } from '../../../ui/widgets';
import { activityDraftPreview } from '../draft/activityDraftPreview';
import { AndroidActivityDraftFields } from '../draft/form/AndroidActivityDraftFields';
import type { ActivityCreation } from './useActivityCreation';

export function ActivityCreationCard({ value, navigate }: { value: ActivityCreation; navigate: Navigate }) {
  const { scopeKey, draft, editable, pricesEditable, local, journal } = value;
  const activity = activityOfForm(draft);
  return (
    <>
      <Notice>社群内活动即时发布；投稿公共广场时才进入平台审核。</Notice>
      <SectionTitle>发布活动</SectionTitle>
      <Card>
        <AndroidActivityDraftFields
          creation
          draft={activity}
          editable={editable}
          pricesEditable={pricesEditable}
          scopeKey={scopeKey}
          onChange={value.edit}
        />
        {pricesEditable ? (
          <AndroidMerchantDeliveryIntentSelector
            {...activityDelivery(activity)}
            value={draft.merchantDeliveryIntent}
            disabled={!editable}
            onChange={value.declare}
          />
        ) : (
          <Notice>当前仅支持发布免费活动；收费及履约结算暂未开放。</Notice>
        )}
        <AndroidAuthoringRecoveryActions
          value={journal}
          kind="activity"
          ownerScreen="manageActivities"
          typed={draft}
          onOpen={(id) => navigate('activityDetail', id)}
          onEnd={(isMade) => void local.clear(isMade)}
          onReset={value.reset}
        />
        <AndroidPublishActions
          scopeKey={scopeKey}
          fingerprint={value.fingerprint}
          local={local}
          hasInput={value.hasInput}
          busy={value.creating}
          submitDisabled={!hasTitleAndBody(draft) || journal.blocked}
          onSave={() => local.save(draft)}
          onSubmit={value.create}
          preview={
            <AndroidAuthoringPreview
              kind="activity"
              scopeKey={scopeKey}
              {...activityDraftPreview(activity)}
            />
          }
        />
      </Card>
    </>
  );
}
