import { useCallback, useEffect, useState } from 'react';

import { apiRequest } from '../../core/api';
import { useOperation } from '../../core/currentness/useOperation';
import { useScoped } from '../../core/currentness/useScoped';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { transferCourseFile } from '../../courses/media/transferCourseFile';
import { type PublishAccessMode, publishCapabilityByMode } from '../../management/managementAccess';
import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { useHeldCopies } from '../../navigation/useHeldCopies';
import { useLatest } from '../../navigation/useLatest';
import { createAndroidPublicPostUpload } from '../attachments/createAndroidPublicPostUpload';
import { PUBLISH_KINDS, type PublishKind } from '../drafts/localPublishDraft';
import { useAndroidLocalPublishDraft } from '../drafts/useAndroidLocalPublishDraft';
import { useAndroidPaidPostAuthor } from '../paid/useAndroidPaidPostAuthor';
import { inspectAsset } from '../post/postFiles';
import { usePostCreateGuard } from '../post/usePostCreateGuard';
import { assertServerPermission, type Publisher } from '../publishPermission';
import { draftOf, emptyFields, holdsInput, type PublishFields } from './publishFields';

export interface PublishFormProps extends Publisher {
  token: string;
  access: AccessContext | null;
  commerceFeaturesEnabled: boolean;
  acceptanceSandbox: boolean;
  navigate: Navigate;
}

type Changes = Partial<PublishFields> | ((now: PublishFields) => Partial<PublishFields>);

export type PublishForm = ReturnType<typeof usePublishForm>;

/** The one form behind all modes of the publish tab, for one account in one community. */
export function usePublishForm(props: PublishFormProps) {
  const { accountId, communityId, token, access } = props;
  const latest = useLatest(props);
  const permit = (mode: PublishAccessMode) => assertServerPermission(latest.current, mode);
  const may = (mode: PublishAccessMode) =>
    access?.currentCommunity?.capabilities?.includes(publishCapabilityByMode[mode]) ?? false;

  const [kind, setKind] = useState<PublishKind>('post');
  const allowedKind = may(kind) ? kind : (PUBLISH_KINDS.find(may) ?? kind);
  if (allowedKind !== kind) setKind(allowedKind);
  const scopeKey = [accountId, communityId, kind, token].join(':');

  const [fields, setFields] = useState(() => emptyFields());
  const change = useCallback(
    (changes: Changes) =>
      setFields((now) => ({ ...now, ...(typeof changes === 'function' ? changes(now) : changes) })),
    [],
  );

  // A publication goes on while the app is in the background.
  const operation = useOperation([scopeKey], { sentenceFor: mobileErrorMessage, followsForeground: false });
  const { isCurrent, busy } = operation;
  const publicFiles = useScoped([isCurrent], () =>
    createAndroidPublicPostUpload({
      communityId,
      token,
      isCurrent,
      authorize: () => permit('post'),
      inspect: inspectAsset,
      request: apiRequest,
      transfer: transferCourseFile,
    }),
  );
  useEffect(() => publicFiles.cancel, [publicFiles]);

  const postGuard = usePostCreateGuard(true, accountId, communityId, token);
  const paid = useAndroidPaidPostAuthor({ active: true, accountId, communityId, token, access });
  const currentDraft = draftOf(fields, kind, paid.draft);
  const hasInput = holdsInput(fields, kind) || paid.dirty;
  const local = useAndroidLocalPublishDraft({
    enabled: true,
    accountId,
    communityId,
    kind,
    sessionKey: token,
    currentDraft,
    hasInput,
    onRestore({ paid: paidPart, ...restored }) {
      setFields({ ...restored, startBaseline: restored.startsAt });
      paid.setDraft(paidPart);
    },
  });

  useHeldCopies(
    fields.assets.map(({ uri }) => uri),
    local.holdsFile,
  );

  // The record of a running publication is the form's own input, trimmed. Filled from it, the form would no longer
  // equal its saved draft, which would then outlive the post.
  const pendingPost = kind === 'post' ? postGuard.pending?.draft : undefined;
  const isBusy = useLatest(busy);
  const { restore: restorePaidPart } = paid;
  useEffect(() => {
    if (!pendingPost || isBusy.current) return;
    const { title, body, submitToPlaza, paidContent } = pendingPost;
    change({ title, body, submitToPlaza });
    restorePaidPart(paidContent);
  }, [pendingPost, isBusy, change, restorePaidPart]);

  return {
    ...props,
    pricesEditable: props.commerceFeaturesEnabled || props.acceptanceSandbox,
    /** What the access context said last; `assertServerPermission` asks again. */
    may,
    assertServerPermission: permit,
    kind,
    setKind,
    scopeKey,
    isCurrent,

    fields,
    change,
    fingerprint: JSON.stringify(currentDraft),
    hasInput,
    isSaved: local.isSaved(currentDraft),
    saveDraft: () => local.save(currentDraft),
    resetEditor: (): void => {
      setFields(({ startsAt }) => emptyFields(startsAt));
      publicFiles.reset();
      paid.reset();
    },

    busy,
    message: operation.message,
    say: operation.say,
    /** Locks the form for one piece of work. The status line shows its answer, or its failure under the label. */
    run: (label: string, work: () => Promise<string | void>) =>
      operation.run(work, (error) => mobileErrorMessage(error, label)),

    local,
    paid,
    postGuard,
    publicFiles,
  };
}
