/*
 * Runs the publication client for one screen and keeps its state, lock and messages. Opening looks
 * up an earlier attempt, and publishing is possible only once that answers `ready`. Each change is
 * passed on to the host as two flags, and the host hears of a publication after the run that found
 * it. The host is asked for anew at each use, because its course and lock may change while the
 * panel lives.
 */
import { apiRequest } from '../../../core/api';
import type { Operation } from '../../../core/currentness/createOperations';
import { createPageWork } from '../../../core/currentness/createPageWork';
import { isConfirmed } from '../../../core/isConfirmed';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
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
}

export function createPublisherPanel(scope: CourseAuthorScope, host: () => PublisherHost) {
  const { accountId, token, communityId, courseId } = scope;
  /** Nothing has been looked up yet, or something was still running as the app left. */
  let isUnseen = true;
  const page = createPageWork<PublisherState>(
    { state: 'checking' },
    {
      sentenceFor: nonpaymentError,
      finishesAway: true,
      // After a mere look at another app, the author is left with the button that looks it up.
      begin: () => isUnseen && void restore(),
      // Work still running at this point makes the next `begin` look up its result. Otherwise the
      // state just falls back to `pending`, for which the component shows the look-up button.
      end({ busy }) {
        isUnseen = busy;
        page.change({ state: 'pending' });
      },
    },
  );
  const client = () =>
    createFreeCoursePublicationClient(
      { accountId, token, isCurrent: page.isShown, request: apiRequest },
      communityId,
      courseId,
      securePostDraftStorage,
    );

  const settle =
    (step: () => Promise<PublicationOutcome>): Operation =>
    async ({ isCurrent }) => {
      // Stands if `step` throws: `finally` then sets `error`, and the exception still travels on
      // to `page`, which has the sentence for it.
      let state: PublisherState['state'] = 'error';
      try {
        ({ state } = await step());
      } finally {
        // A run that is no longer current mustn't overwrite the state of what came after it.
        if (isCurrent()) page.change({ state });
      }
    };

  async function restore(): Promise<void> {
    await page.run(settle(() => client().restore()));
    tellPublished();
  }

  async function publish(): Promise<void> {
    const { baseline } = host();
    // Compares the object itself, so a course reloaded while the question is open cancels the
    // publication, even if its text is the same.
    const isAllowed = () => !host().disabled && host().baseline === baseline;
    if (page.state().state !== 'ready' || !isAllowed()) return;
    const consequence = '将把已保存的课程和课时发布到当前社群；不会扣款或修改价格。';
    // `isAllowed` is asked again after the answer, since the host may have become busy or loaded
    // another course while the dialog was open.
    await page.askAndRun(
      async () => (await isConfirmed('发布免费课程？', consequence, { text: '确认发布' })) && isAllowed(),
      settle(() => client().publish(baseline)),
    );
    tellPublished();
  }

  function tellPublished(): void {
    // Goes by the state left after the run, so a declined question or a failure tells the host
    // nothing.
    if (page.state().state === 'published') host().onPublished();
  }

  function tellLocks(): void {
    const { busy, state } = page.state();
    // While checking, pending or failed the attempt counts as unsettled even when nothing runs: an
    // idle `pending` gives (false, true), an idle `ready` gives (false, false).
    host().onLockChange(busy, state !== 'ready' && state !== 'published');
  }

  return {
    ...page.view,
    // Stands after the spread of `page.view`, so it replaces the plain `open` and wraps it.
    open() {
      // Subscribes before opening, so that the host also hears of the lock set by the first
      // look-up.
      const unfollow = page.view.subscribe(tellLocks);
      const close = page.view.open();
      return () => {
        // Unfollowed before closing, so that changes made by closing don't reach the host; the
        // last call then releases both locks, which would otherwise outlast the panel.
        unfollow();
        close();
        host().onLockChange(false, false);
      };
    },
    restore,
    publish,
  };
}
