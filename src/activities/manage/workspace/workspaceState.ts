import { createViewState } from '../../../core/createViewState';
import { UserInputError } from '../../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import type { FullSandboxAcceptance } from '../../../core/release/useOptionalFullSandboxAcceptance';
import type { ApiRequest } from '../../../core/request/apiClient';
import type { Send } from '../../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import { isInForeground } from '../../../platform/foreground';
import { type ActivityFilter, activityManagementPage, type ManagedActivity } from './managedActivities';
import type { RegistrationPage } from './managedRegistrations';

export interface WorkspaceOptions {
  accountId: string;
  token: string;
  communityId: string;
  request: ApiRequest;
  /** In acceptance mode, `acceptance` plays check-in and fulfilment, and the server hears of neither. */
  acceptanceSandbox: boolean;
  acceptance: FullSandboxAcceptance | null;
}

export interface WorkspaceState {
  foreground: boolean;
  message: string;
  failed: boolean;
  /** The registration whose check-in was refused, or never sent, with this message. */
  refusedId: string | null;

  activities: readonly ManagedActivity[];
  total: number;
  /** The loaded activities have passed every check and may be acted on. */
  ready: boolean;
  loading: boolean;
  loadingMore: boolean;
  filter: ActivityFilter;
  query: string;
  page: number;

  /** The open activity as it was last read. Whether it still holds is for `liveActivity` to say. */
  selected: ManagedActivity | null;
  lastViewedId: string | null;
  completing: boolean;
  draftOpen: boolean;
  organizerOpen: boolean;
  /** The listing's panel holds a reason that was typed, folded or not. */
  hasReason: boolean;
  recapId: string | null;

  registrationsOpen: boolean;
  /** By the id of their activity. */
  registrations: Readonly<Record<string, RegistrationPage>>;
  registrationRead: 'all' | 'more' | null;
  /** While it's set, nobody can be checked in. */
  registrationError: string;
  /** Why no more have come. Those that are there stay. */
  moreRegistrationsError: string;
  /** What was typed and hasn't checked anyone in yet, by the id of the registration. */
  codes: Readonly<Record<string, string>>;
  /** The activity that each code was typed for. */
  codeActivities: Readonly<Record<string, string>>;
  checkingIn: boolean;
}

export const NO_LIST = { activities: [], ready: false, loadingMore: false } as const;
export const NO_REGISTRATIONS = {
  registrations: {},
  registrationError: '',
  moreRegistrationsError: '',
} as const;
export const NO_SELECTION = { selected: null, registrationsOpen: false } as const;

export const told = (message: string) => ({ message, failed: false, refusedId: null });
export const warned = (message: string) => ({ message, failed: true, refusedId: null });
export const failure = (error: unknown, label: string) => warned(mobileErrorMessage(error, label));

export const localPage = ({ activities, filter, query, page }: WorkspaceState) =>
  activityManagementPage(activities, filter, query, page);

/** The open activity, while a list that has been checked holds it. */
export function liveActivity(state: WorkspaceState): ManagedActivity | null {
  const { foreground, ready, activities, selected } = state;
  return (foreground && ready && activities.find(({ id }) => id === selected?.id)) || null;
}

/** The activity's card holds input or a change under way, which only its own panel may give up. */
export const isEditing = ({ draftOpen, organizerOpen }: WorkspaceState): boolean =>
  draftOpen || organizerOpen;

/** The same, or a folded panel holds input. */
export const holdsInput = (state: WorkspaceState): boolean => isEditing(state) || state.hasReason;

export class ActivityManagementAccessError extends UserInputError {}

/** What the list of activities and the list of registrations share. */
export function createWorkspaceCore(options: WorkspaceOptions) {
  const view = createViewState<WorkspaceState>({
    foreground: isInForeground(),
    ...told(''),
    ...NO_LIST,
    total: 0,
    loading: false,
    filter: 'all',
    query: '',
    page: 1,
    ...NO_SELECTION,
    lastViewedId: null,
    completing: false,
    draftOpen: false,
    organizerOpen: false,
    hasReason: false,
    recapId: null,
    ...NO_REGISTRATIONS,
    registrationRead: null,
    codes: {},
    codeActivities: {},
    checkingIn: false,
  });
  const send: Send = (path, init = {}) => options.request(path, init, options.token);
  const refusal = () => new ActivityManagementAccessError('活动管理权限已变化，请重新进入当前社群');
  const stay = { isOpen: false };

  return {
    ...options,
    ...view,
    send,
    stay,
    isShown: () => stay.isOpen && view.getSnapshot().foreground,
    authorizeManagement: (signal?: AbortSignal) =>
      requireRight(send, options, holdsActively('activity.manage'), refusal, {
        retryCount: 0,
        cache: 'no-store',
        suppressSessionExpiry: true,
        signal,
      }),
  };
}

export type WorkspaceCore = ReturnType<typeof createWorkspaceCore>;
