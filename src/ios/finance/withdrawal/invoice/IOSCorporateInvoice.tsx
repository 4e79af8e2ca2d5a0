/*
 * Shows the invoice page for one corporate withdrawal and passes what the user does to the
 * controller from `createInvoicePreparation`. The outer component only picks a render key; the
 * inner one holds the controller, reads its state and derives from it which fields and buttons are
 * usable. The buttons follow the order of the work: pick a PDF, upload it, confirm, submit, with a
 * check of the uploaded document when its upload was left without a known result. The controller
 * repeats the conditions that matter for upload and submission, so a disabled button isn't the
 * only guard.
 */
import { isSameJsonText } from '../../../../core/json';
import { useController } from '../../../../core/useController';
import { useOpaqueRenderKey } from '../../../../navigation/useOpaqueRenderKey';
import { useIOSUnsavedChanges } from '../../../../ui/ios/routeContext';
import { Field, Header, Notice, Screen } from '../../../../ui/widgets';
import { MessageLine, NoticePage, StepButton, wantsToLeave } from '../../../pageParts';
import { FinancialLines } from '../../FinancialLines';
import { useFinancialFocus } from '../../useFinancialRead';
import { withdrawalRecord } from '../earningsReads';
import { createInvoicePreparation, type InvoiceSubject } from './createInvoicePreparation';

interface InvoiceProps extends InvoiceSubject {
  onExit: () => void;
}

/**
 * The two entries with `isTyped: false` are filled from the withdrawal and stay read-only, since
 * `invoiceInput` refuses an invoice whose buyer or amount differs from it.
 */
const FIELDS = [
  { name: 'number', label: '发票号码', isTyped: true },
  { name: 'code', label: '发票代码（数电发票可留空）', isTyped: true },
  { name: 'sellerTaxIdentity', label: '销售方企业税号', isTyped: true },
  { name: 'buyerTaxIdentity', label: '平台购买方税号', isTyped: false },
  { name: 'amount', label: '发票金额（元）', isTyped: false },
] as const;

export function IOSCorporateInvoice(props: InvoiceProps) {
  // When the session or the withdrawal changes, a new key makes React drop the old
  // `InvoicePreparation` with its state, so what was typed for one withdrawal can't turn up under
  // another.
  const key = useOpaqueRenderKey(JSON.stringify([props.scope, props.pending.withdrawalId]));
  return <InvoicePreparation key={key} {...props} />;
}

function InvoicePreparation({ onExit, ...subject }: InvoiceProps) {
  const { scope, enabled } = subject;
  const focused = useFinancialFocus();
  const [state, page] = useController(() => createInvoicePreparation(subject), [enabled], focused);
  const { form, withdrawal, picked, confirmed, busy } = state;
  const { fields, upload } = form;
  // Until the stored draft is read, the form holds just its initial values, and saving those could
  // replace the draft.
  const isLocked = !state.loaded || busy;
  // `withdrawal` is null until the server has answered, so a row handed in by the previous page
  // isn't enough to open the form.
  const isOpen = !isLocked && withdrawal?.state === 'awaiting_invoice';
  // A picked file lives in memory and isn't part of the draft, so it counts as unsaved even when
  // the form equals its saved copy.
  const isUnsaved = picked !== null || !isSameJsonText(form, state.saved);
  useIOSUnsavedChanges(isUnsaved);

  async function leave(): Promise<void> {
    const lost = '未保存的填写和本机选择将不会保留。';
    // With nothing unsaved it exits without asking. After the question, `isShown` is asked again,
    // because the page may have gone while the dialog was open.
    if (!isUnsaved || ((await wantsToLeave('离开票据准备？', lost)) && page.isShown())) onExit();
  }

  // This return stands after all the hooks, so React sees the same hooks in the same order whether
  // or not the page has focus.
  if (!focused) return <NoticePage>已离开票据准备页，原记录仍保留。</NoticePage>;
  return (
    <Screen>
      <Header eyebrow="CORPORATE INVOICE" title="企业发票准备" />
      <StepButton title="返回原企业申请" disabled={busy} onPress={leave} />
      <Notice>
        仅处理这一笔企业申请的发票。平台会核对企业税号、票据真伪和材料安全，上传或提交均不等于审核通过或银行到账。
      </Notice>
      {!enabled && <Notice>本版可准备票据并保存本机草稿，实际上传和提交尚未开放。</Notice>}
      <MessageLine {...state} />
      {withdrawal ? (
        <FinancialLines {...withdrawalRecord(withdrawal, 'corporate', scope.accountId)} />
      ) : (
        <Notice>原企业申请尚待读取。</Notice>
      )}
      {FIELDS.map(({ name, label, isTyped }) => (
        <Field
          key={name}
          aria-label={label}
          placeholder={label}
          editable={isTyped && isOpen && upload?.stage !== 'submitting'}
          value={fields[name]}
          onChangeText={(text) => page.type({ [name]: text })}
        />
      ))}
      <Notice>
        购买方税号及金额取自原申请，不自行替换。销售方税号需填写本企业已审核税号，最终由平台核对。
      </Notice>
      <StepButton title="保存票据草稿" disabled={isLocked} onPress={page.save} />
      <StepButton title="选择发票PDF" disabled={!isOpen || upload !== null} onPress={page.pick} />
      {picked && <Notice>{`${picked.fileName} · 尚未上传`}</Notice>}
      <StepButton
        title="上传本单发票PDF"
        variant="dark"
        disabled={!enabled || !picked || busy || upload !== null}
        onPress={page.upload}
      />
      {upload && (
        <Notice>
          {upload.stage === 'transferred'
            ? '材料已传输，尚未提交审核。'
            : '原材料处理结果待核对，不会自动重复上传或提交。'}
        </Notice>
      )}
      <StepButton
        title={`${confirmed ? '已' : ''}确认票据与本企业及原单一致`}
        variant={confirmed ? 'gold' : 'light'}
        disabled={!isOpen}
        onPress={page.toggle}
      />
      <StepButton
        title="提交本单发票审核"
        variant="dark"
        disabled={!enabled || !isOpen || !confirmed || upload?.stage !== 'transferred'}
        onPress={page.submit}
      />
      {upload?.stage === 'initializing' && upload.documentId !== null && (
        <StepButton title="核对已上传原材料" disabled={busy} onPress={page.verify} />
      )}
      <StepButton title="查询原企业申请" disabled={isLocked} onPress={page.query} />
      {busy && <StepButton title="停止票据处理" onPress={page.stop} />}
    </Screen>
  );
}
