import { useIOSPanelBack, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { Button, Card, Header, Notice, Screen } from '../../../ui/widgets';
import { Notices } from '../../forms/Notices';
import { IOSCourseMediaPreparation } from '../media/IOSCourseMediaPreparation';
import { IOSCourseAuthorMediaPreview } from '../preview/IOSCourseAuthorMediaPreview';
import { IOSAuthorPreviewSheet } from './IOSAuthorPreviewSheet';
import { IOSCourseAuthorPreview } from './IOSCourseAuthorPreview';
import type { CourseForm } from './model/courseForm';
import type { CourseContext } from './readCourse';
import { CourseEditForm } from './structure/CourseEditForm';
import { CourseSummary } from './structure/CourseSummary';
import { DRAFT_FOUND } from './structure/loadCourse';
import { useCourseEditor } from './structure/useCourseEditor';

interface EditorProps extends CourseContext {
  contextVersion: string;
  onExit: () => void;
}

/** Edits, saves and publishes a course that exists, with its chapters, lessons and files. */
export function IOSCourseStructureEditor({ contextVersion, onExit, ...identity }: EditorProps) {
  const screen = useCourseEditor(identity, contextVersion);
  const { editor, stay, draft, live, entry, phase, preview, disabled, hasInput } = screen;
  const { context } = stay;
  const leave = () => void editor.confirmDiscard(onExit);
  const closePreview = () => editor.showPreview(null);
  useIOSUnsavedChanges(hasInput || !!entry?.pending);
  useIOSPanelBack(preview ? closePreview : leave);

  const asText = ({ metadata, chapters }: CourseForm) => (
    <IOSCourseAuthorPreview {...{ metadata, chapters }} sourceCourse={live?.course} />
  );
  function sheetContent() {
    if (!live || !preview) return null;
    if (preview === 'draft') return asText(live);
    if (preview === 'saved') return draft.saved && asText(draft.saved);
    return <IOSCourseAuthorMediaPreview context={context} {...preview} />;
  }
  const inSheet = sheetContent();

  // The panel stays through the reload that it asked for, or its outcome and its files would go with it.
  const ofPanel = live ?? (screen.reloadAfterGrant && stay.active ? screen.copy : null);
  const isPanelShut =
    !live ||
    screen.busy ||
    screen.needsReload ||
    entry !== null ||
    preview === 'draft' ||
    draft.busy ||
    hasInput;

  return (
    <Screen>
      <Header
        eyebrow="COURSE EDITOR"
        title="编辑课程章节"
        action={<Button title="返回课程列表" variant="light" disabled={disabled} onPress={leave} />}
      />
      <Notices answer texts={[screen.message, draft.message]} />
      {!entry && draft.hasSavedDraft && <Notice>{DRAFT_FOUND}</Notice>}
      {!live && draft.hasSavedDraft && <Button title="查看本机编辑草稿" variant="light" disabled />}
      <Notices
        texts={[
          draft.foreign && '已保存课程草稿属于其他社群或课程，请回到原编辑页面恢复，或填写后确认覆盖。',
          phase === 'loading' && '正在读取课程完整资料…',
        ]}
      />
      {!live && phase === 'idle' && stay.active && (
        <Button title="重新核对课程访问" variant="light" onPress={() => void editor.load(true)} />
      )}
      {entry?.pending && (
        <Card>
          <Notice>有一次保存尚待核对；查询不会再次保存，也不能直接丢弃这条待核对记录。</Notice>
          <Button
            title="查询原课程修改"
            disabled={disabled || !stay.active}
            onPress={() => void editor.load()}
          />
          <Button
            title={preview === 'saved' ? '收起本机草稿' : '查看本机编辑草稿'}
            variant="light"
            disabled={disabled || !live}
            onPress={() => editor.showPreview(preview === 'saved' ? null : 'saved')}
          />
          {live && preview === 'saved' && asText(entry)}
        </Card>
      )}
      {!live && !disabled && <Button title="重新读取课程" onPress={() => void editor.load()} />}
      {live && <CourseSummary screen={screen} copy={live} />}
      {ofPanel && (
        <IOSCourseMediaPreparation
          context={context}
          course={ofPanel.course}
          disabled={isPanelShut || (screen.reloadAfterGrant && !screen.granted)}
          onBindingBegin={(reloadAfter) => (draft.busy ? undefined : editor.beginBinding(reloadAfter))}
        />
      )}
      {live && <CourseEditForm screen={screen} copy={live} />}
      <IOSAuthorPreviewSheet
        visible={inSheet !== null && !(preview === 'saved' && entry?.pending)}
        onClose={closePreview}
      >
        {inSheet}
      </IOSAuthorPreviewSheet>
    </Screen>
  );
}
