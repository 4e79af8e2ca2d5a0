import { expect, test } from 'vitest';

import { reviseActivity } from '../../../../sandbox/world/activityManagement';
import { API_URL } from '../../../core/api';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { managedScene, organiserScope, UNLISTED } from '../../testing/managedScene';
import { openActivityListingClient } from './openActivityListingClient';

const RELIST = 'POST /activities/{id}/relist';
const UNSETTLED = '原上下架结果尚未确认，只能查询原活动，不会重复提交';

async function start() {
  const scene = managedScene(UNLISTED);
  const client = openActivityListingClient(scene.scope, () => true);
  return { ...scene, client, shown: (await client.load()).activity };
}

test('an activity is relisted and unlisted, with the usual reason when none is typed', async () => {
  const { client, shown, world, stored } = await start();
  const listed = await client.change(shown, true, ' ');
  expect(listed).toMatchObject({ state: 'confirmed', activity: { isListed: true } });
  expect((await client.change(listed.activity, false, ' 场地维修 ')).state).toBe('confirmed');
  expect(world.activityChanges.map(({ message }) => message)).toEqual(['场地维修', '恢复活动公开展示与报名']);
  expect(stored.size).toBe(0);
});

test.each([
  [{ lost: 'before' }, 'pending'],
  [{ refuse: 409 }, 'pending'],
  [{ lost: 'after' }, 'current_state'],
  [{ change: 'updatedAt', to: '2030-01-01T00:00:00Z' }, 'current_state'],
] as const)('after %j it stays %s and nothing more is sent', async (fault, state) => {
  const { client, shown, faults, sent } = await start();
  faults.once(RELIST, fault);
  expect(await client.change(shown, true, '')).toEqual({ state: 'pending', activity: shown });
  expect((await client.load()).state).toBe(state);
  await expect(client.change(shown, true, '')).rejects.toThrow(UNSETTLED);
  expect(sent(RELIST)).toHaveLength(1);
});

test.each([401, 403])('a %i is passed on, and the record stays', async (status) => {
  const { client, shown, faults } = await start();
  const expired = watchSessionExpiry();
  faults.once(RELIST, { refuse: status });
  await expect(client.change(shown, true, '')).rejects.toMatchObject({ status });
  expect(expired).toHaveBeenCalledTimes(status === 401 ? 1 : 0);
  expect((await client.load()).state).toBe('pending');
});

test('what must not be changed is neither stored nor sent', async () => {
  const { client, shown, world, activity, faults, stored, sent } = await start();
  await expect(client.change(shown, true, '长'.repeat(1001))).rejects.toThrow('上下架原因最多1000字');
  await expect(client.change(shown, false, '')).rejects.toThrow('活动已是目标状态');
  faults.once('GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] });
  await expect(client.change(shown, true, '')).rejects.toThrow('未获得授权，请联系管理员或社群主');
  activity.endsAt = '2020-01-01T00:00:00.000Z';
  await expect(client.change(shown, true, '')).rejects.toThrow('活动已结束，不能重新上架。');
  activity.status = 'ongoing';
  await expect(client.change(shown, true, '')).rejects.toThrow('当前活动状态不能调整上下架。');
  reviseActivity(world, activity, {});
  await expect(client.change(shown, true, '')).rejects.toThrow('活动资料已变化，请重新核对后确认上下架');
  expect([stored.size, sent(RELIST)]).toEqual([0, []]);
});

test('a change that never left, since its page did, leaves no record', async () => {
  const { scope, shown, stored, sent } = await start();
  const client = openActivityListingClient(scope, () => stored.size === 0);
  await expect(client.change(shown, true, '')).rejects.toThrow('账号或活动页面已变化，请重新进入');
  expect([stored.size, sent(RELIST)]).toEqual([0, []]);
});

test('a damaged record blocks and stays', async () => {
  const { client, shown, faults, stored, scope } = await start();
  faults.once(RELIST, { lost: 'before' });
  await client.change(shown, true, '');
  const identity = [API_URL, scope.accountId, scope.communityId, scope.activityId].join(':');
  const key = `activity-listing.v1.${Buffer.from(identity).toString('hex')}`;
  const good = stored.get(key)!;
  for (const text of [
    good.replace(API_URL, 'https://other.example'),
    good.replace('"acknowledged":false', '"acknowledged":true'),
    good.padEnd(10_001),
  ]) {
    stored.set(key, text);
    await expect(client.load()).rejects.toThrow('原上下架记录无法核对，请保留记录并联系管理员');
    expect(stored.get(key)).toBe(text);
  }
});

async function clientOf({ sandbox, token }: Life) {
  const { openActivityListingClient: open } = await import('./openActivityListingClient');
  return open(organiserScope(sandbox, token, UNLISTED), () => true);
}

test('a change survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const client = await clientOf(life);
      await client.change((await client.load()).activity, true, '');
    },
    async restart(life) {
      const { state, activity } = await (await clientOf(life)).load();
      if (state === 'pending' || state === 'current_state') return 'pending';
      return activity.isListed ? 'done' : 'nothing';
    },
    effects: ({ world }) => world.activityChanges.length,
  }));
