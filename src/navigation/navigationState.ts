import type { SessionScope } from './access';
import type { AppScreen, RootTab, Route } from './routes';

/** Unsaved edits on the screen that is on show under this route. */
export interface PendingChangeRegistration {
  screen: AppScreen;
  dirty(): boolean;
  /** True while the screen must not be left at all, such as during a submission. */
  blocked?(): boolean;
  discard(): void;
  /** Saves the edits as the screen's draft on the phone, without a question. */
  keep?(): unknown;
}

/** A step back inside a screen, taken before the route changes. */
export interface LocalBackRegistration {
  screen: AppScreen;
  active(): boolean;
  handle(): void;
}

export interface RootTabsRegistration {
  screen: AppScreen;
  /** The screen looks after its unsaved edits itself when an inner tab changes. */
  handlesPendingChanges: boolean;
  current(): number;
  count(): number;
  select(index: number): boolean | Promise<boolean>;
}

export type CommitRoute = (route: Route) => void;
export type SwipeDirection = 'next' | 'previous';

/** Where the user is and was, and what has to be asked before that changes. */
export interface AndroidNavigationState {
  currentRoute(): Route;
  previousRoute(): Route | null;
  /** Equal only to itself. A new one means that what a screen kept for a return is out of date. */
  scopeIdentity(): object;
  rootScreen(): RootTab | null;
  /** Whether that screen has unsaved edits or must not be left, on show or not. */
  hasWork(screen: AppScreen): boolean;
  /** Saves what drafts can hold of the edits on show, as their screen is about to go unasked. It soon gives up. */
  keepEdits(): Promise<unknown>;
  synchronize(scopeKey: string, route: Route): void;
  synchronizeScope(scope: SessionScope, route: Route): void;
  /** True when the route is now the current one. */
  move(route: Route, commit: CommitRoute): Promise<boolean>;
  /** True when the press was used up; false leaves it to the system. */
  back(parent: Route | null, commit: CommitRoute, exit: () => void): boolean;
  swipe(direction: SwipeDirection, commit: CommitRoute): Promise<boolean>;
  selectTab(screen: AppScreen, index: number): Promise<boolean>;
  /** Runs a change of place or community as one guarded step; false when it was refused. */
  performAction<T>(action: () => T | Promise<T>, handlesPendingChanges?: boolean): Promise<T | false>;
  /**
   * The same for a way to `target` that comes from outside: it waits while a question is open or the screen is
   * blocked, until a newer one comes. Whoever is there already isn't asked about unsaved edits.
   */
  performWhenFree<T>(target: Route, action: () => T | Promise<T>): Promise<T | false>;
  registerLocalBack(registration: LocalBackRegistration): () => void;
  registerTabs(registration: RootTabsRegistration): () => void;
  register(registration: PendingChangeRegistration): () => void;
}
