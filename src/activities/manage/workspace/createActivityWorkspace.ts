import { isPicking } from '../../../core/currentness/whilePicking';
import { UserInputError } from '../../../core/messages/inputErrors';
import { requireSandboxAcceptance } from '../../../core/release/useOptionalFullSandboxAcceptance';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import { assertCandidateFulfillment } from '../../../publishing/creation/creationRelease';
import { askToDropReason } from '../listing/askToDropReason';
import { createActivityList } from './createActivityList';
import { createRegistrationList } from './createRegistrationList';
import { type ActivityFilter, fulfillmentUnavailableReason } from './managedActivities';
import {
  createWorkspaceCore,
  failure,
  liveActivity,
  localPage,
  NO_LIST,
  NO_REGISTRATIONS,
  NO_SELECTION,
  told,
  type WorkspaceOptions,
  type WorkspaceState,
} from './workspaceState';

type Close = (() => void) | null | undefined;

export type ActivityWorkspace = ReturnType<typeof createActivityWorkspace>;

/** The organiser's screen for the activities of one community. */
export function createActivityWorkspace(options: WorkspaceOptions) {
  const core = createWorkspaceCore(options);
  const { getSnapshot, subscribe, change, stay, isShown } = core;
  const { loadRegistrations, checkin, cancel: cancelRegistrations } = createRegistrationList(core);
  const { load, loadNextPage, cancel: cancelList } = createActivityList(core, cancelRegistrations);
  const closers: { draftOpen?: Close; organizerOpen?: Close } = {};

  function followApp(): void {
    // A poster, a recap's picture and the place of an export are chosen outside the app.
    if (getSnapshot().foreground && (isPicking() || isInForeground())) return;
    cancelList();
    cancelRegistrations();
    change({ foreground: isInForeground(), ...NO_LIST, ...NO_REGISTRATIONS, registrationsOpen: false });
    void load();
  }

  /** What a panel in the activity's card reports. Once it has closed, the activity is read again. */
  const panel = (name: keyof typeof closers) => ({
    onOpenChange(isOpen: boolean): void {
      if (getSnapshot()[name] === isOpen) return;
      change({ [name]: isOpen });
      if (!isOpen) void load();
    },
    onCloseReady(close?: Close): void {
      closers[name] = close;
    },
  });

  /** The last step's outcome doesn't stand above the next place. */
  const go = (place: Partial<WorkspaceState>) => change({ ...place, ...told('') });

  /** To a place without the activity's card, which takes a folded reason with it. */
  async function leaveCard(place: Partial<WorkspaceState>): Promise<void> {
    if (!getSnapshot().hasReason || (await askToDropReason())) go(place);
  }

  /** Reads the open list of registrations again, or its next page. */
  async function readRegistrations(more = false): Promise<void> {
    const { selected } = getSnapshot();
    if (selected) await loadRegistrations(selected.id, more);
  }

  async function complete(activityId: string, commerceFeaturesEnabled: boolean): Promise<void> {
    // A second press would be refused, and its refusal would stand in the place of the success.
    if (getSnapshot().completing) return;
    change({ completing: true });
    try {
      assertCandidateFulfillment(commerceFeaturesEnabled, core.acceptanceSandbox);
      const activity = isShown() ? liveActivity(getSnapshot()) : null;
      if (activity?.id !== activityId) throw new UserInputError('请先刷新并核对当前活动后再确认履约');
      const reason = fulfillmentUnavailableReason(activity);
      if (reason) throw new UserInputError(reason);
      if (core.acceptanceSandbox) {
        const acceptance = requireSandboxAcceptance(core.acceptance);
        return change(told(acceptance.simulateAction(`活动 ${activityId} 履约确认`)));
      }
      await core.send(`/activities/${activityId}/complete`, { method: 'POST' });
      change(told('活动已完成履约，进入真实性核验而非直接结算'));
      await load();
      await readRegistrations();
    } catch (error) {
      change(failure(error, '履约确认失败'));
    } finally {
      change({ completing: false });
    }
  }

  return {
    getSnapshot,
    subscribe,
    open(): () => void {
      stay.isOpen = true;
      change({ foreground: isInForeground() });
      void load();
      const stopFollowing = appLifecycle.onState(followApp);
      return () => {
        stay.isOpen = false;
        stopFollowing();
        cancelList();
        cancelRegistrations();
      };
    },

    load,
    complete,
    checkin,
    readRegistrations,
    draftEntry: {
      ...panel('draftOpen'),
      onReasonChange: (hasReason: boolean) => change({ hasReason }),
    },
    organizerPanel: panel('organizerOpen'),
    say: (message: string, failed = false) => change({ ...told(message), failed }),
    setFilter: (filter: ActivityFilter) => change({ filter, page: 1 }),
    setQuery: (query: string) => change({ query, page: 1 }),
    setCode(id: string, code: string): void {
      const { codes, codeActivities, selected } = getSnapshot();
      change({
        codes: { ...codes, [id]: code },
        codeActivities: { ...codeActivities, [id]: selected?.id ?? '' },
      });
    },
    forgetCodes: () => change({ codes: {} }),
    previousPage: () => change({ page: Math.max(1, getSnapshot().page - 1) }),

    async nextPage(): Promise<void> {
      const { page, pageCount } = localPage(getSnapshot());
      if (page < pageCount) change({ page: page + 1 });
      else await loadNextPage(true);
    },

    select(activityId: string): void {
      const selected = localPage(getSnapshot()).items.find(({ id }) => id === activityId);
      if (selected && isShown()) go({ selected, lastViewedId: activityId, registrationsOpen: false });
    },

    async openRegistrations(): Promise<void> {
      go({ registrationsOpen: true });
      await readRegistrations();
    },

    openRecap: (recapId: string) => void leaveCard({ recapId }),
    closeRecap(): void {
      change({ recapId: null });
      void load();
    },

    async refresh(): Promise<void> {
      const { loadingMore, registrationsOpen } = getSnapshot();
      if (!loadingMore) await (registrationsOpen ? readRegistrations() : load());
    },

    reachEnd: () => (getSnapshot().registrationsOpen ? readRegistrations(true) : loadNextPage()),

    /** One step back inside the screen; false on the list, where there is none. */
    backToList(): boolean {
      const { organizerOpen, draftOpen, registrationsOpen, selected } = getSnapshot();
      const closePanel = (organizerOpen && closers.organizerOpen) || (draftOpen && closers.draftOpen);
      if (closePanel) closePanel();
      else if (registrationsOpen) {
        cancelRegistrations();
        go({ registrationsOpen: false });
      } else if (selected) void leaveCard(NO_SELECTION);
      else return false;
      return true;
    },
  };
}
