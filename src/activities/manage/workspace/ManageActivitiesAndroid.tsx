import { StyleSheet, View } from 'react-native';

import { apiRequest } from '../../../core/api';
import { mobileUserCopy } from '../../../core/messages/mobileErrorMessage';
import { useOptionalFullSandboxAcceptance } from '../../../core/release/useOptionalFullSandboxAcceptance';
import { isFilledText } from '../../../core/text';
import { useController } from '../../../core/useController';
import type { AppScreen } from '../../../navigation/routes';
import { SceneLayer } from '../../../navigation/SceneLayer';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { Button, Header, Notice, Outcome, Screen } from '../../../ui/widgets';
import { ActivityCreationCard } from '../creation/ActivityCreationCard';
import { useActivityCreation } from '../creation/useActivityCreation';
import { AndroidActivityRecapEditor } from '../recap/AndroidActivityRecapEditor';
import { ActivityCard } from './ActivityCard';
import { activityListRows } from './activityListRows';
import { createActivityWorkspace } from './createActivityWorkspace';
import { activityManagementScrollKey } from './managedActivities';
import { RegistrationHead, registrationRows } from './registrationRows';
import { holdsInput, isEditing, liveActivity, type WorkspaceState } from './workspaceState';

export interface ManageActivitiesProps {
  accountId: string;
  token: string;
  communityId: string;
  contextVersion: string;
  commerceFeaturesEnabled?: boolean;
  acceptanceSandbox?: boolean;
  navigate: (screen: AppScreen, entityId?: string) => void;
}

/** The activities of a community for their organisers. Another account, session or right starts it afresh. */
export function ManageActivitiesAndroid(props: ManageActivitiesProps) {
  const { accountId, token, communityId, contextVersion } = props;
  const key = useOpaqueRenderKey([accountId, token, communityId, contextVersion].join(':'));
  return <ManageActivitiesForm key={key} {...props} />;
}
export { ManageActivitiesAndroid as ManageActivitiesScreen };

function headingOf({ selected, registrationsOpen }: WorkspaceState) {
  if (!selected) return { title: '活动经营管理', back: '返回' };
  if (registrationsOpen) return { title: '报名与签到记录', back: '返回活动详情' };
  return { title: '活动经营详情', back: '返回活动列表' };
}

function ManageActivitiesForm(props: ManageActivitiesProps) {
  const { accountId, token, communityId, contextVersion, navigate } = props;
  const { commerceFeaturesEnabled = false, acceptanceSandbox = false } = props;
  const owner = { accountId, token, communityId };
  const acceptance = useOptionalFullSandboxAcceptance();
  const [state, workspace] = useController(
    () => createActivityWorkspace({ ...owner, request: apiRequest, acceptanceSandbox, acceptance }),
    [acceptanceSandbox],
  );
  const { selected, recapId, registrationsOpen, registrationRead } = state;
  const pricesEditable = commerceFeaturesEnabled || acceptanceSandbox;
  const creation = useActivityCreation({ ...props, say: workspace.say, onCreated: workspace.load });

  const back = () => {
    if (!workspace.backToList()) navigate('management', communityId);
  };
  // The recap's editor has a back step of its own, which asks before it drops unsaved text.
  useAndroidLocalBack('manageActivities', selected !== null && recapId === null, back);

  const hasCode = Object.values(state.codes).some(isFilledText);
  useAndroidPendingChanges('manageActivities', hasCode, workspace.forgetCodes);

  const heading = headingOf(state);
  const isLive = liveActivity(state) !== null;
  const isHeld = holdsInput(state);
  const refreshing = registrationsOpen ? registrationRead === 'all' : state.loading;

  const guests = selected &&
    registrationsOpen && { state, workspace, owner: { ...owner, activityId: selected.id } };

  const head = (
    <>
      <Header
        eyebrow="ACTIVITY OPERATIONS"
        title={heading.title}
        action={<Button key={heading.back} title={heading.back} variant="light" onPress={back} />}
      />
      {state.message !== '' && state.refusedId === null && (
        <Outcome inPlace={registrationsOpen && !state.failed} danger={state.failed}>
          {mobileUserCopy(state.message)}
        </Outcome>
      )}
      {/* A screen reader says it where the guest stands. */}
      {state.refusedId !== null && <Notice danger>{mobileUserCopy(state.message)}</Notice>}
      {/* As a row it would be taken down beside a long list of guests, and with it a reason that was typed. */}
      {selected && !isLive && !isHeld && <Notice>正在核对原活动，请稍候…</Notice>}
      {selected && !isLive && isHeld && (
        <>
          <Notice>正在核对原活动，未保存的填写仍保留。</Notice>
          {!state.loading && (
            <Button title="重新核对原活动" variant="light" onPress={() => void workspace.load()} />
          )}
        </>
      )}
      {selected && (
        <ActivityCard
          activity={selected}
          scope={{ ...owner, contextVersion }}
          state={state}
          workspace={workspace}
          onComplete={
            pricesEditable ? () => void workspace.complete(selected.id, commerceFeaturesEnabled) : undefined
          }
        />
      )}
      {guests && <RegistrationHead {...guests} />}
    </>
  );
  return (
    <View style={styles.fill}>
      <SceneLayer visible={state.foreground}>
        {recapId ? (
          <AndroidActivityRecapEditor {...owner} activityId={recapId} onBack={workspace.closeRecap} />
        ) : (
          <Screen
            virtualized
            refreshing={refreshing}
            onRefresh={() => void workspace.refresh()}
            pullable={!isEditing(state)}
            onEndReached={() => void workspace.reachEnd()}
            moreError={registrationsOpen ? state.moreRegistrationsError : ''}
            loadingMore={registrationsOpen ? registrationRead === 'more' : state.loadingMore}
            androidScrollKey={activityManagementScrollKey(
              [accountId, communityId, contextVersion].join(':'),
              selected?.id ?? null,
              registrationsOpen,
            )}
            androidScrollReady={state.ready && !refreshing}
            keptAbove={head}
          >
            {!selected && <ActivityCreationCard value={creation} navigate={navigate} />}
            {!selected && activityListRows(state, workspace)}
            {guests && registrationRows(guests)}
          </Screen>
        )}
      </SceneLayer>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
