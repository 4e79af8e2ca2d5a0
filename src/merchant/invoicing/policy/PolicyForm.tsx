import { View } from 'react-native';

import { AndroidFlatSection } from '../../../ui/pageChrome';
import { Checkbox, Notice, SwitchRow, TextLine } from '../../../ui/widgets';
import {
  knowsDelivery,
  type PlatformSettlementPolicy,
  PROCESSING_MODES,
  SETTLEMENT_GATES,
} from './invoicePolicy';
import { type PolicyDraft, withChoice } from './policyDraft';

const MODE_LABELS = { MANUAL_REVIEW: '逐单人工审核', AUTO_AFTER_APPLICATION: '申请后自动开票' };

const SWITCHES = [
  { field: 'ordinaryEnabled', title: '普通发票', isDelivery: false },
  { field: 'specialEnabled', title: '专用发票', isDelivery: false },
  { field: 'nonWechatEnabled', title: 'Apple / 非微信订单', isDelivery: false },
  { field: 'emailDeliveryEnabled', title: '邮箱交付', isDelivery: true },
  { field: 'walletDeliveryEnabled', title: '微信卡包', isDelivery: true },
] as const;

interface PolicyFormProps {
  draft: PolicyDraft;
  editable: boolean;
  onChange: (draft: PolicyDraft) => void;
}

export function PolicyForm({ draft, editable, onChange }: PolicyFormProps) {
  const { workspace, policy, canEdit, platformPolicy } = draft.snapshot;
  const { siteDeliveryEnabled: onSite } = policy;
  const chosen = { ...policy, ...draft.changes };
  return (
    <>
      <AndroidFlatSection>
        <TextLine kind="title">{workspace.merchantName}</TextLine>
        <TextLine kind="hint">
          当前政策：{MODE_LABELS[policy.processingMode]} · 版本 {policy.version}
        </TextLine>
        <View>
          {PROCESSING_MODES.map((mode) => (
            <Checkbox
              key={mode}
              role="radio"
              mark="dot"
              label={MODE_LABELS[mode]}
              checked={chosen.processingMode === mode}
              disabled={!editable || !canEdit}
              onChange={() => onChange(withChoice(draft, { processingMode: mode }))}
            />
          ))}
          {SWITCHES.map(({ field, title, isDelivery }) => {
            const isAvailable = !isDelivery || knowsDelivery(policy);
            return (
              <SwitchRow
                key={field}
                title={title}
                description={isAvailable ? undefined : '暂不可用'}
                value={chosen[field] ?? false}
                disabled={!editable || !isAvailable || (!isDelivery && !canEdit)}
                onChange={(value) => onChange(withChoice(draft, { [field]: value }))}
              />
            );
          })}
        </View>
        <TextLine>站内交付 · {onSite === undefined ? '暂不可用' : onSite ? '已启用' : '未启用'}</TextLine>
        <Notice>与网页版一致，保存时保留站内交付；不提供关闭站内交付的开关。</Notice>
      </AndroidFlatSection>
      <AndroidFlatSection>
        <TextLine kind="label">平台财务结算策略（只读）</TextLine>
        <Notice>结算门禁由Zentrova平台财务配置，商家不能自行解除。</Notice>
        {platformPolicy ? (
          <Settlement {...platformPolicy} />
        ) : (
          <Notice>平台结算策略暂不可读取，不能在此修改。</Notice>
        )}
      </AndroidFlatSection>
      {!canEdit && <Notice>当前财务身份可修改交付偏好；开票范围与处理方式需要商户管理权限。</Notice>}
    </>
  );
}

const onOrOff = (isOn: boolean) => (isOn ? '启用' : '停用');

function Settlement(policy: PlatformSettlementPolicy) {
  return (
    <>
      <TextLine>结算门禁 · {SETTLEMENT_GATES[policy.settlementGate]}</TextLine>
      <TextLine>宽限天数 · {policy.settlementGraceDays}</TextLine>
      <TextLine>消费者发票逾期阻断 · {onOrOff(policy.blockOnConsumerInvoiceOverdue)}</TextLine>
      <TextLine>开票授权失效阻断 · {onOrOff(policy.blockOnAuthorizationLoss)}</TextLine>
      <TextLine>平台服务费发票失败阻断 · {onOrOff(policy.blockOnFeeInvoiceFailure)}</TextLine>
      <TextLine>双人复核人工放行 · {policy.manualReleaseEnabled ? '允许平台财务复核' : '未启用'}</TextLine>
    </>
  );
}
