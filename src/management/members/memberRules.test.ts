import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { parseMemberChangeRecovery, verifyMemberChangeState } from './change/memberChangeContracts';
import {
  memberChangeCanonical,
  memberChangeSummary,
  normalizeMemberChangePatch,
} from './change/memberChangePatch';
import { memberDraft, memberUpdate } from './change/memberUpdate';
import { readCommunityMember } from './communityMember';
import { communityInvitation, communityPromotionUrl } from './invitation/communityInvitation';
import { memberQueryText, readMemberPage } from './memberQuery';

const USER = '11111111-1111-4111-8111-111111111111';
const VERSION = 'a'.repeat(64);
const TIME = '2026-05-01T08:00:00.000Z';
const raw = {
  communityId: 'c',
  userId: USER,
  nickname: '周一宁',
  userNumericId: 3,
  phoneMasked: '138****0003',
  role: 'member',
  customRoleLabel: null,
  permissions: {},
  joinedAt: TIME,
  expiresAt: null,
  status: 'active',
};

function update(before: object, change: object, byOwner = true) {
  const member = readCommunityMember({ ...raw, ...before }, 'c');
  return memberUpdate(member, { ...memberDraft(member), ...change }, byOwner);
}

test('a phone number that came unmasked is never kept', () => {
  expect(readCommunityMember({ ...raw, phoneMasked: '13800000003' }, 'c').phoneMasked).toBe('未提供');
});

test.each([
  [{ role: 'admin', permissions: { noticePublish: true } }, { role: 'member' }, { role: 'member' }],
  [{ customRoleLabel: '领读' }, { customRoleLabel: '\u3000' }, { customRoleLabel: '' }],
  [{}, { permissions: { dataExport: true, plazaPublish: false } }, { permissions: { dataExport: true } }],
  [{}, { customRoleLabel: ' ', permissions: { dataExport: false } }, {}],
])('%j edited to %j sends %j', (before, change, patch) => {
  expect(update(before, change).patch).toEqual(patch);
});

test('removing a blacklisted member leaves them on the blacklist', () => {
  expect(update({ status: 'blacklisted' }, { status: 'left' }).expected.status).toBe('blacklisted');
});

test.each([
  [{ role: 'owner' }, {}, true, '不能修改社群主'],
  [{}, { role: 'admin' }, false, '只有社群主可以调整管理员'],
  [{ role: 'admin' }, { status: 'left' }, false, '只有社群主可以调整管理员'],
  [{}, { permissions: { noticePublish: true } }, true, '发布通知和投稿广场只能授权给管理员'],
])('%j may not be edited to %j', (before, change, byOwner, sentence) => {
  expect(() => update(before, change, byOwner)).toThrow(sentence);
});

test('a change has one text, in whatever order it was given', () => {
  const patch = {
    permissions: { contentPublish: true, activityManage: false },
    customRoleLabel: ' 领读 ',
    role: 'admin',
  };
  expect(memberChangeCanonical('c', 'u', VERSION, patch)).toBe(
    `{"version":1,"communityId":"c","memberUserId":"u","expectedVersion":"${VERSION}","patch":{"role":"admin","customRoleLabel":"领读","permissions":{"activityManage":false,"contentPublish":true}}}`,
  );
  expect(memberChangeSummary(patch)).toBe('角色：管理员；称谓：领读；个人权限：活动管理关闭、发布图文开启');
});

test.each([
  [{}, '请先选择需要修改的成员信息'],
  [{ role: null }, '请选择有效的成员角色'],
  [{ customRoleLabel: ` ${'长'.repeat(32)}` }, '自定义角色名称最多32字'],
  [{ permissions: { fly: true } }, '成员权限选项有变化'],
])('the patch %j is refused', (patch, sentence) => {
  expect(() => normalizeMemberChangePatch(patch)).toThrow(sentence);
});

test('a query is form-encoded and leaves out a blank search', () => {
  expect(memberQueryText({ page: 2, pageSize: 20, q: ' a b&c ', status: 'left' })).toBe(
    'page=2&pageSize=20&q=a+b%26c&status=left',
  );
  expect(memberQueryText({ page: 1, pageSize: 20, q: '  ' })).toBe('page=1&pageSize=20');
});

const community = {
  id: 'c',
  name: '读书会',
  joinMode: 'direct',
  status: 'active',
  joinFeeMinor: 0,
  membershipDays: 30,
  joinAgreement: '',
};

test.each([
  [{}, '免费直接加入，仍需本人确认；成员有效期30天'],
  [{ joinFeeMinor: 5, membershipDays: null }, '付费加入：¥0.05；以实际入群确认页为准'],
  [{ status: 'frozen' }, '当前社群暂不开放加入'],
])('an invitation to %j says "%s"', (change, condition) => {
  expect(communityInvitation({ ...community, ...change }, 'c').condition).toBe(condition);
});

test('only an active promoter of this community has a link, and only to our own site', () => {
  const invitation = communityInvitation(community, 'c');
  const promoter = {
    id: 'p',
    communityId: 'c',
    userId: 'u',
    status: 'active',
    inviteCode: 'READ-2026',
    createdAt: TIME,
  };
  const linkOf = (change: object, url = invitation.url) =>
    communityPromotionUrl({ ...promoter, ...change }, 'u', 'c', { ...invitation, url });
  expect(linkOf({})).toBe('https://www.zentrova.example/communities/c?invite=READ-2026');
  expect(linkOf({ status: 'disabled' })).toBeNull();
  expect(() => linkOf({ userId: 'other' })).toThrow('推广身份与当前账号或社群不一致');
  expect(() => linkOf({}, 'https://evil.example/communities/c')).toThrow('邀请链接暂时无法确认');
});

const about = { actorUserId: 'a', communityId: 'c', memberUserId: USER };
const request = { requestKey: 'k', requestFingerprint: VERSION };
const { userNumericId: _, ...unnumbered } = raw;
const pageOf = (member: object) => ({ items: [member], total: 1, page: 1, pageSize: 20 });

testReader('an invitation', (reply) => communityInvitation(reply, 'c'), community);
testReader(
  'a page of members',
  (reply) => readMemberPage(reply, 'c', { page: 1, pageSize: 20 }),
  pageOf(raw),
  pageOf({ ...unnumbered, customRoleLabel: '领读', expiresAt: TIME }),
);
testReader("a member's version", (reply) => verifyMemberChangeState(reply, 'a', 'c', USER).version, {
  contractVersion: 'community-member-state-v1',
  ...about,
  memberVersion: VERSION,
  member: raw,
});
testReader(
  'the receipt of a change',
  (reply) =>
    parseMemberChangeRecovery(reply, 'a', 'c', {
      targetId: USER,
      requestKey: 'k',
      expectedVersion: VERSION,
      fingerprint: VERSION,
    }),
  {
    contractVersion: 'community-member-change-v1',
    ...about,
    ...request,
    status: 'found',
    receipt: {
      id: 'r',
      ...about,
      ...request,
      beforeVersion: VERSION,
      afterVersion: VERSION,
      auditId: 'd',
      appliedAt: TIME,
    },
    currentMember: raw,
    currentVersion: VERSION,
    currentMatchesAppliedVersion: true,
    canSubmitNewRequest: false,
  },
);
