import { type ReactElement, useEffect, useRef } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

import { AndroidEditorButton } from '../../../ui/pageChrome';
import { ButtonRow, Notice, Outcome, Screen, TextLine } from '../../../ui/widgets';
import { AndroidManagedInvoices } from '../../invoicing/managed/AndroidManagedInvoices';
import { FinanceSummary } from './FinanceSummary';
import { PAGE_SIZE, PANES } from './panes';
import { RecordList } from './RecordList';
import { useMerchantWorkspace, type Workspace, type WorkspaceInputs } from './useMerchantWorkspace';

export function MerchantWorkspace({ header, ...inputs }: WorkspaceInputs & { header: ReactElement }) {
  const { accountId, communityId, token } = inputs;
  const workspace = useMerchantWorkspace(inputs);
  const { pane, message, busy, dashboard, total, managed, editor } = workspace;
  return (
    <Screen
      androidCompact
      refreshing={busy || managed.isBusy || editor.isBusy}
      onRefresh={workspace.refresh}
      pullable={!workspace.operation.busy}
    >
      {header}
      <PaneTabs workspace={workspace} />
      {!workspace.writesOpen && (
        <Notice>
          {pane === 'refunds'
            ? '本版本仅查询此退款列表，暂不提交审核决定。'
            : '本版本只查询开票记录，开票及票据上传暂未开放。'}
        </Notice>
      )}
      {workspace.isUnsettled && (
        <Outcome danger>上次经营操作结果未确认，请先核对原记录；不会自动重复执行。</Outcome>
      )}
      {message !== '' && (
        // Of the cards, only a fee's doesn't show what has come of a press on it.
        <Outcome inPlace={!workspace.failed && pane !== 'fees'} danger={workspace.failed}>
          {message}
        </Outcome>
      )}
      {pane === 'automatic' && (
        <AndroidManagedInvoices
          key={workspace.reloads}
          {...{ accountId, communityId, token }}
          {...managed.reports}
        />
      )}
      {busy && <TextLine kind="hint">正在查询或处理，请稍候…</TextLine>}
      {dashboard && (
        <FinanceSummary dashboard={dashboard} limit={workspace.lineLimit} onUnfold={workspace.unfold} />
      )}
      <RecordList workspace={workspace} />
      {total === 0 && !busy && <Notice>当前查询范围暂无记录</Notice>}
      {total !== undefined && <Paging workspace={workspace} total={total} />}
      <AndroidEditorButton
        title="打开自动开票工作区"
        variant="light"
        onPress={() => workspace.changePane('automatic')}
      />
    </Screen>
  );
}

function PaneTabs({ workspace }: { workspace: Workspace }) {
  const strip = useRef<ScrollView>(null);
  // The last tab lies beyond the edge of a phone, and it can be opened from elsewhere.
  const reveal = () => strip.current?.scrollToEnd({ animated: false });
  const isAtEnd = workspace.pane === 'automatic';
  useEffect(() => {
    if (isAtEnd) reveal();
  }, [isAtEnd]);

  return (
    <ScrollView
      ref={strip}
      onContentSizeChange={isAtEnd ? reveal : undefined}
      horizontal
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      style={styles.strip}
      contentContainerStyle={styles.tabs}
      testID="android-finance-tabs"
    >
      {PANES.map(({ pane, label }) => (
        <AndroidEditorButton
          key={pane}
          title={pane === workspace.pane ? `当前 · ${label}` : label}
          variant="light"
          narrow
          disabled={workspace.isBlocked}
          onPress={() => workspace.changePane(pane)}
          testID="android-finance-tab"
        />
      ))}
    </ScrollView>
  );
}

function Paging({ workspace, total }: { workspace: Workspace; total: number }) {
  const { page, turnPage } = workspace;
  const isHeld = workspace.busy || workspace.isDirty;
  return (
    <>
      <TextLine kind="hint">{`共 ${total} 条 · 第 ${page} 页`}</TextLine>
      <ButtonRow>
        <AndroidEditorButton
          title="上一页"
          variant="light"
          disabled={isHeld || page === 1}
          onPress={() => turnPage(page - 1)}
        />
        <AndroidEditorButton
          title="下一页"
          variant="light"
          disabled={isHeld || page * PAGE_SIZE >= total}
          onPress={() => turnPage(page + 1)}
        />
      </ButtonRow>
    </>
  );
}

const styles = StyleSheet.create({
  strip: { flexGrow: 0, marginBottom: 10 },
  tabs: { gap: 8 },
});
