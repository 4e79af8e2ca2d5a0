import { useEffect, useLayoutEffect, useState } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { isConfirmed } from '../../../core/isConfirmed';
import { useViewState } from '../../../core/useController';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { useIOSPanelBack, useIOSRouteFocus, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { Button, Card, Header, Notice, Screen } from '../../../ui/widgets';
import { IOSDraftActionBar } from '../../forms/IOSDraftActionBar';
import { Notices } from '../../forms/Notices';
import { mainCreationFlags } from '../../publishing/creationPolicy';
import { mainCreationStatusText } from '../../publishing/quick/mainCreationStatus';
import { CREATION_SHUT } from './creator/courseCreation';
import { createCourseCreator, type CreatorState } from './creator/createCourseCreator';
import {
  formIn,
  hasNewInput,
  type InitialCourse,
  initialForm,
  newCourseEditable,
} from './creator/newCourseForm';
import { useIOSCourseEditable } from './drafts/useIOSCourseEditable';
import { CourseFactFields } from './fields/CourseFactFields';
import { IOSCourseStructureFields } from './fields/IOSCourseStructureFields';
import { IOSAuthorPreviewSheet } from './IOSAuthorPreviewSheet';
import { IOSCourseAuthorPreview } from './IOSCourseAuthorPreview';
import { IOSCourseCoverPreview } from './IOSCourseCoverPreview';
import { withChapters } from './model/courseForm';

interface CreatorProps {
  token: string;
  accountId: string;
  communityId: string;
  contextVersion: string;
  initial: InitialCourse;
  /** The course exists as a draft, and can be opened in the editor. */
  onCreated: (courseId: string) => void;
  onExit: () => void;
}

/** Prepares a course of several chapters on the phone, and creates it as an unpublished draft. */
export function IOSCourseDraftCreator(props: CreatorProps) {
  useIOSPanelBack(props.onExit);
  return <CourseDraftForm key={`${props.accountId} ${props.communityId}`} {...props} />;
}

function submitTitle({ phase, created }: CreatorState): string {
  if (phase === 'creating') return '正在创建课程草稿…';
  if (phase !== 'created' || !created) return '保存多章节草稿';
  return created.status === 'draft'
    ? '已创建课程草稿'
    : `已确认课程：${mainCreationStatusText(created.status)}`;
}

function CourseDraftForm({
  token,
  accountId,
  communityId,
  contextVersion,
  initial,
  onExit,
  ...host
}: CreatorProps) {
  const { focused } = useIOSRouteFocus();
  const [creator] = useState(() => createCourseCreator(accountId, communityId, initialForm(initial)));
  const stay = useLease([token, contextVersion], { active: focused, onLeave: creator.interrupt });
  const onCreated = useSteadyCallback(host.onCreated);
  const actions = creator.under({ token, isCurrent: stay.isCurrent, onCreated });
  const load = useSteadyCallback(() => void actions.load());
  useLayoutEffect(() => creator.interrupt, [creator, stay]);
  useEffect(load, [load]);

  const state = useViewState(creator);
  const { form, phase, loaded, created } = state;
  const { busy, asking, message } = useViewState(creator.operations);
  const [isPreviewing, setPreviewing] = useState(false);
  if (isPreviewing && !focused) setPreviewing(false);

  const isFree = loaded && phase === 'idle' && !busy && !asking && focused && !isPreviewing;
  const draft = useIOSCourseEditable({
    accountId,
    communityId,
    token,
    targetId: null,
    active: focused,
    blocked: !isFree,
    value: newCourseEditable(form),
    legacy: state.offered && newCourseEditable(state.offered),
    check: creator.requireNoCreation,
    restore(saved, canAct) {
      if (canAct()) actions.edit(() => formIn(saved));
    },
  });
  const editable = isFree && !draft.busy;
  const hasInput = hasNewInput(form);
  const isUnknown = phase === 'unknown';
  const flags = mainCreationFlags();
  const scopeKey = JSON.stringify([accountId, communityId, token, contextVersion]);
  useIOSUnsavedChanges(hasInput || isUnknown);

  async function leave(): Promise<void> {
    const [warning, text] = isUnknown
      ? ['请在课程列表核对是否已经创建，勿重复提交。', '返回列表核对']
      : ['本页未保留的修改将丢弃；已保留的本机草稿下次可以继续编辑。', '离开编辑'];
    if (!stay.isCurrent()) return;
    if (hasInput && !(await isConfirmed('离开草稿创建？', warning, { text }, '继续编辑'))) return;
    if (stay.isCurrent()) onExit();
  }

  const light = (title: string, disabled: boolean, action: () => unknown) => (
    <Button title={title} variant="light" disabled={disabled} onPress={() => void action()} />
  );

  return (
    <Screen>
      <Header
        eyebrow="COURSE DRAFT"
        title="新建多章节课程"
        action={light(isUnknown ? '返回列表核对' : '返回课程列表', busy, leave)}
      />
      <Notice>仅保存未发布草稿，不自动发布、上架或收款；课程定价由你填写，沿用服务规则。</Notice>
      <Notices answer texts={[message, draft.message]} />
      {draft.foreign && (
        <Notice>已保存课程草稿属于其他社群或编辑页面，请回到原页面恢复，或填写后确认覆盖。</Notice>
      )}
      {!loaded && <Button title="重新读取本机课程草稿" onPress={load} />}
      <Card>
        <CourseFactFields
          {...{ editable, scopeKey }}
          metadata={form.metadata}
          onChange={(name, text) =>
            editable && actions.edit(({ metadata }) => ({ metadata: { ...metadata, [name]: text } }))
          }
        />
        <IOSCourseCoverPreview localUri={form.coverFile?.uri} scopeKey={scopeKey} />
        {light('选择本机课程封面', !editable, actions.pickCover)}
        {form.coverFile && (
          <>
            <Notice>{`${form.coverFile.fileName} · 仅在本机，创建成功后可确认上传；不会提前上传或公开。`}</Notice>
            {light('取消预选封面', !editable, () => actions.edit(() => ({ coverFile: null })))}
          </>
        )}
      </Card>
      <IOSCourseStructureFields
        chapters={form.chapters}
        courseStatus="draft"
        disabled={!editable}
        onChange={(chapters) => editable && actions.edit((typed) => withChapters(typed, chapters))}
      />
      {form.chapters.length === 0 && (
        <Notice>当前仅保存课程概览，课时可稍后添加；保存草稿不会发布课程。</Notice>
      )}
      <IOSDraftActionBar
        scopeKey={JSON.stringify([scopeKey, phase, created?.status, draft.record?.revision])}
        hasInput={hasInput}
        hasSavedDraft={draft.hasSavedDraft}
        disabled={busy || draft.busy || phase !== 'idle'}
        draftDisabled={!editable || !draft.ready}
        onSave={draft.save}
        onRestore={draft.restore}
        onDelete={draft.remove}
        preview={{ title: '预览课程草稿', disabled: !loaded, onPress: () => setPreviewing(true) }}
        submit={{
          title: submitTitle(state),
          disabled: !editable || !flags.publish,
          onPress: () => void actions.create(),
        }}
      />
      {!flags.publish && <Notice>{`${CREATION_SHUT}。`}</Notice>}
      {isUnknown && state.recoverable && (
        <Button
          title="查询原课程创建记录"
          disabled={busy || !focused || !flags.recovery}
          onPress={() => void actions.recover()}
        />
      )}
      {phase === 'created' && created && (
        <>
          {created.status === 'draft' && (
            <Button title="继续编辑已创建课程" onPress={() => stay.isCurrent() && onCreated(created.id)} />
          )}
          {light('新建另一门课程', busy || !focused, actions.startAnother)}
        </>
      )}
      <IOSAuthorPreviewSheet visible={isPreviewing} onClose={() => setPreviewing(false)}>
        <IOSCourseAuthorPreview {...form} localCoverUri={form.coverFile?.uri} scopeKey={scopeKey} />
      </IOSAuthorPreviewSheet>
    </Screen>
  );
}
