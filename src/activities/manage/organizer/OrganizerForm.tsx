import { Text, View } from 'react-native';

import { AndroidLocalDateTimeField } from '../../../ui/DateTimeField';
import { AndroidAuthoringField } from '../../../ui/pageChrome';
import { Button, ButtonRow, Notice } from '../../../ui/widgets';
import { useManageStyles } from '../useManageStyles';
import type { OrganizerPanel } from './useOrganizerPanel';

export const ACTION_LABELS = { postpone: '延期或变更地点', cancel: '取消活动' };

const TIMES = [
  ['startsAt', '新开始时间'],
  ['endsAt', '新结束时间'],
  ['registrationEndsAt', '新报名截止时间'],
] as const;

/** What is to change, and whom that would concern. */
export function OrganizerForm({ panel, isOver }: { panel: OrganizerPanel; isOver: boolean }) {
  const { action, form, plan, edit } = panel;
  const styles = useManageStyles();
  const disabled = panel.isHeld || isOver;
  return (
    <>
      {isOver && <Notice>活动已完成或取消，不能再次延期或取消。</Notice>}
      <ButtonRow>
        {(['postpone', 'cancel'] as const).map((choice) => (
          <Button
            key={choice}
            title={ACTION_LABELS[choice]}
            variant={choice === action ? 'gold' : 'light'}
            selected={choice === action}
            disabled={disabled}
            onPress={() => panel.choose(choice)}
          />
        ))}
      </ButtonRow>
      {action === 'postpone' && (
        <>
          {TIMES.map(([name, label]) => (
            <View key={name} style={styles.spaced}>
              <AndroidLocalDateTimeField
                label={label}
                value={form[name]}
                disabled={disabled}
                onChange={(instant) => edit({ [name]: instant })}
              />
            </View>
          ))}
          <AndroidAuthoringField
            label="新活动地点"
            maxLength={500}
            value={form.location}
            editable={!disabled}
            onChangeText={(location) => edit({ location })}
          />
        </>
      )}
      <AndroidAuthoringField
        label="活动变更说明"
        placeholder={action === 'cancel' ? '取消原因' : '延期或地点变更说明'}
        multiline
        maxLength={1000}
        value={form.reason}
        editable={!disabled}
        onChangeText={(reason) => edit({ reason })}
      />
      <Button title="核对操作影响" variant="light" disabled={disabled} onPress={() => void panel.prepare()} />
      {plan && (
        <>
          <Text style={styles.line}>
            {`通知涉及 ${plan.notifiedCount} 条报名；取消涉及 ${plan.cancellationCount} 条，其中已付款待退款 ${plan.paidRefundCount} 条。`}
          </Text>
          <Text style={styles.note}>
            {`已有退款处理中 ${plan.alreadyRefundingCount} 条；已参加 ${plan.attendedCount} 条，以服务端后续处理为准，不表示退款到账。`}
          </Text>
          <Button
            title={plan.action === 'cancel' ? '确认取消活动' : '确认延期活动'}
            disabled={disabled || !panel.canSubmit}
            onPress={() => void panel.execute(plan)}
          />
        </>
      )}
    </>
  );
}
