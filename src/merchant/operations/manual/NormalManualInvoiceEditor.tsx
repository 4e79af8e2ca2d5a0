import { StyleSheet, View } from 'react-native';

import { yuanText } from '../../../core/money';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../ui/pageChrome';
import { Notice, Outcome, TextLine } from '../../../ui/widgets';
import { isStanding } from './manualInvoiceJournal';
import type { ManualStage } from './manualInvoiceRequest';
import {
  type ManualInvoiceEditor,
  type ManualInvoiceEditorProps,
  useManualInvoiceEditor,
} from './useManualInvoiceEditor';

interface StageProps {
  editor: ManualInvoiceEditor;
}

const isUnsettled = (editor: ManualInvoiceEditor, stage: ManualStage) =>
  editor.entryOf(stage)?.receipt === null;
const waitsForEarlier = (editor: ManualInvoiceEditor) =>
  isUnsettled(editor, 'manual-review') || isUnsettled(editor, 'document-init');

/** Issues one invoice by hand: the review, the upload of its PDF, and then its number and date. */
export function NormalManualInvoiceEditor(props: ManualInvoiceEditorProps) {
  const editor = useManualInvoiceEditor(props);
  const { invoice, busy, message } = editor;
  return (
    <View testID="android-normal-manual-invoice">
      <TextLine kind="title">{`普通发票手工办理 · ${props.invoice.number}`}</TextLine>
      {message !== '' && <Outcome danger={editor.failed}>{message}</Outcome>}
      <AndroidEditorButton title="查询原手工开票记录" variant="light" disabled={busy} onPress={editor.load} />
      {busy && <Notice>正在核对原手工开票记录…</Notice>}
      {invoice && (
        <>
          {waitsForEarlier(editor) && (
            <Notice>本机有前序结果未确认，请先查询或恢复原阶段，不会跳过继续提交。</Notice>
          )}
          <TextLine kind="label">{`当前票面金额：${yuanText(invoice.amountMinor)} · ${invoice.statusLabel}`}</TextLine>
          {!invoice.manualEligible && <Notice>当前申请不具备手工办理条件，只能查询原记录。</Notice>}
          {invoice.issuanceMethod === 'manual' ? (
            <Notice>原申请已选择手工开票，可按当前原单继续；不要求本机补造审核历史。</Notice>
          ) : (
            <Review editor={editor} />
          )}
          <Lookup editor={editor} stage="manual-review" title="查询原手工审核回执" />
          <Upload editor={editor} />
          <Lookup editor={editor} stage="document-init" title="查询原文件授权回执" />
          <View style={styles.issue}>
            <Issue editor={editor} />
          </View>
          <Lookup editor={editor} stage="issue" title="查询原开票确认回执" />
        </>
      )}
    </View>
  );
}

function Review({ editor }: StageProps) {
  const entry = editor.entryOf('manual-review');
  return (
    <>
      <AndroidAuthoringField
        label="手工审核说明"
        maxLength={500}
        editable={editor.mayWrite}
        {...editor.field('reason')}
      />
      <AndroidEditorButton
        title={isStanding(entry) ? '恢复原手工审核' : '确认手工审核'}
        disabled={!editor.mayWrite || entry?.status === 'completed'}
        onPress={editor.review}
      />
    </>
  );
}

function Upload({ editor }: StageProps) {
  const isReviewed = editor.invoice?.issuanceMethod === 'manual' && !isUnsettled(editor, 'manual-review');
  return (
    <>
      <AndroidEditorButton
        title={editor.hasPdf ? '重新选择原PDF' : '选择原PDF'}
        variant="light"
        disabled={!editor.mayWrite}
        onPress={editor.choosePdf}
      />
      <AndroidEditorButton
        title={isStanding(editor.entryOf('document-init')) ? '续期原文件授权并上传' : '授权并上传原PDF'}
        disabled={!editor.mayWrite || !editor.hasPdf || !isReviewed}
        onPress={editor.upload}
      />
    </>
  );
}

function Issue({ editor }: StageProps) {
  const { mayWrite, field } = editor;
  const entry = editor.entryOf('issue');
  const isFixed = isStanding(entry);
  const editable = mayWrite && !isFixed;
  return (
    <>
      <AndroidAuthoringField
        label="发票代码（可空）"
        maxLength={64}
        editable={editable}
        {...field('invoiceCode')}
      />
      <AndroidAuthoringField label="发票号码" maxLength={64} editable={editable} {...field('invoiceNo')} />
      <AndroidAuthoringField
        label="真实开票日期（YYYY-MM-DD）"
        maxLength={10}
        editable={editable}
        {...field('issuedOn')}
      />
      <AndroidEditorButton
        title={isFixed ? '恢复原开票确认' : '确认开票信息'}
        disabled={!mayWrite || !editor.hasGrant || waitsForEarlier(editor) || entry?.status === 'completed'}
        onPress={editor.issue}
      />
    </>
  );
}

function Lookup({ editor, stage, title }: StageProps & { stage: ManualStage; title: string }) {
  if (!editor.entryOf(stage)) return null;
  return (
    <AndroidEditorButton
      title={title}
      variant="light"
      disabled={editor.busy}
      onPress={() => editor.lookUp(stage)}
    />
  );
}

const styles = StyleSheet.create({ issue: { marginTop: 16 } });
