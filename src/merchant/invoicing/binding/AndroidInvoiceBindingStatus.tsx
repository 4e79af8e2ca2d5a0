/*
 * Shows how far an invoice seller's binding has come and offers no way to change it. One load
 * fills the progress; from it the panel draws the review, authorisation and invoicing steps, and a
 * notice when an earlier application is still pending. Reloading and leaving both empty the
 * progress, so the steps on screen come from the latest finished read.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { androidDateTime } from '../../../core/dateTime';
import { AndroidEditorButton, AndroidFlatSection, AndroidSectionHeading } from '../../../ui/pageChrome';
import { Notice, Outcome, TextLine } from '../../../ui/widgets';
import { SessionBound } from '../SessionBound';
import { NO_INVOICING_RIGHT } from '../setupRefusals';
import { type InvoicingPanelProps, useInvoicingPanel } from '../useInvoicingPanel';
import { bindingSentence } from './bindingError';
import { guidanceLines } from './bindingGuidance';
import { PROVIDER_LABELS, REVIEW_LABELS, SETUP_LABELS } from './bindingLabels';
import type { InvoiceSellerBindingState } from './bindingState';
import { type BindingProgress, readBindingProgress } from './readBindingProgress';

/** How far the binding of the invoice seller has come, in its three steps. Nothing can be changed here. */
export function AndroidInvoiceBindingStatus(props: InvoicingPanelProps) {
  return (
    <SessionBound session={props} mismatch="账号或社群已变化，请重新进入开票主体绑定">
      <BindingStatus {...props} />
    </SessionBound>
  );
}

/**
 * Kept apart from the exported component so that its state lives inside SessionBound and starts
 * empty for another session.
 */
function BindingStatus(props: InvoicingPanelProps) {
  const [progress, setProgress] = useState<BindingProgress | null>(null);
  const { busy, message, reload } = useInvoicingPanel(props, {
    async load(ports, running, ended) {
      // Without this, the old steps would stay beside the hint that a query is running, and beside
      // the error if it fails.
      setProgress(null);
      const read = await readBindingProgress(ports, ended);
      // An answer that comes after its run has ended is dropped.
      if (running.isCurrent()) setProgress(read);
    },
    sentenceFor: (error) =>
      bindingSentence(error, {
        forbidden: NO_INVOICING_RIGHT,
        otherwise: '绑定进度暂时无法确认，请稍后查询，不要重复提交申请',
      }),
    onLeave: () => setProgress(null),
  });

  // load returns no sentence of its own, so a message is shown as danger without asking whether
  // the run failed.
  return (
    <View>
      <AndroidSectionHeading>开票主体绑定</AndroidSectionHeading>
      <Notice>
        平台审核、微信授权和开票条件是三个独立步骤；审核通过不代表已授权或已开具发票。本页仅查看进度，不提交申请或生成授权二维码。
      </Notice>
      {busy && <TextLine kind="hint">正在查询绑定进度…</TextLine>}
      {message !== '' && <Outcome danger>{message}</Outcome>}
      {progress && <Steps state={progress.state} />}
      {progress?.pending && <Notice>有原申请记录待核对；本页只查询，不重新提交或删除原记录。</Notice>}
      <AndroidEditorButton title="查询绑定进度" variant="light" disabled={busy} onPress={reload} />
      <AndroidEditorButton title="返回发票管理" variant="light" disabled={busy} onPress={props.onClose} />
    </View>
  );
}

function Steps({ state }: { state: InvoiceSellerBindingState }) {
  // Both can be null. Without a snapshot the title says the entity is still to be checked; without
  // an application the review label stands alone, with no times. Guidance lines serve as their own
  // React keys, so they must not repeat.
  const { snapshot, application } = state;
  return (
    <AndroidFlatSection>
      <TextLine kind="title">{snapshot?.legalName ?? '经营主体资料待核对'}</TextLine>
      <TextLine kind="label">一、平台审核</TextLine>
      <TextLine>{REVIEW_LABELS[state.reviewStatus]}</TextLine>
      {application && <TextLine kind="hint">提交时间：{androidDateTime(application.submittedAt)}</TextLine>}
      {application?.reviewedAt ? (
        <TextLine kind="hint">审核时间：{androidDateTime(application.reviewedAt)}</TextLine>
      ) : null}
      <TextLine kind="label">二、微信授权</TextLine>
      <TextLine>{PROVIDER_LABELS[state.providerStatus]}</TextLine>
      <TextLine kind="label">三、开票条件</TextLine>
      <TextLine>{SETUP_LABELS[state.setupStatus]}</TextLine>
      <TextLine>
        {state.canIssue
          ? '已满足当前前置条件，仍需逐笔审核，不代表已开具发票。'
          : '仍有条件待完成，暂不能据此开票。'}
      </TextLine>
      {guidanceLines(state).map((line) => (
        <TextLine key={line} kind="hint">
          {line}
        </TextLine>
      ))}
    </AndroidFlatSection>
  );
}
