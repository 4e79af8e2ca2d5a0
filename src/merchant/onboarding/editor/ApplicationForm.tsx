import { useAndroidGestureExclusion } from '../../../navigation/gestureExclusion';
import { AndroidEditorButton } from '../../../ui/pageChrome';
import { ChoiceRow, Outcome } from '../../../ui/widgets';
import type { MerchantApplicationSnapshot } from '../application/applicationSnapshot';
import { requiredActions } from '../application/applicationWrites';
import { BUSINESS_GROUP, PROFILE_GROUP } from '../application/merchantFields';
import { merchantSecureFields } from '../application/merchantSecureFields';
import type { MerchantWriteAction } from '../application/pendingRecord';
import { actionTitles } from './editorQuestions';
import { DraftSwitch, type FormProps } from './formControls';
import { BusinessTab, ProfileTab, SecureTab } from './formTabs';

const TABS = [PROFILE_GROUP, BUSINESS_GROUP, ...new Set(merchantSecureFields.map(({ group }) => group))];

interface ApplicationFormProps extends FormProps {
  snapshot: MerchantApplicationSnapshot;
  dirty: boolean;
  writesOn: boolean;
  tab: string;
  outcome: string;
  onSelectTab: (tab: string) => void;
}

export function ApplicationForm({
  snapshot,
  dirty,
  writesOn,
  tab,
  outcome,
  onSelectTab,
  ...form
}: ApplicationFormProps) {
  const { editor, busy, canSend } = form;
  const keepSwipe = useAndroidGestureExclusion();
  const needsSupplement = snapshot.journey.application?.status === 'supplement_required';

  const buttonFor = (action: MerchantWriteAction, isReady = true) => (
    <AndroidEditorButton
      title={actionTitles[action]}
      variant={action === 'sync' ? 'light' : 'dark'}
      disabled={!canSend || !isReady || !snapshot.actions.includes(requiredActions[action])}
      onPress={() => void editor.execute(action)}
    />
  );

  return (
    <>
      <ChoiceRow
        layout="scrollingChips"
        tone="dark"
        choices={TABS.map((value) => ({ value, label: value === tab ? `当前 · ${value}` : value }))}
        selected={tab}
        disabled={busy}
        onSelect={onSelectTab}
        onTouchStart={keepSwipe}
      />
      {tab === PROFILE_GROUP ? (
        <>
          <ProfileTab {...form} writesOn={writesOn} />
          {buttonFor('profile')}
        </>
      ) : tab === BUSINESS_GROUP ? (
        <BusinessTab {...form} />
      ) : (
        <SecureTab {...form} group={tab} />
      )}
      <DraftSwitch
        editor={editor}
        name="openingIntentConfirmed"
        title="本人为经营者或负责人，确认微信开户意愿"
        disabled={busy}
      />
      {outcome !== '' && <Outcome>{outcome}</Outcome>}
      {buttonFor('save')}
      {buttonFor(needsSupplement ? 'supplement' : 'submit', !dirty)}
      {buttonFor('sync')}
      <AndroidEditorButton
        title="前往微信授权确认"
        variant="light"
        disabled={!canSend || !snapshot.actions.includes('open_provider_authorization')}
        onPress={() => void editor.authorize()}
      />
    </>
  );
}
