import { useContext, useMemo, useState } from 'react';

import { type AccessContext, keepsRights } from '../../navigation/access';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { AppScreen } from '../../navigation/routes';
import type { Shell } from '../screens/screenArguments';

/** What is only the member's own doesn't depend on their rights in a community. */
const ownPages: readonly AppScreen[] = [
  'diamonds',
  'earnings',
  'feedback',
  'myActivities',
  'myContent',
  'myCourses',
  'notificationSettings',
  'orders',
  'privacy',
  'profile',
  'security',
  'settings',
];

const communityOf = (access: AccessContext | null) => access?.currentCommunity?.communityId ?? 'none';

/** A page begins anew whenever this changes. */
export const accessScope = (access: AccessContext | null): string =>
  `${communityOf(access)}:${access?.contextVersion ?? 'pending'}`;

/** The shell as a page of Android gets it. */
export function usePageShell(screen: AppScreen, place: string, shell: Shell): Shell {
  const navigation = useContext(AndroidNavigationContext);
  const hasWork = () => navigation?.hasWork(screen) === true;
  return useKeptShell(shell, { place, hasWork, isOwn: ownPages.includes(screen) });
}

interface Page {
  /** Another value means that the member has left what was there. */
  place: string;
  hasWork: () => boolean;
  isOwn?: boolean;
}

/**
 * Changed rights begin a page anew, but not under what the member has typed or is sending there: then it gets the
 * new rights under the version that it began with, until it's left or yet another version finds it at rest. Until then
 * a page that began without any community doesn't learn of the member's first one either.
 */
export function useKeptShell(shell: Shell, { place, hasWork, isOwn = false }: Page): Shell {
  const { access } = shell;
  const [seen, setSeen] = useState({ place, access, began: access });
  let { began } = seen;
  // Decided once for each version: later the work may have ended, and its outcome must stay on show.
  if (place !== seen.place || accessScope(access) !== accessScope(seen.access)) {
    const goesOn =
      place === seen.place &&
      access !== null &&
      seen.access !== null &&
      (!seen.access.currentCommunity || communityOf(access) === communityOf(seen.access)) &&
      (isOwn || (hasWork() && keepsRights(seen.access, access)));
    if (!goesOn) began = access;
    setSeen({ place, access, began });
  }
  return useMemo(() => {
    if (!access || !began || accessScope(access) === accessScope(began)) return shell;
    const currentCommunity = began.currentCommunity && access.currentCommunity;
    return { ...shell, access: { ...access, contextVersion: began.contextVersion, currentCommunity } };
  }, [shell, access, began]);
}
