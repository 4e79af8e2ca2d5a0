import { yuanText } from '../../../core/money';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../ui/pageChrome';
import { Card, Notice, Outcome, RecordCard } from '../../../ui/widgets';
import type { MerchantFeeRow } from '../../records/merchantFee';
import type { Workspace } from './useMerchantWorkspace';

export function FeeCard({ fee, workspace }: { fee: MerchantFeeRow; workspace: Workspace }) {
  return (
    <RecordCard
      title={`服务费 ${yuanText(fee.gross)} · 已冲回 ${yuanText(fee.reversed)} · 净额 ${yuanText(fee.net)}`}
    >
      <Notice>平台服务费由平台开票，不使用商家手工开票入口。</Notice>
      <AndroidEditorButton
        title="申请平台服务费发票"
        variant="light"
        disabled={workspace.busy || fee.net === 0}
        onPress={() => workspace.open({ feeId: fee.id })}
      />
    </RecordCard>
  );
}

export function FeeInvoiceForm({ feeId, workspace }: { feeId: string; workspace: Workspace }) {
  const { form, client, busy } = workspace;
  const request = (signal: AbortSignal) => client.requestServiceFeeInvoice(feeId, form.texts, true, signal);
  return (
    <Card>
      <AndroidAuthoringField
        label="购买方名称（须与经营主体一致）"
        maxLength={200}
        editable={!busy}
        {...form.field('purchaserName')}
      />
      <AndroidAuthoringField
        label="纳税人识别号"
        maxLength={100}
        editable={!busy}
        {...form.field('purchaserTaxNo')}
      />
      <AndroidAuthoringField
        label="接收邮箱（可选）"
        maxLength={200}
        autoCapitalize="none"
        keyboardType="email-address"
        editable={!busy}
        {...form.field('deliveryEmail')}
      />
      {workspace.formFailure !== '' && (
        <Outcome inPlace danger>
          {workspace.formFailure}
        </Outcome>
      )}
      <AndroidEditorButton
        title="确认申请平台服务费发票"
        disabled={!workspace.mayWrite}
        onPress={() => workspace.confirmAndRun('申请平台服务费发票', request)}
      />
    </Card>
  );
}
