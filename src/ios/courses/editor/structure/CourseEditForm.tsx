/*
 * Lays out the edit form of a course and passes what the author does to the editor held by the
 * screen. The working copy supplies two views: `course` is what is saved, while `metadata` and
 * `chapters` hold the edits. Saving, publishing, uploads and previews all go through editor
 * methods, while the local draft has its own save, restore and remove. A published course shows no
 * cover controls and uses other button titles.
 */
import { lessonsOf } from '../../../../courses/authoring/managedCourse';
import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { Button, Card, Notice } from '../../../../ui/widgets';
import { IOSDraftActionBar } from '../../../forms/IOSDraftActionBar';
import { IOSCourseAssetUploader } from '../../media/IOSCourseAssetUploader';
import { CourseFactFields } from '../fields/CourseFactFields';
import { IOSCourseStructureFields } from '../fields/IOSCourseStructureFields';
import type { CourseDraftLesson } from '../model/courseDraft';
import type { EditorScreen } from './useCourseEditor';
import { isMediaMissing, unpublishedCount, type WorkingCopy } from './workingCopy';

/**
 * A phase without an entry falls back to the normal save title.
 */
const BUSY_TITLES: Partial<Record<EditorScreen['phase'], string>> = {
  saving: '正在保存课程…',
  confirming: '等待确认…',
};

/** The fields of a course that has been verified, with their uploaders and the buttons that save them. */
export function CourseEditForm({ screen, copy }: { screen: EditorScreen; copy: WorkingCopy }) {
  const { editor, draft, editable, disabled, locked, hasInput, scopeKey } = screen;
  const { course, metadata } = copy;
  const isPublished = course.status === 'published';
  const unpublished = unpublishedCount(copy);
  // Shared by the cover and lesson uploaders. They wait for the screen to settle and report their
  // activity through the same setUploadBusy.
  const uploader = {
    context: screen.stay.context,
    disabled: !screen.isSettled,
    onBusy: editor.setUploadBusy,
  };

  // The file shown is the one in the saved course, not in the edited chapters. A lesson without an
  // id finds no saved one and gets null. Any type other than file or audio is handled as a video.
  const lessonUploader = ({ id = '', type }: CourseDraftLesson) => (
    <IOSCourseAssetUploader
      {...uploader}
      lessonId={id}
      kind={type === 'file' || type === 'audio' ? type : 'video'}
      contentUrl={lessonsOf(course).find((saved) => saved.id === id)?.contentUrl ?? null}
      onReady={(url) => editor.adoptUpload(url, id)}
    />
  );

  // An empty coverUrl in the form means no cover. If the saved course still has one, the notice
  // says that the link goes away with the next save. The upload is adopted without a lesson id,
  // which sets it apart from lesson media.
  const cover = (
    <>
      <IOSCourseAssetUploader
        {...uploader}
        lessonId=""
        kind="cover"
        contentUrl={metadata.coverUrl || null}
        savedUrl={course.coverUrl ?? null}
        discardedUrl={screen.removedCover}
        onReady={(url) => editor.adoptUpload(url)}
      />
      {metadata.coverUrl !== '' && (
        <Button
          title="移除草稿封面"
          variant="light"
          disabled={!editable}
          onPress={() => void editor.removeCover()}
        />
      )}
      {!metadata.coverUrl && !!course.coverUrl && <Notice>封面关联将在保存草稿后移除，原素材仍保留。</Notice>}
    </>
  );

  // The hook has to run on every render, so this action is built even without a saved draft and is
  // only left out of the list further down.
  const savedPreview = {
    id: 'saved-preview',
    title: '查看本机编辑草稿',
    onPress: useSteadyCallback(() => editor.showPreview('saved')),
  };
  // In a published course there must be at least one unpublished lesson to publish. Missing media
  // blocks publishing but not a draft save.
  const publish = {
    id: 'publish',
    title: isPublished ? `发布新增课时（${unpublished}）` : '发布课程到当前社群',
    disabled: locked || isMediaMissing(copy) || (isPublished && unpublished === 0),
    onPress: useSteadyCallback(() => void editor.save(true)),
  };

  // The structure fields have a key of edit version and generation. When either changes, React
  // mounts them anew and drops their local state, so nothing is carried over from the earlier
  // chapters.
  return (
    <>
      <Card>
        <CourseFactFields
          {...{ metadata, editable, scopeKey }}
          status={course.status}
          onChange={editor.setField}
        />
        {!isPublished && cover}
      </Card>
      <IOSCourseStructureFields
        key={`${copy.base.editVersion} ${screen.generation}`}
        chapters={copy.chapters}
        sourceCourse={course}
        courseStatus={course.status}
        disabled={disabled || locked}
        onChange={(chapters) => editable && editor.setChapters(chapters)}
        renderMedia={lessonUploader}
        folds={screen.folds}
      />
      <IOSDraftActionBar
        scopeKey={JSON.stringify([scopeKey, draft.record?.revision, screen.generation])}
        hasInput={hasInput}
        hasSavedDraft={draft.hasSavedDraft}
        disabled={disabled || draft.busy || screen.preview === 'draft'}
        draftDisabled={!draft.ready || !!screen.entry?.pending}
        onSave={draft.save}
        onRestore={draft.restore}
        onDelete={draft.remove}
        preview={{ title: '预览课程草稿', onPress: () => editor.showPreview('draft') }}
        submit={{
          title: BUSY_TITLES[screen.phase] ?? (isPublished ? '保存新增课时草稿' : '保存课程草稿'),
          disabled: !hasInput || locked,
          // Without an argument this is a draft save; publishing passes true. The arrow function
          // keeps whatever the button hands over from being taken for that argument.
          onPress: () => void editor.save(),
        }}
        more={draft.hasSavedDraft ? [savedPreview, publish] : [publish]}
      />
      <Button
        title="重新加载课程资料"
        variant="light"
        disabled={disabled}
        onPress={() => void editor.confirmDiscard(editor.load)}
      />
    </>
  );
}
