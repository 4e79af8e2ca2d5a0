import { useContext } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useController } from '../../core/useController';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { ContentCertification } from '../../social/badges/ContentCertification';
import { AndroidSemanticText, AndroidSubpageHeader } from '../../ui/pageChrome';
import { Pressable } from '../../ui/Pressable';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Notice, Screen, SectionTitle } from '../../ui/widgets';
import { AndroidActivityRecapScreen } from '../recap/AndroidActivityRecapScreen';
import { ActivityFacts } from './ActivityFacts';
import { createActivityDetailPage } from './createActivityDetailPage';
import { OwnRegistration } from './OwnRegistration';

export interface ActivityDetailProps {
  userId: string;
  token: string;
  activityId: string;
  navigate: Navigate;
}

/** One activity and the member's registration for it, to read only. */
export function AndroidActivityDetailScreen({ userId, token, activityId, navigate }: ActivityDetailProps) {
  const navigation = useContext(AndroidNavigationContext);
  const scopeIdentity = navigation?.scopeIdentity();
  const lease = useLease([userId, token, activityId, scopeIdentity]);

  function isCurrent(): boolean {
    if (!navigation) return lease.isCurrent();
    const { screen, entityId } = navigation.currentRoute();
    const isHere = screen === 'activityDetail' && (entityId ?? '') === activityId;
    return lease.isCurrent() && isHere && navigation.scopeIdentity() === scopeIdentity;
  }

  const member = { accountId: userId, token, activityId };
  const connection = { request: apiRequest, onSessionExpired: notifySessionExpiredFromExternal };
  const [{ shown, loading, error, isRecapOpen }, page] = useController(
    () => createActivityDetailPage({ ...member, ...connection, isCurrent }),
    [lease],
  );
  const closeRecap = () => page.showRecap(false);
  useAndroidLocalBack('activityDetail', isRecapOpen, closeRecap);

  function back(): void {
    if (!isCurrent()) return;
    page.stop();
    const previous = navigation?.previousRoute();
    navigate(previous?.screen ?? 'myActivities', previous?.entityId);
  }

  if (isRecapOpen) return <AndroidActivityRecapScreen {...member} onBack={closeRecap} />;

  const isReady = shown !== null && !loading && error === '';
  return (
    <Screen
      refreshing={loading}
      onRefresh={page.reload}
      androidScrollKey={`activity-detail:${activityId}`}
      androidScrollReady={shown !== null}
    >
      <AndroidSubpageHeader title={shown?.detail.title ?? '活动详情'} backLabel="返回上一页" onBack={back} />
      {isReady && <ContentCertification subject={shown.detail} kind="activity" />}
      {loading && !shown && <Notice>正在核对活动与报名状态…</Notice>}
      {error !== '' && (
        <>
          <Notice>{error}</Notice>
          <Button title="重新加载活动详情" onPress={page.reload} />
        </>
      )}
      {shown && (
        <>
          <ActivityFacts activity={shown.detail} />
          <Pressable
            role="button"
            aria-label="查看活动回顾"
            disabled={!isReady}
            onPress={() => page.showRecap(true)}
          >
            <Card>
              <AndroidSemanticText style={socialTypography.button}>{'活动回顾\u3000›'}</AndroidSemanticText>
            </Card>
          </Pressable>
          <SectionTitle>我的报名</SectionTitle>
          <OwnRegistration
            {...shown}
            disabled={!isReady}
            onReadOn={page.readOn}
            navigate={(...route) => isCurrent() && navigate(...route)}
          />
        </>
      )}
    </Screen>
  );
}

export { AndroidActivityDetailScreen as ActivityDetailScreen };
