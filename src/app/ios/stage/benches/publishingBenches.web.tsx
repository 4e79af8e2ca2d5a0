/*
 * Mounts the quick publishing form and the notice composer. In the quick form one draft object
 * feeds the fields, the plaza option, the draft actions and the entry to the full editor, so all
 * of them see the same input and lock. The full editor reports back only whether it is dirty, and
 * that joins the draft's own flag in guarding against leaving.
 */
import { useState } from 'react';

import { evaluatePublishAccess } from '../../../../management/managementAccess';
import { ComposerFields } from '../../../../ios/publishing/composer/ComposerFields';
import { IOSFullAuthorEntry } from '../../../../ios/publishing/fullAuthor/IOSFullAuthorEntry';
import { IOSNoticeComposer } from '../../../../ios/publishing/IOSNoticeComposer';
import { IOSMainDraftActions } from '../../../../ios/publishing/quick/IOSMainDraftActions';
import { useIOSMainPublishDraft } from '../../../../ios/publishing/quick/useIOSMainPublishDraft';
import { PlazaSubmissionOption } from '../../../../publishing/post/PlazaSubmissionOption';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../../../ui/ios/routeContext';
import { Button, Card, Screen } from '../../../../ui/widgets';
import type { SceneInputs } from '../../iosScreen';

/**
 * The quick form asks for just these inputs, so it can be rendered without the rest of a scene,
 * such as navigation.
 */
export type BenchInputs = Pick<
  SceneInputs,
  'token' | 'accountId' | 'communityId' | 'contextVersion' | 'access'
> & {
  entityId?: string;
};

/** The quick form of a course, or with the id "activity" that of an activity. */
export function QuickFormBench({
  token,
  accountId,
  communityId,
  contextVersion,
  access,
  entityId,
}: BenchInputs) {
  // Any other id, or none, gives the course form.
  const kind = entityId === 'activity' ? 'activity' : 'course';
  const author = { token, accountId, communityId, contextVersion, kind } as const;
  const draft = useIOSMainPublishDraft({ ...author, enabled: true, active: useIOSRouteFocus().focused });
  // The full editor keeps its own input, so its unsaved state is tracked apart from the draft's;
  // either one is enough to hold the user back.
  const [isFullDirty, setFullDirty] = useState(false);
  useIOSUnsavedChanges(draft.dirty || isFullDirty);
  // The right to publish the kind and the right to submit to the plaza are asked for separately,
  // so an author may have one without the other.
  const may = (what: typeof kind | 'plaza') =>
    evaluatePublishAccess(access, accountId, communityId, what).allowed;
  // The reset button appears only while the draft belongs to another context than the scene's.
  // Publishing shares the fields' lock, so what can't be edited can't be submitted either.
  return (
    <Screen>
      {draft.contextMismatch && <Button title="resetForContext" onPress={draft.resetForContext} />}
      <Card>
        <ComposerFields mode={kind} fields={draft.fields} editable={!draft.locked} onEdit={draft.edit} />
        <PlazaSubmissionOption
          allowed={may('plaza')}
          selected={draft.fields.submitToPlaza}
          onChange={(selected) => draft.edit('submitToPlaza', selected)}
        />
      </Card>
      <IOSMainDraftActions
        draft={draft}
        submit={{ title: 'publish', onPress: draft.publish, disabled: draft.locked }}
      />
      <IOSFullAuthorEntry
        {...author}
        permitted={may(kind)}
        draft={draft}
        onStateChange={({ dirty }) => setFullDirty(dirty)}
      />
    </Screen>
  );
}

/**
 * The key gives each community a fresh composer, so a notice begun in one isn't carried into the
 * next.
 */
export function NoticeBench({ token, accountId, communityId, onRefreshAccess }: SceneInputs) {
  return (
    <Screen>
      <IOSNoticeComposer key={communityId} {...{ token, accountId, communityId, onRefreshAccess }} />
    </Screen>
  );
}
