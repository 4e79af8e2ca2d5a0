import { expect, test } from 'vitest';

import { API_URL } from '../../core/api';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { memberDraft, type MemberDraft } from './change/memberUpdate';
import {
  memberChangeNativeStorage as storage,
  openCommunityMembersClient,
} from './openCommunityMembersClient';

const CHANGE = 'POST /communities/{id}/members/{member}/changes';

async function openMember() {
  const sandbox = connectSandbox();
  const { communities, accounts } = sandbox.world;
  const community = communities.reading;
  const client = openCommunityMembersClient({
    token: await sandbox.signIn(),
    communityId: community.id,
    isCurrent: () => true,
  });
  const load = () => client.load(accounts.zhou.id);
  const { member, memberVersion } = await load();
  const save = (change: Partial<MemberDraft> = { role: 'creator' }) =>
    client.save(member, { ...memberDraft(member), ...change }, memberVersion);
  return {
    ...sandbox,
    community,
    member,
    load,
    save,
    ids: `${accounts.lin.id}.${community.id}.${member.userId}`,
  };
}

test('a change ends in a receipt, and the next one needs the new version', async () => {
  const { save, load, sent } = await openMember();
  const saved = await save({ role: 'admin', permissions: { noticePublish: true, dataExport: true } });
  expect(saved).toMatchObject({ state: 'saved', mutationAvailable: false, member: { role: 'admin' } });
  await expect(save()).rejects.toThrow('成员资料已变化，请重新加载并确认修改');
  expect(await load()).toMatchObject({ state: 'ready', mutationAvailable: true, history: [saved.receipt] });
  expect(sent(CHANGE)).toHaveLength(1);
});

test('a blacklisted member is out of the community but can still be found', async () => {
  const { save, load, community, member } = await openMember();
  await save({ status: 'blacklisted' });
  expect(community.members.map(({ accountId }) => accountId)).not.toContain(member.userId);
  expect((await load()).member.status).toBe('blacklisted');
});

test.each([
  ['is lost', { lost: 'before' }, 'pending'],
  ['is refused', { refuse: 409 }, 'pending'],
  ['loses its reply', { lost: 'after' }, 'recovered'],
  [
    'is answered about another request',
    { change: 'receipt.requestFingerprint', to: 'b'.repeat(64) },
    'recovered',
  ],
  ['is answered about another member', { change: 'currentMember.userId', to: 'other' }, 'recovered'],
  ['gets a receipt without a proper id', { change: 'receipt.id', to: 'r1' }, 'recovered'],
] as const)('after a change that %s, the next save only asks for it', async (_, fault, found) => {
  const { save, faults, sent } = await openMember();
  faults.once(CHANGE, fault);
  expect((await save()).state).toBe('pending');
  expect((await save({ status: 'left' })).state).toBe(found);
  expect(sent(CHANGE)).toHaveLength(1);
});

test('a change that finds the session expired leads to sign-in and stays on the phone', async () => {
  const expired = watchSessionExpiry();
  const { save, load, faults, sent } = await openMember();
  faults.once(CHANGE, { refuse: 401 });
  await expect(save()).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveBeenCalledOnce();
  // The server doesn't find it, which proves nothing.
  expect([(await load()).state, (await save()).state]).toEqual(['pending', 'pending']);
  expect(sent(CHANGE)).toHaveLength(1);
});

test('a draft that changes nothing sends nothing, and a second operation on the member is refused', async () => {
  const { save, load, sent } = await openMember();
  const [first, second] = await Promise.allSettled([save({ customRoleLabel: ' ' }), load()]);
  expect(first).toMatchObject({ value: { state: 'ready' } });
  expect(second).toMatchObject({ reason: { message: '正在处理这位成员，请勿重复操作' } });
  expect(sent('POST')).toEqual([]);
});

test('a journal whose change was altered blocks and stays', async () => {
  const { save, load, faults, ids } = await openMember();
  faults.once(CHANGE, { lost: 'before' });
  await save();
  const key = `member-change.v1.${encodeURIComponent(API_URL)}.${ids}`;
  const altered = (await storage.read(key))!.replace('"creator"', '"admin"');
  await storage.write(key, altered);
  await expect(load()).rejects.toThrow('成员操作记录尚未核实');
  expect(await storage.read(key)).toBe(altered);
});

test('a record of an earlier release keeps its member read-only', async () => {
  const { save, load, member, world, ids } = await openMember();
  const expected = {
    role: 'creator',
    customRoleLabel: null,
    permissions: {},
    status: 'member',
    expiresAt: null,
  };
  const record = {
    version: 1,
    actorId: world.accounts.lin.id,
    communityId: member.communityId,
    memberId: member.userId,
    expected,
  };
  await storage.write(`community-member.v1.${ids}`, JSON.stringify(record));
  expect(await load()).toMatchObject({ state: 'pending', mutationAvailable: false });
  await expect(save()).rejects.toThrow('成员操作记录尚未核实');
});

function scopeOf({ token, sandbox }: Life) {
  const { reading } = sandbox.world.communities;
  // The legacy way reads the whole list again and again.
  reading.otherMembers = 0;
  return { token, communityId: reading.id, isCurrent: () => true };
}

const clients = {
  'with a receipt': async (life: Life) =>
    (await import('./openCommunityMembersClient')).openCommunityMembersClient(scopeOf(life)),
  'the legacy way': async (life: Life) =>
    (await import('./createCommunityMembersClient')).createCommunityMembersClient({
      ...scopeOf(life),
      request: (await import('../../core/api')).apiRequest,
      storage: (await import('./openCommunityMembersClient')).memberChangeNativeStorage,
    }),
};

test.each(Object.entries(clients))('killed anywhere, a member is changed %s once at most', (_, clientOf) =>
  surviveCrashes({
    async write(life) {
      const client = await clientOf(life);
      const { member, memberVersion } = await client.load(life.sandbox.world.accounts.zhou.id);
      await client.save(member, { ...memberDraft(member), customRoleLabel: '领读人' }, memberVersion);
    },
    async restart(life) {
      const { state, member } = await (await clientOf(life)).load(life.sandbox.world.accounts.zhou.id);
      if (state === 'pending') return 'pending';
      return member.customRoleLabel ? 'done' : 'nothing';
    },
    effects: ({ world }) => world.audit.filter(({ after }) => after?.customRoleLabel === '领读人').length,
  }),
);
