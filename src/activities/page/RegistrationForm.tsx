import { View } from 'react-native';

import { serverMoney } from '../../core/money';
import { Button, Checkbox, Notice, SectionTitle } from '../../ui/widgets';
import { type ActivityPageRecord, type ActivityPageTicket, ticketOf } from '../free/activityPageRecord';
import {
  androidFreeActivityOriginalRecoveryEnabled,
  androidFreeActivityRegistrationEnabled,
} from '../free/createAndroidFreeActivityRegistrationClient';
import { activityRegistrationMessage } from '../registration/registrationWindows';
import { AndroidActivityCashPurchase } from '../tickets/AndroidActivityCashPurchase';
import { isHeldByOriginal } from './activityPageState';
import { AttendeeFields } from './AttendeeFields';
import type { ActivityPage } from './useActivityPage';
import { usePageStyles } from './usePageStyles';
import type { PaidPanel } from './usePaidPanel';

interface RegistrationFormProps {
  page: ActivityPage;
  activity: ActivityPageRecord;
  paidPanel: PaidPanel;
}

const offerOf = ({ priceMinor, remaining }: ActivityPageTicket) =>
  `${priceMinor === 0 ? '免费' : serverMoney(priceMinor)} · 剩余 ${remaining ?? '待确认'}`;

/** The choice of a ticket, the attendee's details, and the way to register with them. */
export function RegistrationForm(props: RegistrationFormProps) {
  const { page, activity } = props;
  const styles = usePageStyles();
  const { draft } = page.state;
  const closed = activityRegistrationMessage(activity);
  const locked = page.busy || isHeldByOriginal(page.state);
  const chosen = ticketOf(activity, draft.ticketId);

  return (
    <>
      <SectionTitle>选择票种</SectionTitle>
      <View role="radiogroup" aria-label="选择票种" style={styles.choices}>
        {activity.tickets.map((ticket) => (
          <Checkbox
            key={ticket.id}
            role="radio"
            mark="dot"
            label={`${ticket.name} · ${offerOf(ticket)}`}
            spokenLabel={ticket.name}
            spokenHint={offerOf(ticket)}
            checked={ticket === chosen}
            disabled={locked || closed !== null}
            onChange={() => page.edit({ ticketId: ticket.id })}
          />
        ))}
      </View>
      {closed || !chosen ? (
        <Notice>{closed ?? '请先选择本次报名的票种。'}</Notice>
      ) : (
        <>
          <AttendeeFields
            fields={activity.registrationFields}
            draft={draft}
            locked={locked}
            onEdit={page.edit}
          />
          {chosen.priceMinor === 0 ? <FreeEntry {...props} /> : <PaidEntry {...props} ticket={chosen} />}
        </>
      )}
    </>
  );
}

function FreeEntry({ page, activity }: RegistrationFormProps) {
  const isOffered = androidFreeActivityOriginalRecoveryEnabled() && androidFreeActivityRegistrationEnabled();
  return (
    <>
      {!isOffered && <Notice>当前暂不支持在线报名，请联系活动管理员。</Notice>}
      <Button
        title="确认免费报名"
        disabled={page.busy || !isOffered || page.state.lookup?.state !== 'empty'}
        onPress={() => page.register(activity)}
      />
    </>
  );
}

function PaidEntry({
  page,
  activity,
  paidPanel,
  ticket,
}: RegistrationFormProps & { ticket: ActivityPageTicket }) {
  const { name, phone, answers } = page.state.draft;
  if (isHeldByOriginal(page.state))
    return <Notice>原免费报名仍待核对，请查询原报名；不会转为付费报名。</Notice>;
  if (ticket.priceMinor === null) return <Notice>报名资料暂不完整，请刷新活动后再试。</Notice>;
  return (
    <AndroidActivityCashPurchase
      {...paidPanel}
      communityId={activity.communityId}
      ticketId={ticket.id}
      amountMinor={ticket.priceMinor}
      attendeeName={name}
      attendeePhone={phone}
      answers={answers}
    />
  );
}
