import { StyleSheet, Text, View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { Button, Card, Field, Notice, Outcome, SpacedButton } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import type { BusinessActionKind } from './businessActionDraft';
import {
  type BusinessActionTask,
  openBusinessActionForm,
  submissionShutSentence,
} from './openBusinessActionForm';
import type { PaidRedemptionPreview } from './paidRedemptionPreview';

const FORMS: Record<BusinessActionKind, { title: string; notice?: string; inputs: Record<string, string> }> =
  {
    promotion: { title: '绑定推广码', inputs: { code: '推广码' } },
    contribution: {
      title: '提交真实贡献',
      notice: '只申报可核验的真实贡献，积分与奖励以审核结果为准。',
      inputs: { description: '贡献说明', evidenceUrl: '可核对的证据网址', points: '申报积分' },
    },
    activation: {
      title: '使用创建码创建社群',
      notice: '仅使用已有创建码创建免费社群，不购买创建码、不发起付款。',
      inputs: { code: '创建码', name: '新社群名称' },
    },
    redemption: {
      title: '预览并兑换权益',
      notice: '先预览目标权益；需要另行付款的兑换不会在此提交。',
      inputs: { code: '兑换码' },
    },
  };
const TARGET_BUTTONS = { course: '查看目标课程', activity: '查看目标活动', community: '查看目标社群' };

export interface IOSBusinessActionFormProps extends BusinessActionTask {
  onCompleted?: () => void;
  /** False lets the form save, review and recover, but never send. */
  submissionEnabled?: boolean;
  onOpenRedemptionTarget?: (kind: PaidRedemptionPreview['kind'], targetId: string) => void;
}

/** The card for one of a member's growth actions. */
export function IOSBusinessActionForm(props: IOSBusinessActionFormProps) {
  const { kind, accountId, token, communityId, submissionEnabled = true, onOpenRedemptionTarget } = props;
  const text = useTextStyles();
  const latest = useLatest(props);
  const { focused } = useIOSRouteFocus();
  const showsPaidTargets = onOpenRedemptionTarget !== undefined;
  const { isCurrent } = useLease([kind, accountId, token, communityId, submissionEnabled, showsPaidTargets], {
    active: focused,
    followsForeground: false,
  });
  const typed = useScoped([kind, accountId, communityId], () => ({ fields: null }));
  const [{ fields, loaded, busy, pending, plan, message, extra }, form] = useController(
    () =>
      openBusinessActionForm({
        ...props,
        submissionEnabled,
        showsPaidTargets,
        isCurrent,
        typed,
        onConfirmed: () => latest.current.onCompleted?.(),
      }),
    [isCurrent],
  );
  useIOSUnsavedChanges(!pending && Object.values(fields).some(Boolean));

  const { title, notice, inputs } = FORMS[kind];
  const { paid, periods } = extra;
  const held = busy || !focused;
  const locked = !loaded || busy || pending || plan !== null;
  const agreed = fields.agreed === 'yes';

  return (
    <Card>
      <Text role="heading" style={[text.headline, styles.title]}>
        {title}
      </Text>
      {notice !== undefined && <Notice>{notice}</Notice>}
      {!submissionEnabled && <Notice>{submissionShutSentence(kind)}</Notice>}
      {paid ? (
        <>
          <Notice>{`${paid.targetTitle}：该兑换码仍需补款。当前未创建订单或兑换权益，请前往目标详情核对支付条件。`}</Notice>
          <SpacedButton
            title={TARGET_BUTTONS[paid.kind]}
            disabled={held}
            onPress={() => isCurrent() && onOpenRedemptionTarget?.(paid.kind, paid.targetId)}
          />
        </>
      ) : (
        message !== '' && <Outcome>{message}</Outcome>
      )}
      {!loaded && message !== '' && (
        <SpacedButton title="重新读取操作信息" variant="light" onPress={form.reload} />
      )}
      {kind === 'contribution' && loaded && periods.length === 0 && (
        <Notice>当前社群暂无可申报的贡献周期。</Notice>
      )}
      {periods.map((period) => {
        const isChosen = period.id === fields.periodId;
        return (
          <View key={period.id}>
            <SpacedButton
              title={isChosen ? `已选 · ${period.title}` : period.title}
              variant={isChosen ? 'gold' : 'light'}
              disabled={locked}
              onPress={() => form.edit('periodId', period.id)}
            />
            {isChosen && <Notice>{`${period.publicRule}\n${period.evidenceRequirement}`}</Notice>}
          </View>
        );
      })}
      {Object.entries(inputs).map(([key, label]) => (
        <Field
          key={key}
          placeholder={label}
          aria-label={label}
          autoCapitalize="none"
          value={fields[key] ?? ''}
          editable={!locked}
          onChangeText={(value) => form.edit(key, value)}
        />
      ))}
      {pending ? (
        <>
          <Notice>原提交尚待核对，不会再次提交。</Notice>
          <Button title="查询原提交记录" disabled={held} onPress={() => form.run('recover')} />
        </>
      ) : plan ? (
        <>
          {plan.summary !== undefined && <Notice>{plan.summary}</Notice>}
          {plan.notice !== undefined && (
            <>
              <Notice>{plan.notice}</Notice>
              <SpacedButton
                title={agreed ? '已阅读并同意协议' : '阅读后同意协议'}
                variant="light"
                onPress={() => form.edit('agreed', agreed ? '' : 'yes')}
              />
            </>
          )}
          <Notice>请核对以上内容，再确认提交。确认前不会创建或兑换权益。</Notice>
          <Button title="确认提交" disabled={held || !submissionEnabled} onPress={() => form.run('submit')} />
          <Button title="取消确认，继续编辑" variant="light" disabled={busy} onPress={form.dropPlan} />
        </>
      ) : (
        <>
          <Button title="预览并核对" disabled={held || !loaded} onPress={() => form.run('preview')} />
          <Button
            title="保存草稿"
            variant="light"
            disabled={held || !loaded}
            onPress={() => form.run('save')}
          />
        </>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({ title: { marginBottom: 12 } });
