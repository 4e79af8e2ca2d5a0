/*
 * Covers three things about the management console: how targets are parsed and written, who may
 * see which entries, and how navigation is scoped inside it. The access cases start from one valid
 * context built by access(), and most change a single field of it, so a refusal can be traced to
 * that field. Entry rules and business permissions are checked side by side, because they ask for
 * different things.
 */
import { expect, test } from 'vitest';

import { type AccessContext, androidBusinessPermission } from './access';
import {
  androidManagementAllowed,
  androidManagementEntries,
  androidManagementGroups,
} from './managementEntries';
import {
  androidManagementTarget,
  parseAndroidManagementTarget,
  scopeAndroidManagementNavigation,
} from './managementTarget';
import type { AndroidNavigationState } from './navigationState';

const C = '0f8fad5b-d9cb-469f-a165-70867728950e';

// The uppercase id shows that the text comes back with its letters' case kept. The two views are
// tried under the entries that accept them, members and settings.
test.each([C, C.toUpperCase(), `${C}|members`, `${C}|members|records`, `${C}|settings|audit`])(
  '%s is a target and is written back as it was read',
  (text) => {
    const target = parseAndroidManagementTarget(text);
    // A refused text gives null, which is passed on and fails the comparison, so no separate check
    // for null is needed.
    expect(target && androidManagementTarget(target)).toBe(text);
  },
);

// Besides malformed ids, this covers empty parts after a bar, a part too many, and a view under
// the wrong entry: 'records' is accepted for members but not for content.
test.each([
  undefined,
  '',
  'c1',
  `${C}|`,
  `${C}|content|`,
  `${C}|content|records`,
  `${C}|unknown`,
  `${C}|content|reports|x`,
])('%s is no target', (text) => {
  expect(parseAndroidManagementTarget(text)).toBeNull();
});

test('a view without its entry cannot be written', () => {
  expect(() => androidManagementTarget({ communityId: C, view: 'reports' })).toThrow(
    'Invalid Android management target',
  );
});

/**
 * The spreads come last, so `current` overrides fields of the community and `context` those around
 * it. A `currentCommunity` in `context` replaces the whole community, and undefined as a value
 * removes a default.
 */
function access(current: object = {}, context: object = {}): AccessContext {
  return {
    userId: 'u1',
    contextVersion: 'v1',
    managementAvailable: true,
    communities: [],
    currentCommunity: {
      communityId: C,
      name: '读书会',
      status: 'active',
      membershipRole: 'admin',
      managementAvailable: true,
      capabilities: ['community.settings.manage', 'data.export'],
      ...current,
    },
    ...context,
  };
}

test('an owner sees what an administrator with the same capabilities does not', () => {
  const visible = (context: AccessContext) =>
    androidManagementGroups
      .flatMap(({ entries }) => entries)
      .filter((entry) => androidManagementAllowed(context, 'u1', { communityId: C, entry }));
  // The administrator's 'data.export' opens analytics without the finance or growth capability,
  // and 'community.settings.manage' opens the community's profile. That same capability isn't
  // enough for creation codes and settings, which also ask for an owner.
  expect(visible(access())).toEqual(['community', 'analytics']);
  expect(visible(access({ membershipRole: 'owner' }))).toEqual([
    'community',
    'creation-codes',
    'analytics',
    'settings',
  ]);
  // Compares counts, which catches an entry added to the list but forgotten in the groups.
  expect(androidManagementGroups.flatMap(({ entries }) => entries)).toHaveLength(
    androidManagementEntries.length,
  );
});

test.each([
  ['another user', access({}, { userId: 'u2' })],
  ['no version', access({}, { contextVersion: '' })],
  ['another community', access({ communityId: 'c2' })],
  ['a suspended community', access({ status: 'suspended' })],
  ['no current community', access({}, { currentCommunity: null })],
  ['nothing known yet', null],
])('nobody may do anything with %s', (_case, context) => {
  // No entry is named, so it is the community check that refuses here, before any capability is
  // looked at.
  expect(androidManagementAllowed(context, 'u1', { communityId: C })).toBe(false);
  expect(androidBusinessPermission(context, 'u1', C, ['data.export'])).toBe(false);
});

test('business needs one of the capabilities, management the mark of context and community', () => {
  expect(androidBusinessPermission(access(), 'u1', C, ['finance.manage', 'data.export'])).toBe(true);
  // With nothing asked for there is nothing to match, and the answer is no rather than yes.
  expect(androidBusinessPermission(access(), 'u1', C, [])).toBe(false);
  expect(androidBusinessPermission(access({ capabilities: undefined }), 'u1', C, ['data.export'])).toBe(
    false,
  );
  // One lacks the mark on the community, the other has it set to false on the context. Either is
  // enough to close the console.
  const unmarked = [access({ managementAvailable: undefined }), access({}, { managementAvailable: false })];
  expect(unmarked.map((context) => androidManagementAllowed(context, 'u1', { communityId: C }))).toEqual([
    false,
    false,
  ]);
});

test('inside the console, editors and back handlers guard the console', () => {
  const screens: string[] = [];
  const register = ({ screen }: { screen: string }) => {
    screens.push(screen);
    return () => {};
  };
  // The double cast lets an object with two methods stand for the whole navigation state; both
  // record the screen they are given.
  const navigation = { register, registerLocalBack: register } as unknown as AndroidNavigationState;
  const scoped = scopeAndroidManagementNavigation(navigation);
  scoped.register({ screen: 'finance', dirty: () => true, discard() {} });
  scoped.registerLocalBack({ screen: 'growth', active: () => true, handle() {} });
  // The editor was registered for finance and the back handler for growth, yet both reach the
  // outer navigation under the console's own screen.
  expect(screens).toEqual(['management', 'management']);
});
