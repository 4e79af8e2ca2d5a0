import { Text } from 'react-native';

import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { Button, Card, Notice, SectionTitle } from '../../ui/widgets';
import { type ActivityPageRecord, ticketOf } from '../free/activityPageRecord';
import { isCancellable, type OwnRegistration } from '../free/ownRegistration';
import { activityCancellationMessage } from '../registration/registrationWindows';
import { AndroidActivityCashPurchase } from '../tickets/AndroidActivityCashPurchase';
import { isHeldByOriginal } from './activityPageState';
import type { ActivityPage } from './useActivityPage';
import { usePageStyles } from './usePageStyles';
import type { PaidPanel } from './usePaidPanel';

const NO_ANSWERS = {};
const statusLine = ({ status }: OwnRegistration) => `报名状态：${androidStatusLabel('registration', status)}`;

interface RegistrationCardProps {
  page: ActivityPage;
  activity: ActivityPageRecord;
  registration: OwnRegistration;
  paidPanel: PaidPanel;
}

/** The registration that stands, with the way to cancel it or to pay for it. */
export function RegistrationCard({ page, activity, registration, paidPanel }: RegistrationCardProps) {
  const styles = usePageStyles();
  const { id, status, amountMinor, checkinCode } = registration;
  const tooLate = activityCancellationMessage(activity);
  return (
    <Card>
      <Text style={styles.line}>{statusLine(registration)}</Text>
      {checkinCode ? (
        <Text selectable style={styles.line}>
          签到码：{checkinCode}
        </Text>
      ) : null}
      {amountMinor === 0 &&
        isCancellable(status) &&
        (tooLate ? (
          <Notice>{tooLate}</Notice>
        ) : (
          <Button title="取消免费报名" variant="light" disabled={page.busy} onPress={() => page.cancel(id)} />
        ))}
      {amountMinor > 0 && status === 'pending_payment' && !isHeldByOriginal(page.state) && (
        <AndroidActivityCashPurchase
          {...paidPanel}
          communityId={activity.communityId}
          ticketId={registration.ticketTypeId}
          amountMinor={amountMinor}
          attendeeName={registration.attendeeName}
          attendeePhone=""
          answers={NO_ANSWERS}
          existingRegistration={registration}
        />
      )}
    </Card>
  );
}

export function RegistrationHistory(props: { activity: ActivityPageRecord; ended: OwnRegistration[] }) {
  const { activity, ended } = props;
  const styles = usePageStyles();
  if (ended.length === 0) return null;
  return (
    <>
      <SectionTitle>报名历史</SectionTitle>
      {ended.map((registration) => (
        <Card key={registration.id}>
          <Text style={styles.line}>
            {ticketOf(activity, registration.ticketTypeId)?.name ?? '原报名票种'}
          </Text>
          <Text style={styles.line}>{statusLine(registration)}</Text>
          <Text style={styles.quiet}>历史记录不会自动恢复报名或触发退款。</Text>
        </Card>
      ))}
    </>
  );
}
