import { expect, test } from 'vitest';

import { reviseActivity } from '../../../../../sandbox/world/activityManagement';
import { register } from '../../../../../sandbox/world/registrations';
import { API_URL } from '../../../../core/api';
import { type Life, surviveCrashes } from '../../../../core/testing/crashes';
import { watchSessionExpiry } from '../../../../core/testing/watchSessionExpiry';
import { DRAFT, managedScene, organiserScope } from '../../../testing/managedScene';
import { openActivityDraftClient } from './openActivityDraftClient';

const SAVE = 'PUT /activities/{id}/draft';
const PUBLISH = 'POST /activities/{id}/review/submit';

async function start(isCurrent = () => true) {
  const scene = managedScene(DRAFT);
  const client = openActivityDraftClient({ ...scene.scope, isCurrent })!;
  const { snapshot, draft } = await client.load();
  return { ...scene, client, base: snapshot, draft, edited: { ...draft, title: '夏天的诗' } };
}

test('a draft is saved with a new ticket, and then published by its version alone', async () => {
  const { client, base, edited, sent, stored, activity } = await start();
  const tickets = [{ name: '赞助', price: '9.9', capacity: '3' }, ...edited.tickets];
  const saved = await client.save(base, { ...edited, tickets });
  expect(saved.state).toBe('saved');
  expect(saved.draft.tickets[0]).toEqual({ ...tickets[0], id: activity.tickets[0]?.id, price: '9.90' });

  expect((await client.publish(saved.snapshot, saved.draft)).state).toBe('published');
  expect(sent(PUBLISH).map(({ body }) => body)).toEqual([{ expectedUpdatedAt: saved.snapshot.version }]);
  expect(stored.size).toBe(0);
});

test.each([
  [{ lost: 'after' }, 'current_state'],
  [{ change: 'title', to: '别的活动' }, 'current_state'],
  [{ lost: 'before' }, 'pending'],
  [{ refuse: 403 }, 'pending'],
  [{ refuse: 428 }, 'conflict'],
] as const)('a save with %j ends as %s and is not sent again', async (fault, state) => {
  const { client, base, edited, faults, sent } = await start();
  faults.once(SAVE, fault);
  expect(await client.save(base, edited)).toMatchObject({ state, draft: edited });
  await client.save(base, edited);
  expect(sent(SAVE)).toHaveLength(1);
});

test('only a refused write can be discarded, and only for what was shown', async () => {
  const { client, base, edited, faults, world, activity, stored } = await start();
  faults.once(SAVE, { refuse: 409 });
  await client.save(base, edited);
  reviseActivity(world, activity, { location: '别处' });
  await expect(client.reloadDiscard(base)).rejects.toThrow('活动再次变化，请重新比较最新内容');
  const { snapshot } = await client.load();
  expect(await client.reloadDiscard(snapshot)).toMatchObject({ state: 'ready', draft: { location: '别处' } });
  expect(stored.size).toBe(0);

  faults.once(SAVE, { lost: 'before' });
  await client.save(snapshot, edited);
  await expect(client.reloadDiscard(snapshot)).rejects.toThrow('上次提交结果尚未确认');
});

test('what must not be written is neither stored nor sent', async () => {
  const { client, base, draft, edited, world, activity, stored, sent } = await start();
  await expect(client.publish(base, edited)).rejects.toThrow('请先保存并核对当前草稿，再单独发布');
  const foreign = { ...draft, tickets: [{ ...draft.tickets[0]!, id: activity.id }] };
  await expect(client.save(base, foreign)).rejects.toThrow('票种编号不属于当前活动，请重新核对');
  register(world, world.accounts.zhou, activity);
  await expect(client.save(base, edited)).rejects.toThrow('已有报名历史，不能修改活动内容或票种');
  reviseActivity(world, activity, {});
  expect(await client.save(base, edited)).toMatchObject({ state: 'conflict', draft: edited });
  expect([stored.size, sent(SAVE), sent(PUBLISH)]).toEqual([0, [], []]);
});

test('a save that never left, since its page did, leaves no record', async () => {
  const { scope, base, edited, stored, sent } = await start();
  const client = openActivityDraftClient({ ...scope, isCurrent: () => stored.size === 0 })!;
  await expect(client.save(base, edited)).rejects.toThrow('账号或活动页面已变化，请重新进入');
  expect([stored.size, sent(SAVE)]).toEqual([0, []]);
});

test('a damaged record blocks and stays', async () => {
  const { client, base, edited, faults, stored, scope } = await start();
  faults.once(SAVE, { lost: 'before' });
  await client.save(base, edited);
  const identity = [new URL(API_URL).origin, scope.accountId, scope.communityId, scope.activityId].join(':');
  const key = `activity-edit.v1.${Buffer.from(identity).toString('hex')}`;
  const good = stored.get(key)!;
  for (const text of ['{', good.replace('{', '{"tenth":1,'), good.replace('夏天的诗', '')]) {
    stored.set(key, text);
    await expect(client.load()).rejects.toThrow('上次活动保存记录无法核对，请保留记录并联系管理员');
    expect(stored.get(key)).toBe(text);
  }
});

test('a save whose screen has gone keeps others out while it runs, and the next client settles it', async () => {
  let isShown = true;
  const { client, base, edited, faults, scope, sent } = await start(() => isShown);
  const next = openActivityDraftClient({ ...scope, isCurrent: () => true })!;
  const answer = faults.hold(SAVE);
  const saving = client.save(base, edited);
  await expect.poll(() => sent(SAVE)).toHaveLength(1);
  await expect(next.load()).rejects.toThrow('活动正在核对或保存，请勿重复操作');
  isShown = false;
  answer();
  await expect(saving).rejects.toThrow('账号或活动页面已变化，请重新进入');
  expect((await next.load()).state).toBe('current_state');
});

test('an expired session leads to sign-in', async () => {
  const { client, base, edited, faults } = await start();
  const expired = watchSessionExpiry();
  faults.once(SAVE, { refuse: 401 });
  await client.save(base, edited);
  expect(expired).toHaveBeenCalledOnce();
});

async function clientOf({ sandbox, token }: Life) {
  const { openActivityDraftClient: open } = await import('./openActivityDraftClient');
  return open({ ...organiserScope(sandbox, token, DRAFT), isCurrent: () => true })!;
}

test.each(['save', 'publish'] as const)('%s survives a crash anywhere', (action) => {
  const isDone = ({ status, location }: { status: string; location: string }) =>
    status === 'published' || location === '别处';
  return surviveCrashes({
    async write(life) {
      const client = await clientOf(life);
      const { snapshot, draft } = await client.load();
      if (isDone({ ...snapshot, ...snapshot.draft })) return;
      await client[action](snapshot, action === 'save' ? { ...draft, location: '别处' } : draft);
    },
    async restart(life) {
      const { state, snapshot } = await (await clientOf(life)).load();
      if (state === 'pending') return 'pending';
      return isDone({ ...snapshot, ...snapshot.draft }) ? 'done' : 'nothing';
    },
    effects: ({ world }) => Number(isDone(world.activities.titled(DRAFT))),
  });
});
