/*
 * Checks which shapes of access context let a member manage the posts of community 'a', one row
 * for each shape.
 */
import { expect, test } from 'vitest';

import type { AccessContext } from '../../navigation/access';
import { canManageAndroidPost } from './canManageAndroidPost';

const manager = { communityId: 'a', capabilities: ['content.manage'] };

// In the third row the current community has the right, yet the answer is no: the listed entry for
// 'a' is found first and has no capabilities.
test.each([
  ['the community listed with the right', { communities: [manager], currentCommunity: null }, true],
  ['the right in the current community only', { communities: [], currentCommunity: manager }, true],
  [
    'an entry without capabilities',
    { communities: [{ communityId: 'a' }], currentCommunity: manager },
    false,
  ],
  ['another community', { communities: [{ ...manager, communityId: 'b' }], currentCommunity: null }, false],
  ['no list', { currentCommunity: manager }, false],
  ['no context', null, false],
])('with %s', (_, access, mayManage) => {
  // The cast lets in rows that break the type, such as one without a list.
  expect(canManageAndroidPost(access as unknown as AccessContext, 'a')).toBe(mayManage);
});
