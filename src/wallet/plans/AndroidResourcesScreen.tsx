/*
 * Shows a community's plan, quota, purchased add-ons and the plans on offer to a member with the
 * finance right. The outer component checks the right and the community id, and then mounts a
 * workspace keyed on the account, token, community and access version. The workspace reads its
 * three sections through one client, each with its own loading, error and retry, so that one
 * failure leaves the others standing. The plans it has read also feed `usePlanChoice`, whose
 * result decides which plan card may open a purchase.
 */
import type { ReactNode } from 'react';

import { apiRequest } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { isUuidText } from '../../core/ids';
import { usePagedList } from '../../core/paging/usePagedList';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { type Reading, useReading } from '../../core/useReading';
import { type AccessContext, androidBusinessPermission } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Button, Notice, Screen, SectionTitle } from '../../ui/widgets';
import { createAndroidResourceReadClient, NOT_A_RESOURCE_MANAGER } from './createAndroidResourceReadClient';
import { CurrentPlanCard, PlanCard } from './PlanCards';
import { AllocationCard, EntitlementCard } from './ResourceCards';
import type { ResourceEntitlement } from './resourceRecords';
import { usePlanChoice } from './usePlanChoice';

export interface AndroidResourcesScreenProps {
  accountId: string;
  token: string;
  /**
   * `null` leaves the screen without a known right, and without a community unless `communityId`
   * is given.
   */
  access: AccessContext | null;
  /** The current community when it's left out. */
  communityId?: string;
  navigate: Navigate;
  /**
   * Called after a purchase, before the sections are read again.
   */
  onRefreshAccess?: () => Promise<unknown>;
}

/** A community's plan, its quota and add-ons, and the plans that it could move up to. */
export function AndroidResourcesScreen(props: AndroidResourcesScreenProps) {
  const { accountId, token, access, navigate } = props;
  const communityId = props.communityId ?? access?.currentCommunity?.communityId;
  // The parts that the workspace's state depends on. When one changes, a new key mounts a fresh
  // workspace, so nothing read for another account or community stays on the page.
  const key = useOpaqueRenderKey([accountId, token, communityId, access?.contextVersion].join(':'));
  const isPermitted = androidBusinessPermission(access, accountId, communityId, ['finance.manage']);
  const header = (
    <AndroidSubpageHeader
      title="版本权益与增值服务"
      backLabel="返回社群管理"
      onBack={() => navigate('management', communityId)}
    />
  );
  // The id must be a UUID before the workspace mounts, because its client puts the id into request
  // paths.
  if (isPermitted && isUuidText(communityId)) {
    return <Workspace key={key} {...props} communityId={communityId} header={header} />;
  }
  // A missing right is named before a malformed id, so the id's message shows just to those who
  // hold the right.
  return (
    <Screen androidCompact>
      {header}
      <Notice danger>{isPermitted ? '内容标识无效，请重新进入' : NOT_A_RESOURCE_MANAGER}</Notice>
    </Screen>
  );
}

/**
 * The read function is also the scope of the reading, so it must keep its identity between
 * renders. The client's methods do, as long as `useScoped` keeps the client; an inline function
 * here would start a new read in each render.
 */
const useResourceSection = <T,>(read: (signal: AbortSignal) => Promise<T>) =>
  useReading([read], { read, failure: '资源读取失败' });

/**
 * Shows one state at a time: loading hides an earlier error, and with neither there's nothing to
 * draw. The retry reloads this section alone.
 */
function SectionStatus(props: { section: Reading<unknown>; loading: string; retry: string }) {
  const { loading, error, reload } = props.section;
  if (loading) return <Notice>{props.loading}</Notice>;
  if (!error) return null;
  return (
    <>
      <Notice danger>{error}</Notice>
      <Button title={props.retry} variant="light" onPress={reload} />
    </>
  );
}

function Workspace(props: AndroidResourcesScreenProps & { communityId: string; header: ReactNode }) {
  const { accountId, token, communityId, navigate, onRefreshAccess } = props;
  // The scope is empty because the key above already mounts a new workspace for a new account or
  // community. The lease doesn't follow the foreground, so reads under way stay valid when the app
  // goes to the background.
  const { isCurrent } = useLease([], { followsForeground: false });
  const client = useScoped([isCurrent], () =>
    createAndroidResourceReadClient({ accountId, token, request: apiRequest, isCurrent }, communityId),
  );
  const plans = useResourceSection(client.plan);
  const allocation = useResourceSection(client.allocation);
  // The add-ons come page by page, unlike the other two sections. `identify` tells entries apart
  // by id, and a refresh replaces the list instead of adding to it.
  const entitlements = usePagedList<ResourceEntitlement>({
    scopeKey: `${accountId}:${communityId}:resources`,
    identify: ({ id }) => id,
    loadPage: (page, pageSize, signal) => client.entitlements(page, pageSize, signal),
    replaceOnRefresh: true,
  });
  const workspace = plans.value;
  // Gets the plans as they stand, which is no value at all until the first read succeeds.
  const choice = usePlanChoice(accountId, token, workspace);

  // Serves both the pull gesture and the button at the bottom, so the three sections are asked for
  // together.
  function refreshAll(): void {
    plans.reload();
    allocation.reload();
    entitlements.refresh();
  }

  // Waits for the access to be renewed before it reloads the sections, as a purchase can change
  // both. Without a callback it reloads at once.
  async function refreshAfterPurchase(): Promise<void> {
    await onRefreshAccess?.();
    refreshAll();
  }

  // The list of add-ons drives the endless scrolling; once it has no more pages, reaching the end
  // does nothing. The pull indicator stays until all three sections have finished loading.
  return (
    <Screen
      androidCompact
      virtualized
      refreshing={plans.loading || allocation.loading || entitlements.loading}
      onRefresh={refreshAll}
      onEndReached={entitlements.hasMore ? entitlements.loadMore : undefined}
    >
      {props.header}
      <Notice>
        {androidProductionBusinessEnabled
          ? '独立增值包暂停售卖，已购权益仍可查询。年费由用户逐次确认购买，不会自动扣款。'
          : '独立增值包暂停售卖，已购权益仍可查询。本版本暂不支持升级或手工续费，不会自动扣款。'}
      </Notice>
      <Notice>
        新购付费版本为年费，自支付核验成功起生效一年，不自动续费。到期恢复免费版基础额度，保留已有成员与内容；超额时暂停新增。历史订购以原订单约定为准。
      </Notice>

      <SectionTitle>当前版本</SectionTitle>
      <SectionStatus section={plans} loading="正在加载版本信息…" retry="重新加载版本" />
      {workspace && <CurrentPlanCard workspace={workspace} />}

      <SectionTitle>当前资源额度</SectionTitle>
      <SectionStatus section={allocation} loading="正在加载资源额度…" retry="重新加载资源" />
      {allocation.value && <AllocationCard allocation={allocation.value} />}

      <SectionTitle>已购权益</SectionTitle>
      <AndroidListStatus
        loading={entitlements.loading}
        error={entitlements.error}
        count={entitlements.visibleItems.length}
        total={entitlements.total}
        name="已购权益"
        unit="条"
        emptyMessage="暂无已购权益"
        onRetry={entitlements.refresh}
      />
      {entitlements.visibleItems.map((entitlement) => (
        <EntitlementCard key={entitlement.id} entitlement={entitlement} />
      ))}

      <SectionTitle>版本方案</SectionTitle>
      {choice.notice !== '' && <Notice danger>{choice.notice}</Notice>}
      {workspace?.plans.map((plan) => (
        <PlanCard
          key={plan.id}
          accountId={accountId}
          token={token}
          communityId={communityId}
          plan={plan}
          workspace={workspace}
          choice={choice}
          onOrders={(orderId) => navigate('orders', orderId)}
          onRefresh={refreshAfterPurchase}
        />
      ))}
      <Button title="刷新版本与资源" variant="light" onPress={refreshAll} />
    </Screen>
  );
}
