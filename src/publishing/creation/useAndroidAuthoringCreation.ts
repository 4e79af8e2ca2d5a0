import { useMemo } from 'react';

import { openActivityDraftClient } from '../../activities/manage/draft/saving/openActivityDraftClient';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { useController } from '../../core/useController';
import { useLookAgain } from '../../navigation/useLookAgain';
import { openOnPhone } from '../openOnPhone';
import { createCreationBinding, creationMessage } from './createCreationBinding';
import type { AuthoringCreationRecord, CreationOwner } from './journal/creationJournal';
import { openAuthoringCreation } from './journal/openAuthoringCreation';

export interface AuthoringCreationHost extends CreationOwner {
  /** False for the form of a post, which has a journal of its own. */
  active: boolean;
  token: string;
}

export type AuthoringCreation = ReturnType<typeof useAndroidAuthoringCreation>;

export const isNotPublicYet = (status: string): boolean =>
  ['draft', 'pending_review', 'rejected'].includes(status);

/** A form's creation. Every return to the app reads the journal anew, so a confirmed one is pending again. */
export function useAndroidAuthoringCreation(host: AuthoringCreationHost) {
  const { active, accountId, communityId, kind, token } = host;
  const lease = useLease([accountId, communityId, kind, token], { active, followsForeground: active });
  const { isCurrent } = lease;
  const [state, binding] = useController(() => {
    const open = () => openAuthoringCreation(kind, { accountId, token, communityId, isCurrent });
    return createCreationBinding(openOnPhone(active, open).opened, isCurrent);
  }, [lease]);
  const { enabled, submit, recover, acknowledge } = binding;
  useLookAgain(binding.lookAgain);
  const { record, subject } = state.outcome;
  // The record that the form has seen last. It outlasts a form that isn't drawn for a while, as it may end meanwhile.
  const seen = useScoped(
    [accountId, communityId, kind, token],
    (): { last: AuthoringCreationRecord | null } => ({ last: null }),
  );

  const activityId = kind === 'activity' && subject && isNotPublicYet(subject.status) ? subject.id : null;
  const activityEditor = useMemo(
    () =>
      activityId ? openActivityDraftClient({ accountId, token, communityId, activityId, isCurrent }) : null,
    [accountId, token, communityId, activityId, isCurrent],
  );

  return {
    active,
    enabled,
    ready: state.ready,
    busy: state.busy,
    blocked: active && (!enabled || !state.ready || record !== null || state.failure !== ''),
    record,
    subject,
    seen,
    activityEditor,
    message: creationMessage(state, active && !enabled),
    submit,
    recover,
    acknowledge,
  };
}
