import { Text, View } from 'react-native';

import { shortDateTime } from '../../../core/dateTime';
import { mobileBusinessStatus } from '../../../core/messages/mobileErrorMessage';
import { Button, ButtonRow, Card, Notice } from '../../../ui/widgets';
import { AndroidActivityDraftEntry } from '../draft/AndroidActivityDraftEntry';
import { AndroidActivityOrganizerPanel } from '../organizer/AndroidActivityOrganizerPanel';
import { useManageStyles } from '../useManageStyles';
import type { ActivityWorkspace } from './createActivityWorkspace';
import { fulfillmentUnavailableReason, type ManagedActivity } from './managedActivities';
import { isEditing, liveActivity, type WorkspaceState } from './workspaceState';

interface ActivityCardProps {
  activity: ManagedActivity;
  scope: { accountId: string; token: string; communityId: string; contextVersion: string };
  state: WorkspaceState;
  workspace: ActivityWorkspace;
  /** Absent where fulfilment isn't open. */
  onComplete?: () => void;
}

function summaryOf({ startsAt, registrationCount, waitlistCount }: ManagedActivity): string {
  return `${shortDateTime(startsAt)} · 报名 ${registrationCount ?? '待确认'} · 候补 ${waitlistCount ?? '待确认'}`;
}

/** The open activity. While it's being read again it's hidden and not removed, so that typed input stays. */
export function ActivityCard({ activity, scope, state, workspace, onComplete }: ActivityCardProps) {
  const { draftOpen, organizerOpen, registrationsOpen } = state;
  const styles = useManageStyles();
  const isLive = liveActivity(state) !== null;
  const panelScope = { ...scope, activityId: activity.id };
  const reason = fulfillmentUnavailableReason(activity);
  // Everything else in the card would remove the organiser's panel, and with it a change that is on its way.
  const isHeld = isEditing(state) || state.registrationRead === 'all';
  // Folded, the listing's panel may still hold a reason.
  const isCovered = registrationsOpen || organizerOpen;

  return (
    <View style={!isLive && styles.hidden} aria-hidden={!isLive}>
      <Card>
        <Text style={styles.note}>
          {`${mobileBusinessStatus('activity', activity.status)} · ${mobileBusinessStatus('activityMode', activity.mode)}`}
        </Text>
        <Text role="heading" style={styles.title}>
          {activity.title}
        </Text>
        <View style={isCovered && styles.hidden} aria-hidden={isCovered}>
          <AndroidActivityDraftEntry {...panelScope} {...workspace.draftEntry} />
        </View>
        <Text style={[styles.line, styles.spaced]}>{summaryOf(activity)}</Text>
        {!registrationsOpen && (
          <ButtonRow>
            <Button
              title="编辑活动回顾"
              variant="light"
              disabled={isHeld}
              onPress={() => workspace.openRecap(activity.id)}
            />
            <Button
              title="报名名单"
              variant="light"
              disabled={isHeld}
              onPress={() => void workspace.openRegistrations()}
            />
          </ButtonRow>
        )}
        <Button
          title="确认履约完成"
          disabled={!onComplete || reason !== '' || organizerOpen || state.completing}
          onPress={onComplete}
        />
        {reason !== '' && <Notice>{reason}</Notice>}
        {!draftOpen && !registrationsOpen && (
          <AndroidActivityOrganizerPanel {...panelScope} {...workspace.organizerPanel} />
        )}
      </Card>
    </View>
  );
}
