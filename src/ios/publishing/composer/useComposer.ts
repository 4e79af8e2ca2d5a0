import { useState } from 'react';

import { notifySessionExpiredFromExternal } from '../../../core/api';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { useOperation } from '../../../core/currentness/useOperation';
import { UserInputError } from '../../../core/messages/inputErrors';
import { userFacingError } from '../../../core/messages/userFacing';
import { fieldsOf } from '../../../core/request/apiError';
import { type PublishAccessMode, publishCapabilityByMode } from '../../../management/managementAccess';
import type { AccessContext } from '../../../navigation/access';
import { pickPostImages } from '../../../publishing/post/postFiles';
import { assertServerPermission, type Publisher } from '../../../publishing/publishPermission';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { readFailure, writeFailure } from '../../failureSentences';
import { MAX_POST_ATTACHMENTS } from '../documents/inspectDocument';
import { IOSPaidPostEligibilityError } from '../paid/paidPostForm';
import type { MainPublishKind } from '../quick/mainPublishFields';
import { useIOSMainPublishDraft } from '../quick/useIOSMainPublishDraft';
import {
  type ComposerForm,
  type ComposerMode,
  creationBody,
  emptyForm,
  formAfter,
  hasFormInput,
} from './composerForm';
import { publishPost, publishQuickItem } from './sendComposed';
import { usePostBindings } from './usePostBindings';

export interface ComposerInputs extends Omit<Publisher, 'communityId'> {
  token: string;
  access: AccessContext | null;
}

export const OFFERED_MODES = ['post', 'activity', 'course'] as const;
const FAILED = { activity: '活动发布失败', course: '课堂发布失败' };

// This build's composer keeps no drafts on the phone, attaches no documents and sends no notices.
const BINDINGS_ENABLED = false;
const NOTICES_ENABLED = false;

function postFailure(error: unknown): string {
  if (fieldsOf(error).status === 401) notifySessionExpiredFromExternal();
  return error instanceof IOSPaidPostEligibilityError ? error.message : writeFailure('保存失败')(error);
}

export function useComposer({ token, access, accountId, onRefreshAccess }: ComposerInputs) {
  const { focused } = useIOSRouteFocus();
  const { communityId = '', capabilities = [] } = access?.currentCommunity ?? {};
  const author = { token, accountId, communityId, onRefreshAccess };
  const permits = (what: PublishAccessMode) =>
    (what !== 'notice' || NOTICES_ENABLED) && capabilities.includes(publishCapabilityByMode[what]);

  const [mode, setMode] = useState<ComposerMode | 'notice'>('post');
  const [form, setForm] = useState(() => emptyForm());
  const [draftOwner, setDraftOwner] = useState({ accountId, communityId });
  const [modeCheck] = useState(createLatestRequest);
  const change = (next: Partial<ComposerForm>) => setForm((now) => ({ ...now, ...next }));
  // One operation serves all three kinds, and a second press is ignored before anything is drawn again.
  const { busy, message, run, say, isCurrent } = useOperation([], {
    sentenceFor: postFailure,
    followsForeground: false,
  });

  const bound = (kind: ComposerMode) => ({
    enabled: BINDINGS_ENABLED,
    active: focused && mode === kind,
    token,
    accountId,
    communityId,
  });
  const contextVersion = access?.contextVersion ?? '';
  const quickDrafts = [
    useIOSMainPublishDraft({ ...bound('activity'), contextVersion, kind: 'activity' }),
    useIOSMainPublishDraft({ ...bound('course'), contextVersion, kind: 'course' }),
  ];
  const { documents, draft } = usePostBindings({ ...bound('post'), busy, form, change });

  const isProtected = quickDrafts.some(({ contextMismatch }) => contextMismatch);
  const isHeld =
    hasFormInput(form) || documents.items.length > 0 || quickDrafts.some(({ record }) => record?.pending);
  useIOSUnsavedChanges(isHeld || quickDrafts.some(({ dirty }) => dirty));

  const isOwn = draftOwner.accountId === accountId && draftOwner.communityId === communityId;
  if (!isOwn && !isHeld && !quickDrafts.some(({ hasInput }) => hasInput))
    setDraftOwner({ accountId, communityId });
  const firstPermitted = OFFERED_MODES.find(permits);
  if (!isProtected && !permits(mode) && firstPermitted) setMode(firstPermitted);

  async function selectMode(next: typeof mode): Promise<void> {
    if (busy || draft.busy) return;
    const signal = modeCheck.begin();
    say('');
    try {
      await assertServerPermission(author, next);
      if (!signal.aborted) setMode(next);
    } catch (error) {
      if (!signal.aborted) say(readFailure('权限校验失败，请稍后重试')(error));
    }
  }

  async function pickImages(): Promise<void> {
    try {
      const picked = await pickPostImages(MAX_POST_ATTACHMENTS - form.assets.length, isCurrent);
      setForm((now) => ({ ...now, assets: [...now.assets, ...picked].slice(0, MAX_POST_ATTACHMENTS) }));
    } catch (error) {
      say(error instanceof UserInputError ? error.message : userFacingError(error));
    }
  }

  const publish = (send: () => Promise<string | void>, sentenceFor?: typeof postFailure) =>
    void run(async () => {
      const outcome = await send();
      setForm((now) => formAfter(form, now));
      documents.clear();
      return outcome;
    }, sentenceFor);

  function publishItem(kind: MainPublishKind): void {
    try {
      const body = creationBody(kind, form);
      publish(() => publishQuickItem(author, kind, body, form.submitToPlaza), writeFailure(FAILED[kind]));
    } catch (refusal) {
      if (refusal instanceof Error) say(refusal.message);
    }
  }

  return {
    author,
    mode,
    form,
    busy,
    message,
    isProtected,
    draftOwner,
    permits,
    change,
    say,
    selectMode,
    pickImages,
    publishItem,
    publishPost: (status: 'draft' | 'published') =>
      publish(() => publishPost({ ...author, mayUsePlaza: permits('plaza') }, form, status, isCurrent)),
    clearForContext(): void {
      setForm(emptyForm(form.startsAt));
      documents.clear();
      for (const quick of quickDrafts) quick.resetForContext();
      setDraftOwner({ accountId, communityId });
      say('');
    },
  };
}
export type Composer = ReturnType<typeof useComposer>;
