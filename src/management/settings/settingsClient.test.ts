import { expect, test } from 'vitest';

import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { surviveCrashes, type Life } from '../../core/testing/crashes';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { openCommunitySettingsClient } from './openCommunitySettingsClient';

const SAVE = 'PATCH /communities/{id}/settings';
const READ = 'GET /communities/{id}';
const NAME = '河边读书会';

async function openSettings() {
  const sandbox = connectSandbox();
  const community = sandbox.world.communities.reading;
  const client = openCommunitySettingsClient({
    token: await sandbox.signIn(),
    communityId: community.id,
    isCurrent: () => true,
  });
  const { snapshot, draft } = await client.load();
  const key = `community-settings.v1.${snapshot.ownerUserId}.${community.id}`;
  return {
    ...sandbox,
    community,
    client,
    snapshot,
    draft,
    key,
    rename: () => client.save(snapshot, { ...draft, name: NAME }),
  };
}

test('a save sends only the change with its version, and leaves no record', async () => {
  const { rename, sent, snapshot, key } = await openSettings();
  expect(await rename()).toMatchObject({ state: 'saved', snapshot: { name: NAME } });
  expect(sent(SAVE).map(({ body }) => body)).toEqual([
    { name: NAME, expectedSettingsVersion: snapshot.settingsVersion },
  ]);
  expect(await storage.read(key)).toBeNull();
});

test('a change that comes between the last read and the save is a conflict, and blocks nothing', async () => {
  const { rename, faults, sent, community, client } = await openSettings();
  const answer = faults.hold(READ);
  const saving = rename();
  await expect.poll(() => sent(READ)).toHaveLength(2);
  community.description = '别人改的介绍';
  answer();
  expect(await saving).toMatchObject({
    state: 'conflict',
    draft: { name: NAME },
    comparisonSnapshot: { description: '别人改的介绍' },
  });
  expect(sent(SAVE)).toHaveLength(1);
  expect((await client.load()).state).toBe('ready');
});

test.each([
  ['is lost', { lost: 'before' }, 'pending'],
  ['is refused without its code', { refuse: 409 }, 'pending'],
  ['loses its reply', { lost: 'after' }, 'recovered'],
  ['is answered with other settings', { change: 'name', to: '别的名字' }, 'recovered'],
] as const)('a save that %s is never sent again', async (_, fault, found) => {
  const { rename, faults, sent, client } = await openSettings();
  faults.once(SAVE, fault);
  expect((await rename()).state).toBe('pending');
  expect((await rename()).state).toBe('pending');
  expect(await client.load()).toMatchObject({ state: found, draft: { name: NAME } });
  expect(sent(SAVE)).toHaveLength(1);
});

test('a save that finds the session expired leads to sign-in', async () => {
  const expired = watchSessionExpiry();
  const { rename, faults } = await openSettings();
  faults.once(SAVE, { refuse: 401 });
  await rename();
  expect(expired).toHaveBeenCalledOnce();
});

test.each([
  ['ownerUserId', 'somebody', '只有当前社群主可以修改资料'],
  ['settingsVersion', null, '社群设置版本无效'],
  ['name', '读书会 ', '社群设置返回内容不一致'],
])('settings whose %s is "%s" are refused', async (change, to, sentence) => {
  const { client, faults } = await openSettings();
  faults.once(READ, { change, to });
  await expect(client.load()).rejects.toThrow(sentence);
});

test('the record of an earlier release is settled, and a damaged one stays', async () => {
  const { client, key, snapshot, draft } = await openSettings();
  const { joinFeeMinor: fee, membershipDays: days, ...desired } = draft;
  const record = {
    version: 1,
    accountId: snapshot.ownerUserId,
    communityId: snapshot.id,
    fee,
    days,
    desired,
  };
  await storage.write(key, JSON.stringify(record));
  expect(await client.load()).toMatchObject({ state: 'recovered', confirmation: 'current-state-only' });

  const damaged = JSON.stringify({ ...record, extra: true });
  await storage.write(key, damaged);
  await expect(client.load()).rejects.toThrow('上次保存记录无法确认');
  expect(await storage.read(key)).toBe(damaged);
});

const clientOf = async ({ token, sandbox }: Life) =>
  (await import('./openCommunitySettingsClient')).openCommunitySettingsClient({
    token,
    communityId: sandbox.world.communities.reading.id,
    isCurrent: () => true,
  });

test('killed anywhere, settings are saved once at most', () =>
  surviveCrashes({
    async write(life) {
      const client = await clientOf(life);
      const { snapshot, draft } = await client.load();
      await client.save(snapshot, { ...draft, name: NAME });
    },
    async restart(life) {
      const { state, snapshot } = await (await clientOf(life)).load();
      if (state === 'pending') return 'pending';
      return snapshot.name === NAME ? 'done' : 'nothing';
    },
    effects: ({ world }) => world.audit.filter(({ after }) => after?.name === NAME).length,
  }));
