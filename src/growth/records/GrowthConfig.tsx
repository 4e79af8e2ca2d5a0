import { percentText } from '../../core/money';
import { useReading } from '../../core/useReading';
import { Button, Notice, RecordCard } from '../../ui/widgets';
import type { GrowthReadClient } from './createGrowthReadClient';

const switchText = (isOn: boolean) => (isOn ? '已启用' : '未启用');

export function GrowthConfig({ client }: { client: GrowthReadClient }) {
  const { value, error, reload } = useReading([client], {
    read: (signal) => client.config(signal),
    failure: '推广规则读取失败',
  });
  if (error) {
    return (
      <>
        <Notice danger>{error}</Notice>
        <Button title="重新加载规则" variant="light" onPress={reload} />
      </>
    );
  }
  if (!value) return <Notice>正在加载公开规则…</Notice>;
  const lines = [
    `一级推广：${switchText(value.promotionEnabled)}`,
    `推广佣金比例：${percentText(value.promotionBps)}`,
    `贡献激励：${switchText(value.contributionEnabled)}`,
    `贡献预算比例：${percentText(value.contributionBps)}`,
    value.publicRule || '暂未提供公开规则',
    `生效时间：${value.effectiveAt}`,
  ];
  return (
    <>
      <RecordCard lines={lines} />
      <Button title="刷新规则" variant="light" onPress={reload} />
    </>
  );
}
