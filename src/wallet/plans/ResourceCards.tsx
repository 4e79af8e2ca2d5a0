/*
 * Turns a community's quota and its purchased add-ons into cards of text lines. `Lines` draws the
 * rows for both and for the plan cards as well, and `limitText` gives them one wording for a
 * missing limit. The values come in already read and are just formatted here.
 */
import { Text } from 'react-native';

import { yuanText } from '../../core/money';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Card, Notice } from '../../ui/widgets';
import type { ResourceAllocation, ResourceEntitlement } from './resourceRecords';
import { resourceBytes, resourceEntitlementStatus, resourcePeriod, resourceTier } from './resourceTexts';

/**
 * Only a missing limit becomes the text for unlimited; a limit of 0 stays "0", which `||` would
 * get wrong.
 */
export const limitText = (limit: number | null): string => String(limit ?? '不限');

/**
 * The text of a line is also its React key, so the lines of one list must differ from each other.
 */
export function Lines({ lines }: { lines: readonly string[] }) {
  const styles = useRecordStyles();
  return lines.map((line) => (
    <Text key={line} style={styles.meta}>
      {line}
    </Text>
  ));
}

export function AllocationCard({ allocation: quota }: { allocation: ResourceAllocation }) {
  const { memberCount, memberLimit, adminCount, adminSeats } = quota;
  // An unlimited quota keeps its `null`, so the places left read as unlimited too. A community
  // over its limit shows 0: with a limit of 100 and 120 members, -20 becomes 0.
  const freePlaces = memberLimit === null ? null : Math.max(0, memberLimit - memberCount);
  return (
    <Card style={useRecordStyles().lines}>
      <Lines
        lines={[
          `成员：${memberCount} / ${limitText(memberLimit)}`,
          `版本包含成员：${limitText(quota.baseMemberLimit)} · 剩余成员：${limitText(freePlaces)}`,
          `管理员：${adminCount} / ${adminSeats}`,
          `版本包含管理员：${quota.baseAdminSeats} · 剩余席位：${Math.max(0, adminSeats - adminCount)}`,
          `存储空间：${resourceBytes(quota.storageQuotaBytes)}`,
          `基础存储：${resourceBytes(quota.baseStorageQuotaBytes)}`,
          `月流量额度：${resourceBytes(quota.cdnTrafficQuotaBytes)}`,
          `基础月流量：${resourceBytes(quota.baseCdnTrafficQuotaBytes)}`,
          `访问加速：${resourceTier(quota.accelerationTier)}`,
          `额度配置：v${quota.version}`,
        ]}
      />
      {quota.status === 'suspended' && <Notice danger>资源已暂停，请联系管理员或平台客服</Notice>}
    </Card>
  );
}

/**
 * Each kind carries its own quota field: bytes, units or a tier. There's no default case, so under
 * strict type checks a new kind without a line here fails to compile.
 */
function quotaLine(entitlement: ResourceEntitlement): string {
  switch (entitlement.kind) {
    case 'storage':
      return `存储空间：${resourceBytes(entitlement.quotaBytes)}`;
    case 'cdn_traffic':
      return `流量额度：${resourceBytes(entitlement.quotaBytes)}`;
    case 'member_capacity':
      return `成员容量：${entitlement.quotaUnits}`;
    case 'admin_seat':
      return `管理员席位：${entitlement.quotaUnits}`;
    case 'acceleration':
      return `访问加速：${resourceTier(entitlement.accelerationTier)}`;
  }
}

export function EntitlementCard({ entitlement }: { entitlement: ResourceEntitlement }) {
  const styles = useRecordStyles();
  // `lastError` merely decides whether the notice appears. Its text isn't shown; the user gets the
  // order id to pass on to support.
  const { packageName, status, priceMinor, lastError, orderId } = entitlement;
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{packageName}</Text>
      <Text style={styles.accent}>{resourceEntitlementStatus(status)}</Text>
      <Lines
        lines={[
          quotaLine(entitlement),
          `已购金额：${yuanText(priceMinor)}`,
          `有效期：${resourcePeriod(entitlement)}`,
        ]}
      />
      {lastError && <Notice>{`处理尚未完成，请联系平台客服并提供订单号：${orderId}`}</Notice>}
    </Card>
  );
}
