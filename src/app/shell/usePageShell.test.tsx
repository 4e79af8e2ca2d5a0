import { renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import type { AccessContext, CurrentCommunity } from '../../navigation/access';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { AppScreen } from '../../navigation/routes';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';
import type { Shell } from '../screens/screenArguments';
import { usePageShell } from './usePageShell';

const reading = {
  communityId: 'reading',
  name: '城南读书会',
  membershipRole: 'owner',
  status: 'active',
  capabilities: ['content.publish', 'notice.publish'],
};
const accessOf = (contextVersion: string, change: Partial<CurrentCommunity> = {}): AccessContext => ({
  userId: 'lin',
  contextVersion,
  currentCommunity: { ...reading, ...change },
  communities: [],
});

/** A page under v1; answers how the shell looks to it after each change. */
function openPage(screen: AppScreen = 'publish', access = accessOf('v1')) {
  const navigation = createAndroidNavigationState(async () => true);
  const work = { dirty: false, blocked: false };
  navigation.register({ screen, dirty: () => work.dirty, blocked: () => work.blocked, discard() {} });
  const { result, rerender } = renderHook(
    ({ access, place }) => usePageShell(screen, place, { access } as Shell).access,
    {
      initialProps: { access, place: 'here' },
      wrapper: ({ children }) => (
        <AndroidNavigationContext value={navigation}>{children}</AndroidNavigationContext>
      ),
    },
  );
  return {
    work,
    becomes: (access: AccessContext, place = 'here') => {
      rerender({ access, place });
      return result.current;
    },
  };
}

test.each<[string, AppScreen, { dirty?: boolean; blocked?: boolean }, Partial<CurrentCommunity>, string]>([
  ['at rest', 'publish', {}, {}, 'v2'],
  ['with unsaved edits', 'publish', { dirty: true }, { capabilities: [...reading.capabilities, 'x'] }, 'v1'],
  ['with work under way', 'publish', { blocked: true }, {}, 'v1'],
  ['that is the member’s own', 'earnings', {}, { capabilities: [] }, 'v1'],
  ['whose community has changed', 'earnings', { dirty: true }, { communityId: 'hiking' }, 'v2'],
  ['whose right has gone', 'publish', { dirty: true }, { capabilities: ['content.publish'] }, 'v2'],
  ['whose owner is one no more', 'publish', { dirty: true }, { membershipRole: 'admin' }, 'v2'],
  ['whose community was suspended', 'publish', { dirty: true }, { status: 'suspended' }, 'v2'],
])('after a change of rights, a page %s goes on or begins anew', (_, screen, work, change, version) => {
  const page = openPage(screen);
  Object.assign(page.work, work);
  expect(page.becomes(accessOf('v2', change))).toEqual(accessOf(version, change));
});

test('what is typed before the first community outlasts it, and all else learns of it at once', () => {
  const alone = { ...accessOf('v1'), currentCommunity: null };
  const [typing, resting] = [openPage('postDetail', alone), openPage('plaza', alone)];
  typing.work.dirty = true;
  expect(typing.becomes(accessOf('v2'))).toEqual(alone);
  expect(resting.becomes(accessOf('v2'))).toEqual(accessOf('v2'));
  expect(typing.becomes(accessOf('v2'), 'elsewhere')).toEqual(accessOf('v2'));
});

test('a newcomer’s own page outlasts their first community, and begins anew in the next one', () => {
  const alone = { ...accessOf('v1'), currentCommunity: null };
  const page = openPage('profile', alone);
  expect(page.becomes(accessOf('v2'))).toEqual(alone);
  const next = accessOf('v3', { communityId: 'hiking' });
  expect(page.becomes(next)).toEqual(next);
});

test('a page keeps its version when its work ends, until it is left or yet another version comes', () => {
  const page = openPage();
  page.work.dirty = true;
  page.becomes(accessOf('v2'));
  page.work.dirty = false;
  expect(page.becomes(accessOf('v2'))?.contextVersion).toBe('v1');
  expect(page.becomes(accessOf('v2'), 'elsewhere')?.contextVersion).toBe('v2');
  page.work.dirty = true;
  expect(page.becomes(accessOf('v3'), 'elsewhere')?.contextVersion).toBe('v2');
  page.work.dirty = false;
  expect(page.becomes(accessOf('v4'), 'elsewhere')?.contextVersion).toBe('v4');
});
