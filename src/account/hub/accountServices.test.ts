import { expect, test, vi } from 'vitest';

import { avatarAddress } from '../avatarAddress';
import { accountServices, type AccountServicesOptions } from './accountServices';

function menu(options: Partial<AccountServicesOptions> = {}) {
  const went = vi.fn();
  const rows = accountServices({ navigate: went, onManageCommunity: went, ...options }).flatMap(
    (group) => group.rows,
  );
  return {
    went,
    titles: rows.map(({ title }) => title),
    row: (name: string) => rows.find(({ title }) => title === name),
  };
}

test.each([
  ['我的订单', ['orders']],
  ['我的发票', ['orders', 'after-sales:invoices']],
  ['退款与申诉', ['orders', 'after-sales:refunds']],
  ['我的推广', ['growth', 'android-personal-promotion']],
  ['本人贡献记录', ['contributions', 'android-personal-contributions']],
])('%s opens %j', (title, route) => {
  const { row, went } = menu();
  row(title)?.onPress?.();
  expect(went.mock.calls).toEqual([route]);
});

test('only the diamonds stop being read-only when money can be moved', () => {
  expect(menu().row('钻石账户')?.statusLabel).toBe('只读');
  const { row } = menu({ commerceFeaturesEnabled: true });
  expect([row('钻石账户')?.statusLabel, row('收益与提现记录')?.statusLabel]).toEqual([undefined, '只读']);
});

test('management is offered for the current community alone', () => {
  const managed = { communityId: 'a', name: '读书会', membershipRole: 'owner', managementAvailable: true };
  const joined = { communityId: 'b', name: '徒步社', membershipRole: 'member' };
  const inside = (current: typeof joined | null) =>
    menu({
      access: {
        userId: 'me',
        contextVersion: '1',
        communities: [managed, joined],
        currentCommunity: current && { ...current, status: 'active' },
      },
    });
  for (const { titles } of [menu(), inside(null), inside(joined)]) expect(titles).not.toContain('社群管理');
  const { row, went } = inside(managed);
  row('社群管理')?.onPress?.();
  expect([row('社群管理')?.accessibilityHint, went.mock.calls]).toEqual(['管理读书会', [['a']]]);
});

test('the simulated menu has no row for real money, and diamonds only while they can be spent', () => {
  const simulated = (commerceFeaturesEnabled: boolean) =>
    menu({ fullSandboxAcceptanceEnabled: true, commerceFeaturesEnabled }).titles.slice(3, -3);
  expect(simulated(false)).toEqual([
    '我的订单（模拟）',
    '我的发票（模拟）',
    '退款与申诉（模拟）',
    '收益中心（模拟）',
    '兑换中心（模拟）',
  ]);
  expect(simulated(true)).toContain('钻石账户（模拟）');
});

test('an avatar that is a path is loaded from the origin of the API', () => {
  expect(avatarAddress('/media/a.png')).toBe('https://api.zentrova.example/media/a.png');
  expect(avatarAddress('https://cdn.example/a.png')).toBe('https://cdn.example/a.png');
});
