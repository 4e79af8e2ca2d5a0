import { useState } from 'react';

import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useAndroidRootTabs } from '../../navigation/useAndroidRootTabs';
import { PUBLISH_KINDS, type PublishKind } from '../drafts/localPublishDraft';
import { useAndroidPublishTransition } from './useAndroidPublishTransition';
import type { PublishForm } from './usePublishForm';

export type PublishMode = PublishKind | 'notice';

/** How far the creation of an activity or a course holds the form. */
export interface CreationHold {
  posterBusy: boolean;
  /** A request is under way. */
  busy: boolean;
  /** Its record is on the phone. */
  hasRecord: boolean;
  /** That record was made from what the form holds. The next course may be typed already. */
  isRecorded: boolean;
}

/** The modes of the publish tab as its inner tabs, and what the shell must know before the tab is left. */
export function usePublishModes(form: PublishForm, creation: CreationHold) {
  const { kind, local, postGuard } = form;
  const mayNotify = form.may('notice');
  const [isNotice, setNotice] = useState(false);
  if (isNotice && !mayNotify) setNotice(false);
  const mode: PublishMode = isNotice ? 'notice' : kind;
  const modes: readonly PublishMode[] = mayNotify ? [...PUBLISH_KINDS, 'notice'] : PUBLISH_KINDS;

  const isWorking = form.busy || creation.posterBusy;
  const isUnsaved = !isNotice && form.hasInput && !form.isSaved;
  const isAsking = kind === 'post' ? postGuard.checking : creation.busy;
  const isHeld = kind === 'post' ? postGuard.blocked : creation.busy || creation.hasRecord;
  const isSent = kind === 'post' ? postGuard.blocked : creation.busy || creation.isRecorded;

  useAndroidPendingChanges(
    'publish',
    isUnsaved || (!isNotice && isWorking),
    form.resetEditor,
    !isNotice && (isWorking || local.busy || isAsking),
    // What has been sent is in its record.
    isUnsaved && !isSent ? local.keep : undefined,
  );

  const transition = useAndroidPublishTransition({
    scopeKey: form.scopeKey,
    fingerprint: form.fingerprint,
    dirty: isUnsaved,
    blocked: isWorking || (!isNotice && isHeld),
    saving: local.busy,
    save: form.saveDraft,
  });

  async function changeMode(target: PublishMode, isCurrent: () => boolean): Promise<boolean> {
    form.say('');
    try {
      await form.assertServerPermission(target);
    } catch (error) {
      form.say(
        mobileErrorMessage(error, target === 'notice' ? '通知权限校验失败' : '权限校验失败，请稍后重试'),
      );
      return false;
    }
    if (!isCurrent()) return false;
    form.resetEditor();
    setNotice(target === 'notice');
    if (target !== 'notice') form.setKind(target);
    return true;
  }

  function selectAt(index: number): Promise<boolean> | false {
    const target = modes[index];
    return target !== undefined && transition((isCurrent) => changeMode(target, isCurrent));
  }

  // The form offers to save its input itself. For a notice, the shell asks whether to discard it.
  const selectTab = useAndroidRootTabs(
    'publish',
    modes.indexOf(mode),
    modes.length,
    selectAt,
    true,
    !isNotice,
  );
  return { mode, modes, selectMode: (target: PublishMode) => void selectTab(modes.indexOf(target)) };
}
