/*
 * Shows a merchant the operating entity on record and lets it submit that entity for platform
 * review. Loading fetches one BindingApplication, which holds both the standing on display and the
 * functions that submit and look for a pending record. A submission goes from the button through a
 * question naming the entity to opened.submit, and the standing that comes back replaces the one
 * on screen. Loading, asking and failures run through the shared invoicing panel hook.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { androidDateTime } from '../../../core/dateTime';
import { isConfirmed } from '../../../core/isConfirmed';
import { AndroidEditorButton, AndroidFlatSection, AndroidSectionHeading } from '../../../ui/pageChrome';
import { Notice, Outcome, TextLine } from '../../../ui/widgets';
import { invoiceWritesEnabled } from '../invoicingPorts';
import { SessionBound } from '../SessionBound';
import { type InvoicingPanelProps, useInvoicingPanel } from '../useInvoicingPanel';
import { bindingSentence } from './bindingError';
import { REVIEW_LABELS } from './bindingLabels';
import type { SellerBindingSnapshot } from './bindingState';
import {
  type ApplicationStanding,
  type BindingApplication,
  isOpenForSubmission,
  openBindingApplication,
  submissionClosed,
} from './openBindingApplication';

interface Props extends InvoicingPanelProps {
  backLabel?: string;
}

const MAY_NOT_APPLY = '未获得主体申请权限，请联系社群主或平台管理员';

/** Where a merchant checks its operating entity and submits it for review as the seller on its invoices. */
export function AndroidInvoiceBindingApplication(props: Props) {
  // The state sits in the inner panel, so a change of account, community or token drops it
  // together with the panel.
  return (
    <SessionBound session={props} mismatch="账号或社群已变化，请重新进入主体申请">
      <ApplicationPanel {...props} />
    </SessionBound>
  );
}

const askToSubmit = ({ legalName, taxpayerIdMasked }: SellerBindingSnapshot) =>
  isConfirmed(
    '核对当前经营主体',
    `${legalName}\n纳税识别信息：${taxpayerIdMasked}\n确认后仅提交平台审核，不会完成微信授权、开具发票或开启支付。`,
    { text: '确认主体并提交' },
    '返回核对',
  );

function ApplicationPanel(props: Props) {
  const [opened, setOpened] = useState<BindingApplication | null>(null);
  const { busy, message, failed, askAndRun, reload } = useInvoicingPanel(props, {
    async load(ports, running, ended) {
      // Cleared before the request, so an entity from the earlier load can't be submitted while a
      // new one is on its way.
      setOpened(null);
      const application = await openBindingApplication(ports, ended);
      if (running.isCurrent()) setOpened(application);
    },
    sentenceFor: (error) =>
      bindingSentence(error, {
        forbidden: MAY_NOT_APPLY,
        otherwise: '申请结果暂未确认，请查询原申请，不要重复提交',
      }),
    onLeave(interrupted) {
      setOpened(null);
      return interrupted.message;
    },
    busyWhileAsking: true,
  });
  const writesOn = invoiceWritesEnabled(props.ports);
  const standing = opened?.standing;
  // After a failure the button stays off even with a standing on screen; the way on is to query
  // the application again.
  const canSubmit = writesOn && !busy && !failed && standing !== undefined && isOpenForSubmission(standing);

  function submit(): void {
    // Taken when the button is pressed: the entity in the question belongs to the same
    // standing.state that is submitted.
    const entity = standing?.state.snapshot;
    if (!opened || !entity) return;
    void askAndRun(
      () => askToSubmit(entity),
      async (running) => {
        const show = (next: ApplicationStanding) =>
          running.isCurrent() && setOpened({ ...opened, standing: next });
        // Asked again after the question, because writesOn dates from an earlier render. The
        // refusal is returned as a message, and nothing is sent.
        if (!invoiceWritesEnabled(props.ports)) return submissionClosed().message;
        try {
          show(await opened.submit(standing.state));
        } catch (error) {
          // The failed submission may have left a record, so the notice about it is brought up to
          // date before the error goes on. A failed lookup gives null and doesn't hide the first
          // error.
          show({ ...standing, pending: await opened.hasPending().catch(() => null) });
          throw error;
        }
        return '申请已提交平台审核；审核通过不代表已完成微信授权或已开具发票。';
      },
    );
  }

  return (
    <View>
      <AndroidSectionHeading>开票主体审核申请</AndroidSectionHeading>
      <Notice>
        请先核对当前经营主体。提交只进入平台审核，不完成微信授权、不生成二维码，也不会开票或开启支付。
      </Notice>
      {!writesOn && <Notice>暂时只能核对经营主体，提交审核尚未开放。</Notice>}
      {busy && <TextLine kind="hint">正在核对原申请…</TextLine>}
      {message !== '' && <Outcome danger={failed}>{message}</Outcome>}
      {standing && <Entity {...standing} />}
      {standing?.pending && <Notice>有原申请待核对，只能查询原申请，不会重复提交。</Notice>}
      <AndroidEditorButton title="核对主体并提交审核" disabled={!canSubmit} onPress={submit} />
      <AndroidEditorButton title="查询原申请" variant="light" disabled={busy} onPress={reload} />
      <AndroidEditorButton
        title={props.backLabel ?? '返回发票管理'}
        variant="light"
        disabled={busy}
        onPress={props.onClose}
      />
    </View>
  );
}

function Entity({ state: { snapshot, reviewStatus, application }, canApply }: ApplicationStanding) {
  return (
    <AndroidFlatSection>
      <TextLine kind="label">当前经营主体</TextLine>
      {snapshot ? (
        <>
          <TextLine>{snapshot.legalName}</TextLine>
          <TextLine>纳税识别信息：{snapshot.taxpayerIdMasked}</TextLine>
        </>
      ) : (
        <TextLine>尚未取得可核对的经营主体，请联系管理员。</TextLine>
      )}
      <TextLine>{REVIEW_LABELS[reviewStatus]}</TextLine>
      {application && <TextLine kind="hint">申请时间：{androidDateTime(application.submittedAt)}</TextLine>}
      {!canApply && <TextLine kind="hint">{MAY_NOT_APPLY}。</TextLine>}
    </AndroidFlatSection>
  );
}
