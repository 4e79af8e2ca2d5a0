/*
 * Lets someone who manages a community's growth walk from its batches to the codes of one batch
 * and disable a code. The outer component checks the right and scopes everything to the account,
 * community and context. Inside, the chosen batch and code decide which list and which form are
 * shown, and a confirmed write bumps a counter that remounts the list.
 */
import { useReducer, useState } from 'react';

import { grantedAccess, holds } from '../../../core/session/requireRight';
import type { AccessContext } from '../../../navigation/access';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, Empty, Notice, SectionTitle, SpacedButton } from '../../../ui/widgets';
import { FinancialLines } from '../../finance/FinancialLines';
import { IOSGrowthManagement } from '../management/IOSGrowthManagement';
import { redemptionCodesPath } from '../management/redemptionManagementOperation';
import { redemptionInventoryPage } from './redemptionInventoryPage';
import { useRecordList } from './useRecordList';

interface Owner {
  token: string;
  accountId: string;
  communityId: string;
}

/**
 * The community id is left out because it is taken from the access context and not from the
 * caller.
 */
type IOSRedemptionInventoryProps = Omit<Owner, 'communityId'> & { access: AccessContext | null };

/** The current community's codes, for someone who manages its growth; nothing for anyone else. */
export function IOSRedemptionInventory({ token, accountId, access }: IOSRedemptionInventoryProps) {
  const communityId = access?.currentCommunity?.communityId;
  // The right is checked against this very account and community, so a context that belongs to
  // another account shows nothing.
  if (!token || !communityId || !grantedAccess(access, { accountId, communityId }, holds('growth.manage'))) {
    return null;
  }
  return (
    <OpaqueRenderScope identity={JSON.stringify([token, accountId, communityId, access.contextVersion])}>
      <CommunityInventory {...{ token, accountId, communityId }} />
    </OpaqueRenderScope>
  );
}

function CommunityInventory(owner: Owner) {
  // Three states follow each other: empty shows the batches and the form for a new one, a batch id
  // alone shows its codes, and a code id added to it opens the disable form. Going back resets
  // both, so no code stays chosen without its batch.
  const [{ batchId, codeId }, choose] = useState<{ batchId?: string; codeId?: string }>({});
  // The count is part of the list's key. After one confirmed write batches:0 becomes batches:1,
  // and the list is mounted again and reads from the start.
  const [refreshes, refresh] = useReducer((count: number) => count + 1, 0);
  return (
    <>
      <SectionTitle>当前社群兑换码管理</SectionTitle>
      <Notice>管理操作需平台开放后才可提交；当前可查看记录并保存草稿。</Notice>
      {batchId ? (
        <SpacedButton title="返回兑换批次" variant="light" onPress={() => choose({})} />
      ) : (
        <IOSGrowthManagement operation="batch" {...owner} onConfirmed={refresh} />
      )}
      <InventoryList
        key={`${batchId ?? 'batches'}:${refreshes}`}
        {...{ ...owner, batchId, codeId }}
        onChoose={(id) => choose(batchId ? { batchId, codeId: id } : { batchId: id })}
      />
      {codeId !== undefined && (
        <IOSGrowthManagement
          key={codeId}
          operation="disable"
          {...{ ...owner, batchId }}
          targetId={codeId}
          onConfirmed={refresh}
        />
      )}
    </>
  );
}

interface InventoryListProps extends Owner {
  batchId?: string;
  codeId?: string;
  onChoose: (id: string) => void;
}

/**
 * Serves both levels: with a batch id it lists that batch's codes, without one the batches.
 */
function InventoryList({ batchId, codeId, onChoose, ...owner }: InventoryListProps) {
  const paused = !useIOSRouteFocus().focused;
  // The batch id is encoded here because redemptionCodesPath appends this part unchanged.
  const rest = batchId ? `batches/${encodeURIComponent(batchId)}/codes/page` : 'batches/page';
  const list = useRecordList({ ...owner, paused }, redemptionCodesPath(owner.communityId, rest), (reply) =>
    redemptionInventoryPage(reply, owner.communityId, batchId),
  );
  // An error keeps the rows already read on screen, but it blocks loading more, so reading goes on
  // through the retry button.
  const { loading, error } = list;
  return (
    <>
      {loading && <Notice>正在读取兑换码记录…</Notice>}
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <SpacedButton
            title="重试读取兑换码记录"
            variant="light"
            disabled={paused || loading}
            onPress={list.retry}
          />
        </>
      )}
      {list.loaded && !loading && error === '' && list.total === 0 && <Empty>暂无兑换码记录</Empty>}
      {list.visibleItems.map(({ id, title, detail }) => (
        <FinancialLines key={id} title={title} lines={[detail]}>
          <Button
            title={batchId ? '管理此兑换码' : '查看此批次状态'}
            variant={id === codeId ? 'gold' : 'light'}
            disabled={paused}
            onPress={() => onChoose(id)}
          />
        </FinancialLines>
      ))}
      {list.hasMore && (
        <SpacedButton
          title="更多兑换码记录"
          variant="light"
          disabled={paused || list.loadingMore || error !== ''}
          onPress={list.loadMore}
        />
      )}
    </>
  );
}
