import { Text } from 'react-native';

import { moneyValue } from '../../../../core/finance/financialValues';
import { isFilledText } from '../../../../core/text';
import { Field, Notice, Outcome } from '../../../../ui/widgets';
import { StepButton } from '../../../pageParts';
import { useTextStyles } from '../../../useTextStyles';
import { isOldPending } from './manualDraft';
import { takesManualInvoice } from './manualRules';
import { type ManualInvoiceSubject, useManualInvoice } from './useManualInvoice';

const FIELDS = {
  reason: ['手工审核说明', '核对说明（2至500字）', 500],
  code: ['商户发票代码', '发票代码（按原电子发票填写）', 64],
  number: ['商户发票号码', '发票号码', 64],
  issuedOn: ['发票开具日期', '原发票日期 YYYY-MM-DD', 10],
} as const;

export function ManualInvoicePanel({ onClose, ...subject }: ManualInvoiceSubject & { onClose: () => void }) {
  const { invoice, enabled } = subject;
  const panel = useManualInvoice(subject);
  const { draft, file, isIdle } = panel;
  const { pending, stage, protocolVersion, requestStage } = draft;

  const isEligible = isIdle && takesManualInvoice(invoice);
  const isRejected = draft.requestStatus === 'rejected';
  const isDelivering = requestStage === 'issue';
  const maySave = isEligible && !isOldPending(draft) && (!isDelivering || isRejected);
  const mayType = maySave && stage !== 'confirmed';
  const mayPick = maySave && !isDelivering && !(pending && requestStage === 'manual-review');
  const mayReview =
    enabled &&
    isEligible &&
    !pending &&
    isFilledText(draft.reason) &&
    stage !== 'reviewed' &&
    stage !== 'confirmed';
  const hasNumber = isFilledText(draft.number);
  const isComplete =
    draft.upload !== undefined && hasNumber && /^\d{4}-\d{2}-\d{2}$/.test(draft.issuedOn ?? '');
  const mayDeliver = enabled && isIdle && isComplete && !isOldPending(draft) && stage !== 'confirmed';

  function field(name: keyof typeof FIELDS, editable: boolean) {
    const [label, placeholder, maxLength] = FIELDS[name];
    return (
      <Field
        {...{ placeholder, maxLength, editable }}
        aria-label={label}
        autoCapitalize="none"
        autoCorrect={false}
        value={draft[name] ?? ''}
        onChangeText={(text) => panel.edit({ [name]: text })}
      />
    );
  }

  return (
    <>
      <Text style={useTextStyles().body}>{`原申请金额：${moneyValue(invoice.amountMinor)}`}</Text>
      {panel.message !== '' && <Outcome>{panel.message}</Outcome>}
      {field('reason', isEligible && !pending && (!protocolVersion || isRejected))}
      <StepButton title="提交人工审核记录" variant="dark" disabled={!mayReview} onPress={panel.review} />
      {field('code', mayType)}
      {field('number', mayType)}
      {field('issuedOn', mayType)}
      <StepButton title="保存本机票据资料" disabled={!maySave} onPress={panel.save} />
      {panel.isOutdated && !pending && !protocolVersion && (
        <StepButton title="按当前票据重新准备" disabled={!isIdle} onPress={panel.prepareAgain} />
      )}
      <StepButton title="选择并核对 PDF 发票" disabled={!mayPick} onPress={panel.pick} />
      {file && <Notice>{`已选择 ${file.fileName}；只在本机保留文件，退出或进入后台后需重新选择。`}</Notice>}
      {pending && (
        <Notice>原办理记录已保留。请先查询原票据，不要重新上传；文件传输完成不等于已交付或已开票。</Notice>
      )}
      {stage === 'uploading' && panel.percent !== null && <Notice>{`正在传输：${panel.percent}%`}</Notice>}
      <StepButton
        title={requestStage === 'document-init' ? '继续同一原 PDF 上传' : '上传已有电子发票'}
        variant="dark"
        disabled={!enabled || !mayPick || !file || !hasNumber}
        onPress={panel.upload}
      />
      <StepButton title="确认已有发票交付" variant="dark" disabled={!mayDeliver} onPress={panel.deliver} />
      <StepButton
        title="查询原票据办理结果"
        disabled={!isIdle || !(pending || protocolVersion)}
        onPress={panel.lookUp}
      />
      {panel.isRunning && <StepButton title="停止本次等待" onPress={panel.stopWaiting} />}
      <StepButton title="取消本次编辑" onPress={onClose} />
    </>
  );
}
