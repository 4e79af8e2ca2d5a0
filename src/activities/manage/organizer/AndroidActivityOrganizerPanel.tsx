import { Text } from 'react-native';

import { androidStatusLabel } from '../../../core/messages/mobileErrorMessage';
import { yuanText } from '../../../core/money';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { Button, ButtonRow, Card, Notice, Outcome } from '../../../ui/widgets';
import { useManageStyles } from '../useManageStyles';
import { type PanelReports, usePanelReports } from '../usePanelReports';
import type { OrganizerOutcome } from './createActivityOrganizerClient';
import type { OrganizerScope } from './openOrganizerClient';
import { explanationOf } from './organizerBody';
import { ACTION_LABELS, OrganizerForm } from './OrganizerForm';
import { isOver } from './organizerSnapshot';
import { type OrganizerPanel, useOrganizerPanel } from './useOrganizerPanel';

export interface OrganizerPanelProps extends OrganizerScope, PanelReports {
  contextVersion: string;
}

/** Where an organiser postpones or cancels an activity. */
export function AndroidActivityOrganizerPanel(props: OrganizerPanelProps) {
  const { contextVersion, onOpenChange, onCloseReady, ...scope } = props;
  const styles = useManageStyles();
  const panel = useOrganizerPanel(scope, contextVersion);
  const { isOpen, isHeld, outcome } = panel;
  const close = () => void panel.close();

  usePanelReports({ onOpenChange, onCloseReady }, isOpen, close);
  useAndroidPendingChanges('manageActivities', isOpen && panel.dirty, panel.discard, isHeld);

  if (!isOpen) return <Button title="延期或取消活动" variant="light" onPress={() => void panel.open()} />;
  return (
    <Card style={styles.spaced}>
      <Text role="heading" style={styles.title}>
        主办方活动操作
      </Text>
      {panel.message !== '' && <Outcome danger={panel.failed}>{panel.message}</Outcome>}
      {!panel.canSubmit && <Notice>主办方操作提交暂未开放，可核对影响；不会修改活动或触发退款。</Notice>}
      {outcome ? (
        <LastOperation outcome={outcome} panel={panel} />
      ) : (
        <Notice>{panel.busy ? '正在核对活动、费用与报名…' : '原活动尚未加载'}</Notice>
      )}
      <ButtonRow>
        <Button title="核对原操作" variant="light" disabled={isHeld} onPress={() => void panel.check()} />
        <Button title="收起主办方操作" variant="light" disabled={isHeld} onPress={close} />
      </ButtonRow>
    </Card>
  );
}

function LastOperation({ outcome, panel }: { outcome: OrganizerOutcome; panel: OrganizerPanel }) {
  const { snapshot, attempt, state } = outcome;
  const { activity, registrations } = snapshot;
  const styles = useManageStyles();
  const prices = activity.tickets.map(({ priceMinor }) => yuanText(priceMinor)).join(' / ');
  return (
    <>
      <Text
        style={styles.line}
      >{`${activity.title} · ${androidStatusLabel('activity', activity.status)}`}</Text>
      <Text style={styles.note}>{`票价：${prices} · 已读取 ${registrations.length} 条报名`}</Text>
      {state === 'pending' ? (
        <>
          <Outcome>
            原操作结果尚未确认。当前活动或列表变化不代表本次操作已成功；只核对原记录，不会重复提交。
          </Outcome>
          {attempt && (
            <Text style={styles.line}>
              {`原操作：${ACTION_LABELS[attempt.action]} · ${explanationOf(attempt.body)}`}
            </Text>
          )}
        </>
      ) : (
        <OrganizerForm panel={panel} isOver={isOver(activity)} />
      )}
    </>
  );
}
