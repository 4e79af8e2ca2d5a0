import { useEffect } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import { useLatest } from '../../navigation/useLatest';
import { useLookAgain } from '../../navigation/useLookAgain';
import { openOnPhone } from '../openOnPhone';
import { createDraftBinding, type DraftForm } from './createDraftBinding';
import { createLocalPublishDraftStore } from './createLocalPublishDraftStore';
import { createSinglePublishDraftStore } from './createSinglePublishDraftStore';
import type { LocalPublishDraft, PublishKind } from './localPublishDraft';

export interface DraftOwner {
  enabled: boolean;
  accountId: string;
  communityId: string;
  kind: PublishKind;
  /** The session's token. */
  sessionKey: string;
}

export interface LocalDraftBinding {
  /** A draft of this kind is stored, in whichever community. */
  available: boolean;
  busy: boolean;
  message: string;
  isSaved: (draft: LocalPublishDraft) => boolean;
  holdsFile: (uri: string) => boolean;
  save: (draft: LocalPublishDraft) => Promise<boolean>;
  /** Saves the form without a question, and never in place of another draft. */
  keep: () => Promise<void>;
  /** `allowed` is asked just before the form is changed. */
  restore: (allowed?: () => boolean) => Promise<boolean>;
  clear: (isSpent?: (draft: LocalPublishDraft) => boolean) => Promise<boolean>;
}

/** Keeps a form's input on the phone and brings it back. */
export function useAndroidLocalPublishDraft(options: DraftOwner & DraftForm): LocalDraftBinding {
  const { enabled, accountId, communityId, kind, sessionKey, hasInput } = options;
  const latest = useLatest(options);
  const lease = useLease([enabled, accountId, communityId, kind, sessionKey], { followsForeground: false });
  const binding = useScoped([lease], () => {
    const { isCurrent } = lease;
    const { opened: store, originFault } = openOnPhone(enabled, (phone) => {
      const owner = { ...phone, accountId, communityId, kind, isCurrent };
      return createSinglePublishDraftStore(owner, createLocalPublishDraftStore(owner));
    });
    return {
      originFault,
      ...createDraftBinding({ store, communityId, isCurrent, form: () => latest.current }),
    };
  });
  useEffect(() => void binding.look(), [binding]);
  useEffect(() => {
    if (!hasInput) binding.beginAnew();
  }, [binding, hasInput]);
  useLookAgain(binding.look);

  const { available, busy, message, savedText } = useViewState(binding);
  const { originFault, holdsFile, save, keep, restore, clear } = binding;
  const isSaved = (draft: LocalPublishDraft) => savedText !== '' && JSON.stringify(draft) === savedText;
  return { available, busy, message: originFault || message, isSaved, holdsFile, save, keep, restore, clear };
}
