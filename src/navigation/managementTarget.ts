import { isUuidText } from '../core/ids';
import { type ManagementEntryId, managementEntry } from './managementEntries';
import type { AndroidNavigationState } from './navigationState';
import type { Route } from './routes';

/** Which community the console manages, and how deep inside it the user is. */
export interface ManagementTarget {
  communityId: string;
  entry?: ManagementEntryId;
  view?: string;
}

const views: Partial<Record<ManagementEntryId, readonly string[]>> = {
  content: ['reports'],
  members: ['applications', 'records'],
  growth: ['contributions'],
  settings: ['audit'],
};

export function parseAndroidManagementTarget(text: string | null | undefined): ManagementTarget | null {
  const [communityId, entryId, view, ...rest] = (text ?? '').split('|');
  if (!isUuidText(communityId) || rest.length > 0) return null;
  if (entryId === undefined) return { communityId };
  const entry = managementEntry(entryId)?.id;
  if (!entry) return null;
  if (view === undefined) return { communityId, entry };
  return views[entry]?.includes(view) ? { communityId, entry, view } : null;
}

export function androidManagementTarget({ communityId, entry, view }: ManagementTarget): string {
  const text = [communityId, entry, view].filter((piece) => piece !== undefined).join('|');
  if (!parseAndroidManagementTarget(text)) throw new Error('Invalid Android management target');
  return text;
}

/** One step up inside the console; null at its top. */
export function androidManagementParent(text: string | null | undefined): Route | null {
  const target = parseAndroidManagementTarget(text);
  if (!target?.entry) return null;
  const { communityId, entry, view } = target;
  return { screen: 'management', entityId: view ? `${communityId}|${entry}` : communityId };
}

/**
 * For the screens inside the console: they register under their own names, but the route on show
 * is the console's, and only its registrations are asked when the user leaves.
 */
export function scopeAndroidManagementNavigation(navigation: AndroidNavigationState): AndroidNavigationState {
  return {
    ...navigation,
    register: (registration) => navigation.register({ ...registration, screen: 'management' }),
    registerLocalBack: (registration) =>
      navigation.registerLocalBack({ ...registration, screen: 'management' }),
  };
}
