/*
 * Ties the revision controller to a component and derives whether the form is ready or blocked.
 * The lease on account and token supplies `isCurrent`, and a new one makes a new controller with
 * its own client.
 */
import { useLease } from '../../../core/currentness/useLease';
import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { androidProfileRevisionEnabled } from './createAndroidProfileRevisionClient';
import {
  createProfileRevision,
  pendingMessage,
  type ProfileRevision,
  type RevisionListeners,
} from './createProfileRevision';
import { openProfileRevisionClient } from './openProfileRevisionClient';

/** Versioned editing of the profile. The record is opened again at every return to the app. */
export function useAndroidProfileRevision(
  options: RevisionListeners & { accountId: string; token: string },
): ProfileRevision {
  const { accountId, token } = options;
  const latest = useLatest(options);
  const active = androidProfileRevisionEnabled();
  // With the feature off, the lease ignores the foreground, as there is no record to open again.
  const { isCurrent } = useLease([accountId, token], { followsForeground: active });
  const [{ record, busy, error }, { actions }] = useController(
    () =>
      createProfileRevision({
        openClient: active ? () => openProfileRevisionClient({ accountId, token, isCurrent }) : null,
        isCurrent,
        // The listeners are looked up when called, so a new callback doesn't need a new
        // controller.
        onDraft: (draft) => latest.current.onDraft(draft),
        onConfirmed: (user) => latest.current.onConfirmed(user),
      }),
    [isCurrent],
  );
  const pending = record?.pending;
  // Without versioned editing no record ever comes, so waiting for one would block the form for
  // good.
  const ready = !active || record !== null;
  return {
    ...actions,
    active,
    ready,
    busy,
    blocked: !ready || busy || Boolean(pending),
    record,
    message: error || (pending ? pendingMessage(pending) : ''),
  };
}
