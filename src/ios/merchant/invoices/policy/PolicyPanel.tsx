import { labelFor } from '../../../../core/labels';
import { Card, Notice, Outcome, SectionTitle } from '../../../../ui/widgets';
import { StepButton } from '../../../pageParts';
import { INVOICE_MODES, type MerchantInvoiceWorkspace } from '../invoiceWorkspace';
import { type PolicyPanelProps, usePolicyPanel } from './usePolicyPanel';

const BUSINESSES = {
  course: '课程',
  paid_community: '付费社群',
  activity: '活动',
  other_goods: '其他商品',
  diamond_consumption: '钻石消费',
};

const recorded = (isAuthorized: boolean) => (isAuthorized ? '已记录' : '尚未确认');

export function PolicyPanel(props: PolicyPanelProps) {
  const { capability } = props.workspace;
  const panel = usePolicyPanel(props);
  const { phase, shown, isIdle } = panel;
  return (
    <Card>
      <SectionTitle>开票授权与策略</SectionTitle>
      <Notice>
        {capability?.status === 'ENABLED'
          ? '当前记录显示已获开票授权；实际自动开票是否开放仍需平台核验。'
          : '当前开票授权尚未确认；收款授权不能代替开票授权。'}
      </Notice>
      <Notice>{`当前策略：${INVOICE_MODES[shown.processingMode]}；版本 ${shown.version}`}</Notice>
      <Notice>
        平台开放条件、税目映射及授权时效需由平台核验。站内交付固定开启；结算限制和平台开票开关不在本入口修改。
      </Notice>
      {capability && (
        <Notice>{`普通发票授权：${recorded(capability.ordinaryAuthorized)}；专用发票授权：${recorded(capability.specialAuthorized)}。授权时效及是否可用仍需平台确认。`}</Notice>
      )}
      <TaxItems {...props.workspace} />
      {panel.message !== '' && <Outcome>{panel.message}</Outcome>}
      {phase === 'unresolved' ? (
        <>
          <Notice>原策略变更结果尚未确认，请核对上次保存记录，不要重复提交。</Notice>
          {panel.lookUp && (
            <StepButton title="核对上次保存结果" variant="dark" disabled={!isIdle} onPress={panel.lookUp} />
          )}
        </>
      ) : (
        panel.isStale && (
          <StepButton title="按当前策略重新准备" disabled={!isIdle} onPress={panel.prepareAgain} />
        )
      )}
      {(['MANUAL_REVIEW', 'AUTO_AFTER_APPLICATION'] as const).map((mode) => (
        <StepButton
          key={mode}
          title={`${mode === panel.mode ? '已选：' : '选择'}${INVOICE_MODES[mode]}`}
          disabled={!isIdle || phase === 'unread' || phase === 'unresolved'}
          onPress={() => panel.choose(mode)}
        />
      ))}
      <StepButton
        title="保存商户开票策略"
        variant="dark"
        disabled={!props.enabled || !isIdle || phase !== 'ready'}
        onPress={panel.save}
      />
    </Card>
  );
}

function TaxItems({ taxItems, mappings }: MerchantInvoiceWorkspace) {
  return (
    <>
      <SectionTitle>已同步税目</SectionTitle>
      {taxItems.map(({ goodsName, active }, place) => (
        <Notice key={place}>{`${goodsName} · ${active ? '已启用' : '已停用'}`}</Notice>
      ))}
      {taxItems.length === 0 && <Notice>本次未返回税目，不能据此视为可自动开票。</Notice>}
      {mappings.map(({ businessType, taxItemId, status }, place) => {
        const holds = status === 'approved' && taxItems.some(({ id, active }) => active && id === taxItemId);
        return (
          <Notice
            key={place}
          >{`${labelFor(BUSINESSES, businessType, '业务项目')}：${holds ? '已审核对应税目' : '对应税目待确认'}`}</Notice>
        );
      })}
    </>
  );
}
