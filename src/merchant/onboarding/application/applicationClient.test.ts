import { expect, test } from 'vitest';

import type { Fault } from '../../../../sandbox/faults';
import { createSandbox } from '../../../../sandbox/sandbox';
import { API_URL } from '../../../core/api';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { addFile } from '../../../platform/files.node';
import { openedUrls } from '../../../platform/links.node';
import {
  type MerchantApplicationPorts,
  merchantApplicationPorts,
} from '../../files/merchantApplicationPorts';
import { connectApplicant, fullDraft, GRANT, JOURNEY, SAVE, SUBMIT } from '../../testing/applicant';
import { createMerchantApplicationClient } from './createMerchantApplicationClient';
import type { MerchantWriteAction } from './pendingRecord';

const { signal } = new AbortController();
const UNCONFIRMED = '办理结果尚未确认，请查询原申请；不会自动重提或创建新申请';
const NOT_ALLOWED = '当前身份或申请状态不允许此操作，请先核对实名认证与办理进度';

async function open(changes: Partial<MerchantApplicationPorts> = {}) {
  const sandbox = await connectApplicant();
  const { accountId, communityId } = sandbox.session;
  const client = createMerchantApplicationClient({
    ...merchantApplicationPorts({ ...sandbox.session, isCurrent: () => true }),
    ...changes,
  });
  const reviewed = await client.load(signal);
  const scope = `${new URL(API_URL).origin}:${accountId}:${communityId}`;
  const material = {
    uri: addFile('证件.png', 'png', 'documents'),
    mimeType: 'image/png',
    byteSize: 3,
  } as const;
  return {
    ...sandbox,
    client,
    reviewed,
    key: `merchant-pending.v1.${Buffer.from(scope).toString('hex')}`,
    execute: (action: MerchantWriteAction) => client.execute(action, reviewed, fullDraft(), true, signal),
    upload: () => client.upload(material, reviewed, true, signal),
  };
}
type Opened = Awaited<ReturnType<typeof open>>;

test('a submission survives a crash anywhere', async () => {
  async function clientOf({ sandbox, account, token }: Life) {
    const { merchantApplicationPorts: ports } = await import('../../files/merchantApplicationPorts');
    const { createMerchantApplicationClient: create } = await import('./createMerchantApplicationClient');
    const communityId = sandbox.world.communities.reading.id;
    return create(ports({ accountId: account.id, communityId, token, isCurrent: () => true }));
  }
  await surviveCrashes({
    sandbox() {
      const sandbox = createSandbox();
      sandbox.world.merchantApplications.of(sandbox.world.communities.reading).application!.status = 'draft';
      return sandbox;
    },
    async write(life) {
      const client = await clientOf(life);
      const reviewed = await client.load(signal);
      await client.execute('submit', reviewed, reviewed.draft, true, signal);
    },
    async restart(life) {
      const { pending, journey } = await (await clientOf(life)).load(signal);
      if (pending) return 'pending';
      return journey.application?.status === 'reviewing' ? 'done' : 'nothing';
    },
    effects: ({ world }) => world.later.waiting.filter(({ name }) => name === 'merchant application').length,
  });
});

const SCANNING = '材料仍在安全检查中，请保留当前输入，稍后手动保存；不会自动重复提交';
test.each<[Fault, string, boolean]>([
  [{ refuse: 409 }, '申请状态已变化，本次未完成；请重新读取后核对', false],
  [{ refuse: 422 }, '本次办理被拒绝，请核对资料、权限和检查清单后重试', false],
  [{ refuse: 425, code: 'OBJECT_SCAN_PENDING' }, SCANNING, false],
  [{ refuse: 425, code: 'TOO_EARLY' }, UNCONFIRMED, true],
  [{ refuse: 401 }, UNCONFIRMED, true],
  [{ change: 'communityId', to: 'another' }, UNCONFIRMED, true],
  [{ change: 'application.applicationNo', to: 'WX1' }, UNCONFIRMED, true],
])('a submission that meets %j', async (fault, sentence, isKept) => {
  const { faults, execute, client } = await open();
  const expired = watchSessionExpiry();
  faults.once(SUBMIT, fault);
  await expect(execute('submit')).rejects.toThrow(sentence);
  expect((await client.load(signal)).pending !== null).toBe(isKept);
  expect(expired).toHaveBeenCalledTimes('refuse' in fault && fault.refuse === 401 ? 1 : 0);
});

test('a lost save leaves its record under its key, and that bars everything but reading', async () => {
  const { faults, execute, upload, sent, log, key, session, application } = await open();
  faults.once(SAVE, { lost: 'after' });
  await expect(execute('save')).rejects.toThrow(UNCONFIRMED);
  expect(await securePostDraftStorage.read(key)).toBe(
    `{"version":1,"origin":"${new URL(API_URL).origin}","accountId":"${session.accountId}",` +
      `"communityId":"${session.communityId}","action":"save","key":"${sent(SAVE)[0]?.key}",` +
      `"applicationNo":"${application.applicationNo}","revision":4}`,
  );
  log.length = 0;
  await expect(execute('sync')).rejects.toThrow('上次操作结果尚未确认，请先查询原申请；不会重复提交');
  await expect(upload()).rejects.toThrow('上次办理结果未确认，暂不上传新材料');
  expect(log).toEqual([]);
});

test('a page that is left while the record is written sends nothing and leaves no record', async () => {
  let isShown = true;
  const write = (key: string, text: string) => ((isShown = false), securePostDraftStorage.write(key, text));
  const { execute, sent, key } = await open({
    isCurrent: () => isShown,
    storage: { ...securePostDraftStorage, write },
  });
  await expect(execute('submit')).rejects.toThrow(UNCONFIRMED);
  expect([sent('POST'), await securePostDraftStorage.read(key)]).toEqual([[], null]);
});

test.each([
  ['[]', '原办理记录无法读取，已保留原数据；请联系支持人员核对'],
  ['{"version":2}', '原办理记录无法确认，已保留；请联系支持人员核对'],
])('the damaged record %s stays', async (text, sentence) => {
  const { client, execute, key } = await open();
  await securePostDraftStorage.write(key, text);
  await expect(client.load(signal)).rejects.toThrow(sentence);
  await expect(execute('profile')).rejects.toThrow(sentence);
  expect(await securePostDraftStorage.read(key)).toBe(text);
});

test.each<[string, MerchantWriteAction, (opened: Opened) => unknown, string]>([
  ['by an admin', 'save', ({ onboarding }) => (onboarding.community.members[0]!.role = 'admin'), NOT_ALLOWED],
  [
    "on another's verification",
    'save',
    ({ faults }) => faults.once(JOURNEY, { change: 'merchantVerification.userId', to: 'another' }),
    NOT_ALLOWED,
  ],
  ['that the server does not offer', 'sync', () => {}, NOT_ALLOWED],
  [
    'on an old state',
    'save',
    ({ application }) => application.revision++,
    '申请已更新，请重新读取并核对后再确认',
  ],
  ['that nobody asked for', 'supplement', () => {}, '当前申请不需要补件'],
  [
    'with a material missing',
    'submit',
    ({ application }) => application.missing.add('sales_scene'),
    '材料尚未齐全，请先保存资料并核对检查清单',
  ],
])('a write %s is not sent', async (_, action, prepare, sentence) => {
  const opened = await open();
  prepare(opened);
  await expect(opened.execute(action)).rejects.toThrow(sentence);
  expect([...opened.sent('PUT'), ...opened.sent('POST')]).toEqual([]);
});

test('with writes switched off the application is only read', async () => {
  const { client, reviewed, execute, upload, log } = await open({ enabled: false });
  log.length = 0;
  for (const write of [
    () => execute('save'),
    upload,
    () => client.authorizeInWechat(reviewed, true, signal),
  ]) {
    await expect(write()).rejects.toThrow('本版本暂不提交商户资料；可填写核对，实际办理开放后再提交');
  }
  expect(log).toEqual([]);
});

test('a second operation is refused while one runs, and a save may come back under a new number', async () => {
  const { execute, upload, faults } = await open();
  faults.once(SAVE, { change: 'application.applicationNo', to: 'WX1' });
  const saving = execute('save');
  await expect(upload()).rejects.toThrow('正在办理，请勿重复操作');
  expect(await saving).toMatchObject({ revision: 5, draft: { scenes: ['web'], secure: {} } });
});

test.each([
  ['upload.expiresAt', '2020-01-01T00:00:00Z', '材料上传授权无效或已过期，请重新确认'],
  ['upload.objectKey', 'merchant-onboarding/other/1.png', '材料上传授权无效或已过期，请重新确认'],
  ['upload.uploadUrl', 'https://files.evil.example/1.png', '材料上传地址不在已授权的私有存储范围内'],
  ['upload.headers', { authorization: 'Bearer x' }, '材料上传请求头无法确认'],
])('no document leaves on a grant with an odd %s', async (change, to, sentence) => {
  const { faults, upload, sent } = await open();
  faults.once(GRANT, { change, to });
  await expect(upload()).rejects.toThrow(sentence);
  expect(sent('PUT')).toEqual([]);
});

test("WeChat's page opens only for the state that was reviewed", async () => {
  const { client, reviewed, application, faults } = await open();
  Object.assign(application, { status: 'authorization_required' });
  await expect(client.authorizeInWechat(reviewed, true, signal)).rejects.toThrow(
    '授权状态已变化，请重新核对',
  );
  const fresh = await client.load(signal);
  faults.once(JOURNEY, {
    change: 'providerApplication.application.authorizationUrl',
    to: 'HTTPS://Pay.Weixin.qq.com:443',
  });
  await client.authorizeInWechat(fresh, true, signal);
  expect(openedUrls).toEqual(['https://pay.weixin.qq.com/']);
});
