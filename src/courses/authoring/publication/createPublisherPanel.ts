import { apiRequest } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { isConfirmed } from '../../../core/isConfirmed';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import type { ManagedCourse } from '../managedCourse';
import type { CourseAuthorScope } from '../screen/courseAuthorState';
import {
  createFreeCoursePublicationClient,
  type PublicationOutcome,
} from './createFreeCoursePublicationClient';

export interface PublisherHost {
  baseline: ManagedCourse;
  disabled: boolean;
  /** The host does nothing else while either is true. */
  onLockChange: (busy: boolean, unsettled: boolean) => void;
  onPublished: () => void;
}

interface PublisherState {
  state: PublicationOutcome['state'] | 'checking' | 'error';
  busy: boolean;
  message: string;
}

export function createPublisherPanel(scope: CourseAuthorScope, host: () => PublisherHost) {
  const { accountId, token, communityId, courseId } = scope;
  const view = createViewState<PublisherState>({ state: 'checking', busy: false, message: '' });
  let isOpen = false;
  let isAsking = false;
  /** Counts the trips to the background. What was begun before one shows nothing after it. */
  let generation = 0;

  const isCurrent = () => isOpen && isInForeground();
  const session = { accountId, token, isCurrent, request: apiRequest };
  const client = () =>
    createFreeCoursePublicationClient(session, communityId, courseId, securePostDraftStorage);

  function show(next: Partial<PublisherState>): void {
    view.change(next);
    const { busy, state } = view.getSnapshot();
    if (isOpen) host().onLockChange(busy, state !== 'ready' && state !== 'published');
  }

  async function run(operation: () => Promise<PublicationOutcome>): Promise<void> {
    if (view.getSnapshot().busy || !isCurrent()) return;
    const own = generation;
    show({ busy: true, message: '' });
    let outcome: Partial<PublisherState>;
    try {
      outcome = await operation();
    } catch (error) {
      outcome = { state: 'error', message: nonpaymentError(error) };
    }
    const isLatest = isOpen && generation === own;
    show({ ...(isLatest && outcome), busy: false });
    if (!isLatest) await restore();
    else if (outcome.state === 'published') host().onPublished();
  }

  const restore = () => run(() => client().restore());

  async function publish(): Promise<void> {
    const { state, busy } = view.getSnapshot();
    const { baseline, disabled } = host();
    if (disabled || state !== 'ready' || busy || isAsking || !isCurrent()) return;
    const own = generation;
    isAsking = true;
    const yes = await isConfirmed(
      '发布免费课程？',
      '将把已保存的课程和课时发布到当前社群；不会扣款或修改价格。',
      {
        text: '确认发布',
      },
    );
    if (generation !== own) return;
    isAsking = false;
    if (yes && !host().disabled && host().baseline === baseline) await run(() => client().publish(baseline));
  }

  return {
    getSnapshot: view.getSnapshot,
    subscribe: view.subscribe,
    open() {
      isOpen = true;
      // In the background nothing can be looked up, so the author is left with the button that does it.
      if (isInForeground()) void restore();
      else show({ state: 'pending' });
      const stopFollowing = appLifecycle.onState((state) => {
        if (state === 'active') return;
        generation += 1;
        isAsking = false;
        show({ state: 'pending' });
      });
      return () => {
        isOpen = false;
        stopFollowing();
        host().onLockChange(false, false);
      };
    },
    restore,
    publish,
  };
}
