import type { ActivityDraft } from '../../activities/manage/draft/activityDraft';
import { activityDraftPreview } from '../../activities/manage/draft/activityDraftPreview';
import { AndroidActivityDraftFields } from '../../activities/manage/draft/form/AndroidActivityDraftFields';
import { AndroidActivityPosterChooser } from '../../activities/manage/poster/AndroidActivityPosterChooser';
import { AndroidMerchantDeliveryIntentSelector } from '../../management/delivery/AndroidMerchantDeliveryIntentSelector';
import { AndroidFlatSection } from '../../ui/pageChrome';
import { Notice } from '../../ui/widgets';
import { PublishFormActions } from '../form/PublishFormActions';
import { activityOfForm, changedActivityForm } from './activityForm';
import { AndroidAuthoringRecoveryActions } from './AndroidAuthoringRecoveryActions';
import { hasTitleAndBody } from './creationBodies';
import { activityDelivery } from './deliveryFacts';
import type { QuickSectionProps } from './useQuickCreation';

export function ActivitySection({ form, quick }: QuickSectionProps) {
  const { accountId, token, communityId, scopeKey, fields, pricesEditable } = form;
  const { creation, locked, posterBusy } = quick;
  const activity = activityOfForm(fields);

  function updateActivityDraft(changes: Partial<ActivityDraft>): void {
    if (!locked) form.change((typed) => changedActivityForm(typed, changes));
  }

  return (
    <AndroidFlatSection>
      <AndroidActivityDraftFields
        creation
        draft={activity}
        editable={!locked && !posterBusy}
        pricesEditable={pricesEditable}
        scopeKey={scopeKey}
        onChange={updateActivityDraft}
        posterControl={
          <AndroidActivityPosterChooser
            {...{ accountId, token, communityId, scopeKey }}
            value={activity.posterUrl}
            disabled={locked || creation.blocked}
            onChange={(posterUrl) => updateActivityDraft({ posterUrl })}
            onBusy={quick.setPosterBusy}
          />
        }
      />
      {pricesEditable ? (
        <AndroidMerchantDeliveryIntentSelector
          {...activityDelivery(activity)}
          value={fields.merchantDeliveryIntent}
          onChange={(merchantDeliveryIntent) => form.change({ merchantDeliveryIntent })}
        />
      ) : (
        <Notice>当前仅支持发布免费活动；收费功能暂未开放。</Notice>
      )}
      <Notice>创建活动不会自动投稿广场，需另行确认。</Notice>
      <AndroidAuthoringRecoveryActions
        value={creation}
        kind="activity"
        typed={fields}
        onOpen={(id) => form.navigate('activityDetail', id)}
        onEnd={(isMade) => void form.local.clear(isMade)}
        onReset={form.resetEditor}
      />
      <PublishFormActions
        form={form}
        busy={posterBusy}
        submitDisabled={!hasTitleAndBody(fields) || creation.blocked}
        onSubmit={quick.publishActivity}
        preview={activityDraftPreview(activity)}
      />
    </AndroidFlatSection>
  );
}
