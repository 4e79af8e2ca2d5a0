import { expect, test } from 'vitest';

import type { AccessContext } from '../navigation/access';
import type { Route } from '../navigation/routes';
import {
  canRenderManagementScreen,
  currentCommunityManagementAccess,
  evaluatePublishAccess,
  manageableCommunities,
} from './managementAccess';

const here = { communityId: 'c', name: '读书会', membershipRole: 'admin' };

/** The community is suspended and the context has no version, which these rules don't mind. */
const holding = (...capabilities: string[]): AccessContext => ({
  userId: 'u',
  contextVersion: '',
  currentCommunity: { ...here, status: 'suspended', capabilities },
  communities: [here, { ...here, communityId: 'd', managementAvailable: true }],
});

test('only communities that say so can be managed', () => {
  expect(manageableCommunities(holding()).map(({ communityId }) => communityId)).toEqual(['d']);
  expect(manageableCommunities(null)).toEqual([]);
  expect(currentCommunityManagementAccess(holding('members.manage'))).toBe(false);
});

test.each([
  [holding('plaza.submit'), null],
  [holding('content.publish'), '暂时不能发布，请联系社群主'],
  [{ ...holding('plaza.submit'), userId: 'other' }, '账号或社群已切换，请重新打开此页面'],
  [null, '账号或社群已切换，请重新打开此页面'],
  [{ ...holding(), currentCommunity: null }, '当前社群已发生变化，请重新选择'],
])('submitting to the plaza, case %#', (access, reason) => {
  expect(evaluatePublishAccess(access, 'u', 'c', 'plaza')).toEqual({ allowed: reason === null, reason });
});

test.each<[Route, AccessContext | null, boolean]>([
  [{ screen: 'plaza' }, null, true],
  [{ screen: 'communityReports', entityId: 'c' }, holding('data.export'), true],
  [{ screen: 'joinApprovals', entityId: 'c' }, holding('data.export'), false],
  [{ screen: 'joinApprovals', entityId: 'd' }, holding('members.manage'), false],
  [{ screen: 'joinApprovals' }, holding('members.manage'), false],
  [{ screen: 'joinApprovals', entityId: 'c' }, { ...holding('members.manage'), userId: 'other' }, false],
])('whether %j shows, case %#', (route, access, isShown) => {
  expect(canRenderManagementScreen(access, 'u', route)).toBe(isShown);
});
