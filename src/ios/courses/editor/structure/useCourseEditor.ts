import { useLayoutEffect } from 'react';

import { useLease } from '../../../../core/currentness/useLease';
import { useScoped } from '../../../../core/currentness/useScoped';
import { useViewState } from '../../../../core/useController';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import { createFolds } from '../fields/IOSCourseStructureFields';
import { useIOSCourseEditable } from '../drafts/useIOSCourseEditable';
import type { CourseContext } from '../readCourse';
import { createCourseEditor } from './createCourseEditor';
import { editorView } from './editorState';
import { editableOf } from './workingCopy';

export type EditorScreen = ReturnType<typeof useCourseEditor>;

/** The editor of a course with its present stay and its draft on the phone. */
export function useCourseEditor(
  { token, accountId, communityId, courseId }: CourseContext,
  contextVersion: string,
) {
  const { focused } = useIOSRouteFocus();
  const editor = useScoped([accountId, communityId, courseId], () =>
    createCourseEditor({ accountId, communityId, courseId }),
  );
  const lease = useLease([editor, token, contextVersion], { active: focused, onLeave: editor.interrupt });
  const stay = useScoped([lease], () => ({ ...lease, context: { token, accountId, communityId, courseId } }));
  useLayoutEffect(() => {
    void editor.enter(stay);
    return editor.interrupt;
  }, [editor, stay]);

  const view = editorView(useViewState(editor), stay);
  const { live, entry, copy, generation } = view;
  const folds = useScoped([editor, copy?.base.editVersion, generation], () =>
    createFolds(copy?.chapters ?? []),
  );
  const draft = useIOSCourseEditable({
    accountId,
    communityId,
    token,
    targetId: courseId,
    active: stay.active,
    blocked:
      view.disabled ||
      view.needsReload ||
      view.reloadAfterGrant ||
      !!entry?.pending ||
      view.preview === 'draft',
    value: live && editableOf(live),
    legacy: entry && !entry.pending ? editableOf(entry) : null,
    check: editor.requireNoPendingSave,
    restore: editor.restore,
    onDiscard: editor.forgetEntry,
  });

  return {
    ...view,
    editable: view.editable && !draft.busy,
    /** Files can be uploaded and previewed only while the form equals the saved course. */
    isSettled: !view.disabled && !view.locked && !view.hasInput,
    scopeKey: JSON.stringify([draft.scope, contextVersion, stay.generation]),
    contextVersion,
    folds,
    editor,
    stay,
    draft,
  };
}
