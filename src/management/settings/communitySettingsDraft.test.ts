import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { parseCommunityAdmissionInput } from './communityAdmissionInput';
import { communitySettingsPatch, normalizeCommunitySettingsDraft } from './communitySettingsDraft';
import { parseSnapshot } from './settingsSnapshot';

const TOKEN = 'secret-token';
const PICTURE = 'https://img.example/a.png';
const base = normalizeCommunitySettingsDraft(
  {
    name: '读书会',
    description: '',
    avatarUrl: PICTURE,
    coverUrl: null,
    joinAgreement: '',
    joinMode: 'direct',
    contentColumns: ['共读'],
    postingPolicy: 'all_members',
    joinFeeMinor: 0,
    membershipDays: 30,
  },
  TOKEN,
);

test.each([
  [{ extra: 1 }, '社群设置包含未知字段'],
  [{ postingPolicy: 'constructor' }, '请重新选择加入方式和发布范围'],
  [{ joinMode: 'approval', joinFeeMinor: -1 }, '入群价格须为0至1000000元'],
  [{ joinMode: 'approval', joinFeeMinor: 1 }, '付费社群必须使用直接加入'],
  [{ membershipDays: 3651 }, '有效期须为1至3650'],
  [{ contentColumns: Array(9).fill('短') }, '请保留1至8个内容栏目'],
  [{ contentColumns: ['共读', ''] }, '请检查名称、介绍或协议的填写长度'],
  [{ contentColumns: ['共读', ' 共读 '] }, '栏目名称不能重复'],
  [{ name: ' 书 ' }, '请检查名称、介绍或协议的填写长度'],
  [{ coverUrl: 'x'.repeat(2001) }, '请填写有效的平台图片地址'],
  [{ coverUrl: 'http://img.example/a.png' }, '请填写安全的HTTPS平台图片地址'],
  [{ coverUrl: `https://img.example/${TOKEN}` }, '请填写安全的HTTPS平台图片地址'],
  [{ avatarUrl: `${PICTURE}?x=1` }, '图片地址不能包含临时签名或登录信息'],
])('draft %#: refused', (change, sentence) => {
  expect(() => normalizeCommunitySettingsDraft({ ...base, ...change }, TOKEN)).toThrow(sentence);
});

test('a patch holds what changed, and names what was removed', () => {
  const draft = { ...base, name: ' 读书会 ', description: '每月一本', avatarUrl: '', membershipDays: null };
  expect(communitySettingsPatch(base, draft, TOKEN).patch).toEqual({
    description: '每月一本',
    clearAvatar: true,
    clearMembershipDays: true,
  });
});

test.each([
  [' 0.5 ', '3650', false, { joinFeeMinor: 50, membershipDays: 3650 }],
  ['1000000', 'abc', true, { joinFeeMinor: 100_000_000, membershipDays: null }],
])('the price "%s" with "%s" days is understood', (price, days, lifetime, admission) => {
  expect(parseCommunityAdmissionInput({ price, days, lifetime })).toEqual(admission);
});

test.each([
  ['1000000.01', '0', '入群价格不能超过1000000元'],
  ['12.', '1', '请填写有效的入群价格'],
  ['1', '0100', '请填写1至3650的整数天数'],
  ['1', '3651', '请填写1至3650的整数天数'],
])('the price "%s" with "%s" days is refused', (price, days, sentence) => {
  expect(() => parseCommunityAdmissionInput({ price, days, lifetime: false })).toThrow(sentence);
});

const reply = { ...base, id: 'c', ownerUserId: 'a' };
testReader(
  'the settings',
  (sent) => parseSnapshot(sent, { actorId: 'a', communityId: 'c', token: TOKEN }),
  { ...reply, settingsVersion: 'a'.repeat(64) },
  { ...reply, avatarUrl: null, coverUrl: PICTURE, membershipDays: null },
);
