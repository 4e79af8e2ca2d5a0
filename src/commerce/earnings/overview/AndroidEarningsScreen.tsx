import { useRef, useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { useReading } from '../../../core/useReading';
import type { Navigate } from '../../../navigation/routes';
import { AndroidListStatus } from '../../../ui/AndroidListStatus';
import { AndroidSubpageHeader } from '../../../ui/pageChrome';
import { Button, type Choice, ChoiceRow, Notice, Screen, SectionTitle } from '../../../ui/widgets';
import { AndroidCorporateWithdrawalPanel } from '../corporate/AndroidCorporateWithdrawalPanel';
import type { EarningsReadClient } from '../createAndroidEarningsReadClient';
import { AndroidPersonalWithdrawalPanel } from '../personal/AndroidPersonalWithdrawalPanel';
import type { CreatePersonalApplication } from '../personal/createPersonalWithdrawalApplication';
import type { WithdrawalSource } from '../records/earningsRecords';
import { CorporateHistory } from './CorporateHistory';
import { EarningsSummary, PayeeBlock, WithdrawalAvailability } from './earningsBlocks';
import { useWithdrawalList } from './useWithdrawalList';
import { WithdrawalCard } from './withdrawalCards';

export const EARNINGS_HEADER = { title: '收益与提现记录', backLabel: '返回我的' };

const SOURCES: Choice<WithdrawalSource>[] = [
  { value: 'legacy', label: '历史记录' },
  { value: 'personal', label: '个人提现' },
  { value: 'company', label: '企业提现' },
];

export interface AndroidEarningsScreenProps {
  client: EarningsReadClient;
  navigate: Navigate;
  createPersonal?: CreatePersonalApplication;
}

export function AndroidEarningsScreen(props: AndroidEarningsScreenProps) {
  const [source, setSource] = useState<WithdrawalSource>('legacy');
  return <EarningsWorkspace key={props.client.scopeKey} {...props} source={source} onSelect={setSource} />;
}

interface EarningsWorkspaceProps extends AndroidEarningsScreenProps {
  source: WithdrawalSource;
  onSelect: (source: WithdrawalSource) => void;
}

type OpenPanel = { kind: 'personal' } | { kind: 'company'; withdrawalId?: string };

function EarningsWorkspace({ client, navigate, createPersonal, source, onSelect }: EarningsWorkspaceProps) {
  const [revision, setRevision] = useState(0);
  const [historyRevision, setHistoryRevision] = useState(0);
  const [panel, setPanel] = useState<OpenPanel | null>(null);
  const summary = useReading([client, revision], {
    read: client.summary,
    failure: '信息读取失败',
    paused: panel !== null,
  });
  const payee = useReading([client, revision], { read: client.kyc, failure: '认证信息读取失败' });
  const list = useWithdrawalList(client, source);
  const hasList = source !== 'company';

  const offset = useRef((): number => 0);
  const { height } = useWindowDimensions();
  const [minHeight, setMinHeight] = useState(0);
  function select(chosen: WithdrawalSource): void {
    onSelect(chosen);
    void summary.refresh();
    void payee.refresh();
    // Without this room, a kind with few records would move the button that was pressed.
    setMinHeight(offset.current() + height);
  }

  const readAgain = () => setRevision((last) => last + 1);
  function reload(): void {
    readAgain();
    setHistoryRevision((last) => last + 1);
    list.refresh();
  }

  const returns = { onBack: () => setPanel(null), onChanged: reload };
  if (panel?.kind === 'personal' && createPersonal) {
    return <AndroidPersonalWithdrawalPanel createApplication={createPersonal} {...returns} />;
  }
  if (panel?.kind === 'company') {
    return (
      <AndroidCorporateWithdrawalPanel
        createClient={client.corporate}
        withdrawalId={panel.withdrawalId}
        {...returns}
      />
    );
  }

  const above = (
    <>
      <AndroidSubpageHeader {...EARNINGS_HEADER} onBack={() => navigate('account')} />
      <Notice>
        企业提现按企业认证与当前服务能力申请，个人微信确认收款仍单独处理。审核通过不等于已到账。
      </Notice>
      <EarningsSummary reading={summary} />
      <PayeeBlock payee={{ ...payee, reload: readAgain }} />
      <SectionTitle>提现记录</SectionTitle>
      <ChoiceRow
        choices={SOURCES}
        selected={source}
        onSelect={select}
        layout="scrollingChips"
        tone="dark"
        role="button"
      />
      {source === 'legacy' ? (
        <Notice>
          历史记录不能按当前认证类型推断收款主体。个人和企业的新流程请分别查看，不将同一笔记录重复合计。
        </Notice>
      ) : (
        <WithdrawalAvailability client={client} revision={revision} kind={source} />
      )}
      {source === 'personal' && (
        <>
          {createPersonal && (
            <Button
              title="个人提现申请与原单恢复"
              variant="light"
              onPress={() => setPanel({ kind: 'personal' })}
            />
          )}
          <Notice>目前仅能查看最近50条记录，每次显示10条；更早记录暂未展示。</Notice>
        </>
      )}
      {hasList ? (
        <AndroidListStatus
          loading={list.loading}
          error={list.refreshError}
          count={list.visibleItems.length}
          total={list.total}
          name="提现记录"
          unit="条"
          emptyMessage="暂无提现记录"
          onRetry={list.refresh}
        />
      ) : (
        <>
          <Button
            title="企业提现申请与原单恢复"
            variant="light"
            onPress={() => setPanel({ kind: 'company' })}
          />
          <CorporateHistory
            client={client}
            revision={historyRevision}
            onEnter={(withdrawalId) => setPanel({ kind: 'company', withdrawalId })}
          />
        </>
      )}
    </>
  );

  return (
    <Screen
      virtualized
      androidCompact
      offset={offset}
      contentContainerStyle={{ minHeight }}
      keptAbove={above}
      refreshing={payee.loading || (hasList && list.loading)}
      onRefresh={reload}
      loadingMore={hasList && list.loadingMore}
      moreError={hasList ? list.moreError : ''}
      onEndReached={() => hasList && list.hasMore && list.loadMore()}
    >
      {list.visibleItems.map((record) => (
        <WithdrawalCard key={record.id} record={record} />
      ))}
    </Screen>
  );
}
