import { useState } from 'react';
import { Text, View } from 'react-native';

import { androidActivityDateTime } from '../../core/dateTime';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { AndroidWechatShareAction } from '../../social/share/AndroidWechatShareAction';
import { Button, Header, Outcome, Screen } from '../../ui/widgets';
import { hasEnded } from '../registration/registrationStatus';
import { AndroidActivityRecapScreen } from '../recap/AndroidActivityRecapScreen';
import { showsOriginal } from './activityPageState';
import type { ActivityVisitor } from './createActivityPage';
import { OriginalRequestCard } from './OriginalRequestCard';
import { RegistrationCard, RegistrationHistory } from './RegistrationCard';
import { RegistrationForm } from './RegistrationForm';
import { useActivityPage } from './useActivityPage';
import { usePageStyles } from './usePageStyles';
import { usePaidPanel } from './usePaidPanel';

/** One activity with its tickets and the member's own registrations for it. */
export function FreeActivity({ navigate, ...visitor }: ActivityVisitor & { navigate: Navigate }) {
  const { accountId, token, activityId } = visitor;
  const styles = usePageStyles();
  const page = useActivityPage(visitor);
  const paidPanel = usePaidPanel(visitor, page, navigate);
  const [isRecapShown, setRecapShown] = useState(false);
  const closeRecap = () => setRecapShown(false);
  useAndroidLocalBack('activities', isRecapShown, closeRecap);
  if (isRecapShown) return <AndroidActivityRecapScreen {...visitor} onBack={closeRecap} />;

  const { activity, registrations } = page.state;
  const existing = registrations.find((registration) => !hasEnded(registration));
  const headerActions = (
    <View style={styles.headerActions}>
      {activity && (
        <AndroidWechatShareAction
          target={{ subjectType: 'activity', subjectId: activityId }}
          token={token}
          webUrl={runtimeConfig.webUrl}
          scopeKey={`${accountId}:${token}:${activityId}`}
          disabled={page.busy}
        />
      )}
      <Button title="返回" variant="light" onPress={() => navigate('plaza')} />
    </View>
  );

  return (
    <Screen refreshing={page.refreshing} onRefresh={page.reload}>
      <Header eyebrow="ACTIVITY" title={activity?.title || '活动报名'} action={headerActions} />
      {page.message !== '' && <Outcome danger={page.failed}>{page.message}</Outcome>}
      {activity && (
        <>
          <Button
            title="查看活动回顾"
            variant="light"
            disabled={page.busy}
            onPress={() => setRecapShown(true)}
          />
          <Text style={styles.body}>{activity.description}</Text>
          <Text style={styles.quiet}>
            {activity.location} · {androidActivityDateTime(activity.startsAt)}
          </Text>
          {showsOriginal(page.state) && (
            <OriginalRequestCard page={page} activity={activity} isRegistered={existing !== undefined} />
          )}
          {existing ? (
            <RegistrationCard page={page} activity={activity} registration={existing} paidPanel={paidPanel} />
          ) : (
            <RegistrationForm page={page} activity={activity} paidPanel={paidPanel} />
          )}
          <RegistrationHistory activity={activity} ended={registrations.filter(hasEnded)} />
        </>
      )}
    </Screen>
  );
}
