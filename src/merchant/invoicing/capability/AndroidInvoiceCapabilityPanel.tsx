/*
 * Shows what the merchant is authorised to invoice and offers a plain query and a synchronisation
 * that asks for a yes first. Loading builds a client, inspects, and keeps the inspection together
 * with that client in one state value. That value feeds the summary, the pending notice and the
 * test for whether synchronising is possible. A synchronisation starts from the snapshot on show
 * and replaces the value with its own inspection, or clears it on failure, so a new query has to
 * come before the next attempt.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { androidDateTime } from '../../../core/dateTime';
import { isConfirmed } from '../../../core/isConfirmed';
import { refusalOr } from '../../../core/messages/refusalOr';
import { AndroidEditorButton, AndroidFlatSection, AndroidSectionHeading } from '../../../ui/pageChrome';
import { Notice, Outcome, TextLine } from '../../../ui/widgets';
import { invoiceWritesEnabled } from '../invoicingPorts';
import { SessionBound } from '../SessionBound';
import { type InvoicingPanelProps, useInvoicingPanel } from '../useInvoicingPanel';
import {
  createManagedInvoiceCapabilityClient,
  type InvoiceCapabilityInspection,
  type InvoiceCapabilitySnapshot,
  type ManagedInvoiceCapabilityClient,
} from './createManagedInvoiceCapabilityClient';

const CONFIRMED = '同步结果已确认；不代表已开具发票。';
const NO_EXPIRY = '服务端未提供到期时间';

/** What WeChat lets a merchant invoice, with a button that has the server ask again. */
export function AndroidInvoiceCapabilityPanel(props: InvoicingPanelProps) {
  return (
    <SessionBound session={props} mismatch="开票授权账号或社群已变化，请重新进入">
      <CapabilityPanel {...props} />
    </SessionBound>
  );
}

const askToSync = () =>
  isConfirmed(
    '同步开票授权状态？',
    '只向服务器核对当前经营主体的微信开票能力，不代为授权、不提交开票；结果不明时仅查询，不自动再次同步。',
    { text: '确认同步' },
  );

/**
 * Pairs an inspection with the client that made it, so that a later synchronisation goes out
 * through the same ports and scope as the snapshot it starts from.
 */
type Result = InvoiceCapabilityInspection & { client: ManagedInvoiceCapabilityClient };

function CapabilityPanel(props: InvoicingPanelProps) {
  const [result, setResult] = useState<Result | null>(null);
  // The hook supplies the busy state, the message and the run handle; this component only adds
  // what to load, how to word an error and what to drop on leaving.
  const { busy, message, failed, askAndRun, reload } = useInvoicingPanel(props, {
    async load(ports, running) {
      // Dropped before the read, so a failed query leaves no old snapshot on show and no way to
      // synchronise from one.
      setResult(null);
      const client = createManagedInvoiceCapabilityClient(ports);
      const inspection = await client.inspect(running.signal);
      // The read may end after this run has been superseded, and a late answer must not overwrite
      // newer state.
      if (running.isCurrent()) setResult({ ...inspection, client });
      // Only an inspection that settled a stored synchronisation carries the confirmation; a plain
      // read confirms nothing.
      return inspection.confirmed ? CONFIRMED : '';
    },
    sentenceFor: (error) => refusalOr(error, '开票授权结果暂时无法确认，请重新查询，原同步记录保留。'),
    onLeave: () => setResult(null),
  });
  const writesOn = invoiceWritesEnabled(props.ports);
  // A pending record blocks only synchronising, and the query button stays usable because it is
  // how the record gets settled. The client repeats these checks itself, since the state may
  // change between this render and the request.
  const canSync = writesOn && !busy && result !== null && !result.pending && result.snapshot.workspace.active;

  function sync(): void {
    if (!result) return;
    // Taken before the dialog opens, so the yes applies to the snapshot that was on show when the
    // button was pressed.
    const { client, snapshot } = result;
    void askAndRun(askToSync, async ({ signal, isCurrent }) => {
      // Stays null unless the client returns an inspection. After a refusal the summary therefore
      // disappears and canSync is false until a query succeeds.
      let next: Result | null = null;
      try {
        next = { ...(await client.sync(snapshot, signal)), client };
      } finally {
        // Runs on success and failure alike, but leaves the state alone once the run is no longer
        // current.
        if (isCurrent()) setResult(next);
      }
      return CONFIRMED;
    });
  }

  return (
    <View>
      <AndroidSectionHeading>开票授权状态</AndroidSectionHeading>
      <Notice>
        收款授权、平台审核与微信开票授权不是同一流程；授权状态更新不等于已具备全部开票条件，也不代表已开具发票。
      </Notice>
      {!writesOn && <Notice>暂时只能查看授权状态，主动同步尚未开放。</Notice>}
      {busy && <TextLine kind="hint">正在核对开票授权状态…</TextLine>}
      {message !== '' && <Outcome danger={failed}>{message}</Outcome>}
      {result && <Authorization {...result.snapshot} />}
      {result?.pending && <Notice danger>原同步结果尚未确认，仅可查询，不会重复同步。</Notice>}
      <AndroidEditorButton
        title="查询授权状态与原同步结果"
        variant="light"
        disabled={busy}
        onPress={reload}
      />
      <AndroidEditorButton title="同步开票授权状态" disabled={!canSync} onPress={sync} />
      <AndroidEditorButton title="返回发票管理" variant="light" disabled={busy} onPress={props.onClose} />
    </View>
  );
}

/**
 * A missing capability gives undefined and a time the server never set gives null; both end in the
 * fallback text.
 */
const timeOr = (time: string | null | undefined, none: string) => (time ? androidDateTime(time) : none);

function Authorization({ workspace, capability }: InvoiceCapabilitySnapshot) {
  // False for manual fallback and also when there is no capability at all, so both read as not yet
  // confirmed.
  const isAutomatic = capability?.authorizationMode === 'TENCENT_AUTOMATIC';
  // One false condition is enough to withhold a kind of invoice: an active workspace with ordinary
  // authorisation but providerReady false still shows 暂不可用.
  const usable = (isAuthorized: boolean) =>
    workspace.active && workspace.providerReady && isAuthorized ? '授权可用' : '暂不可用';
  return (
    <AndroidFlatSection>
      <TextLine kind="title">{workspace.merchantName}</TextLine>
      <TextLine>{workspace.capabilityLabel}</TextLine>
      <TextLine>授权方式：{isAutomatic ? '微信开票服务授权' : '尚未确认微信自动开票授权'}</TextLine>
      <TextLine>普通发票：{usable(workspace.ordinaryAuthorized)}</TextLine>
      <TextLine>专用发票：{usable(workspace.specialAuthorized)}</TextLine>
      <TextLine kind="hint">最近同步：{timeOr(capability?.lastSyncedAt, '暂无同步记录')}</TextLine>
      <TextLine kind="hint">
        最近成功查询：{timeOr(capability?.lastSuccessfulSyncAt, '暂无成功记录')}
      </TextLine>
      <TextLine kind="hint">安全设置有效期：{timeOr(capability?.securityExpiresAt, NO_EXPIRY)}</TextLine>
      <TextLine kind="hint">开票资源有效期：{timeOr(capability?.resourceExpiresAt, NO_EXPIRY)}</TextLine>
      <TextLine>
        {workspace.providerReady
          ? '当前通道检查已通过；实际开票仍由服务端逐单核验。'
          : '当前通道尚未确认就绪，不能据此自动开票。'}
      </TextLine>
    </AndroidFlatSection>
  );
}
