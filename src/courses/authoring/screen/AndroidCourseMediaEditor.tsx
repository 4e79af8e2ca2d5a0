/*
 * Holds the reference of an uploaded file until the author saves it into the course or leaves it
 * behind. `save` sends it through the mutation client and hands the returned course to the parent,
 * while `leaveSelection` asks first if a reference is still held. Uploading and saving both report
 * through `onBusy`, and `isCurrent` is checked before late results are passed on.
 */
import { useState } from 'react';

import { apiRequest } from '../../../core/api';
import { isConfirmed } from '../../../core/isConfirmed';
import { useNonpaymentOperation } from '../../../core/currentness/useNonpaymentOperation';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import type { AppScreen } from '../../../navigation/routes';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import { Button, Outcome } from '../../../ui/widgets';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import { AndroidCourseAssetUploader } from '../../media/upload/AndroidCourseAssetUploader';
import type { ManagedCourse } from '../managedCourse';
import { createCourseMediaMutationClient } from '../saving/createCourseMediaMutationClient';
import { CourseMediaCard } from './CourseMediaCard';

interface MediaEditorProps {
  /** The chosen cover or lesson. The editor is taken down before another is chosen. */
  context: CourseMediaContext;
  /**
   * The course that the new reference is saved against.
   */
  baseline: ManagedCourse;
  ownerScreen: AppScreen;
  disabled: boolean;
  /**
   * Each true has to be followed by a false. The author screen counts as busy in between, which
   * blocks even a reload.
   */
  onBusy: (busy: boolean) => void;
  onSaved: (course: ManagedCourse) => void;
  onLeave: () => void;
}

/** Replaces one file in two steps: it's uploaded, and then its reference is saved into the course. */
export function AndroidCourseMediaEditor(props: MediaEditorProps) {
  const { context, baseline, ownerScreen, disabled, onBusy, onSaved, onLeave } = props;
  const { accountId, token, communityId, courseId, kind, lessonId } = context;
  // The key has no lesson in it, so this state doesn't start anew for another target. That's why
  // the editor has to be taken down in between.
  const { isCurrent, run, busy, message } = useNonpaymentOperation([accountId, token, courseId].join(':'));
  const [reference, setReference] = useState('');
  const [isUploading, setUploading] = useState(false);
  const working = busy || isUploading;
  // Read through a ref because `leaveSelection` looks at it again after a dialog, when the values
  // of its own render may be outdated.
  const isShut = useLatest(disabled || working);
  // An uploaded but unsaved reference counts as a pending change of its own. Discarding it drops
  // the reference, not the uploaded file.
  useAndroidPendingChanges(ownerScreen, reference !== '', () => setReference(''), working);

  function onUploaderBusy(isBusy: boolean): void {
    // A late call from an uploader that is no longer current must not change the locks.
    if (!isCurrent()) return;
    setUploading(isBusy);
    onBusy(isBusy);
  }

  const save = () =>
    run(async () => {
      onBusy(true);
      try {
        const session = { accountId, token, isCurrent, request: apiRequest };
        const client = createCourseMediaMutationClient(
          session,
          communityId,
          courseId,
          securePostDraftStorage,
        );
        const saved = await client.saveReference(baseline, kind, lessonId, reference);
        // The course may have changed hands during the request. In that case neither the reference
        // nor the parent is touched, and no message is returned.
        if (!isCurrent()) return;
        // Cleared only after success, so a failed save leaves the reference in place for another
        // try.
        setReference('');
        onSaved(saved);
        return '课件已保存，尚未发布';
      } finally {
        // Runs after a failure too, or the screen would stay locked.
        if (isCurrent()) onBusy(false);
      }
    });

  async function leaveSelection(): Promise<void> {
    const mayLeave = () => isCurrent() && !isShut.current;
    if (!mayLeave()) return;
    const consequence = '未关联的课件不会自动删除。已提交的保存不会撤销，可重新加载课程核对。';
    const leaves =
      !reference || (await isConfirmed('返回课件列表？', consequence, { text: '返回列表' }, '继续处理'));
    // Checked a second time, because the editor may have been disabled or become busy while the
    // question was open.
    if (leaves && mayLeave()) onLeave();
  }

  return (
    <CourseMediaCard>
      {message !== '' && <Outcome>{message}</Outcome>}
      <AndroidCourseAssetUploader
        context={context}
        disabled={disabled || busy}
        onReferenceReady={setReference}
        onBusy={onUploaderBusy}
      />
      <Button
        title="保存课件到草稿"
        disabled={!reference || disabled || working}
        onPress={() => void save()}
      />
      <Button
        title="返回课件列表"
        variant="light"
        disabled={disabled || working}
        onPress={() => void leaveSelection()}
      />
    </CourseMediaCard>
  );
}
