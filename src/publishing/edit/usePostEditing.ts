import { useEffect, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { useScoped } from '../../core/currentness/useScoped';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJson } from '../../core/journal/fingerprints';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { confirmAndroidDiscard } from '../../navigation/confirmAndroidDiscard';
import { useLatest } from '../../navigation/useLatest';
import { usePaidAttachmentUploads } from '../attachments/usePaidAttachmentUploads';
import { type ExistingPostEditState, readyState } from './createExistingPostEditor';
import { type ExistingPostDraft, existingPostDraft } from './existingPostDraft';
import type { ExistingPostContext } from './loadExistingPostContext';
import { openExistingPostEditor } from './openExistingPostEditor';

export type PostEditing = ReturnType<typeof usePostEditing>;

function noticeOf({ stage, action }: ExistingPostEditState): string {
  if (stage === 'ready') return '';
  if (stage === 'pending') return '上次操作结果尚未确认，输入已保留；请核对原内容，不要重复提交。';
  return action === 'publish' ? '已确认原内容发布成功。' : '已确认修改保存成功，尚未自动发布。';
}

/** The form of a loaded post, and what its editor can do with it. While `suspended`, nothing starts. */
export function usePostEditing(context: ExistingPostContext, token: string, suspended: boolean) {
  const { accountId } = context;
  const { id: postId, communityId, paid, authorId } = context.post;
  const [state, setState] = useState(() => readyState(context));
  const [form, setForm] = useState(state.draft);
  const [addsPrivate, setAddsPrivate] = useState(false);
  const [loaded, setLoaded] = useState(false);

  const active = paid !== null && authorId === accountId;
  const uploads = usePaidAttachmentUploads({ active, accountId, communityId, token });
  const operation = useOperation([accountId, communityId, postId, token], {
    sentenceFor: (error) => mobileErrorMessage(error, '内容保存失败'),
    followsForeground: false,
  });
  const { isCurrent, message, failed } = operation;
  const editor = useScoped([isCurrent], () =>
    openExistingPostEditor({
      accountId,
      communityId,
      postId,
      token,
      isCurrent,
      onSending: uploads.markSent,
      onConfirmed: uploads.acknowledgeIds,
    }),
  );

  const { post } = state;
  // Before its first check has begun, the editor has neither loaded nor failed.
  const busy = operation.busy || (!loaded && !failed);
  const pending = state.stage === 'pending';
  const isEdited = addsPrivate || !isSameJson(form, existingPostDraft(post));
  const hasUnsavedEdits = isEdited && !pending;
  const snapshot = [post.updatedAt, state.stage, form, addsPrivate, busy, loaded, suspended];
  const latest = useLatest({ snapshot, isHeld: busy || suspended });

  function apply(result: ExistingPostEditState): string {
    setLoaded(true);
    setState(result);
    setForm(result.draft);
    setAddsPrivate(false);
    return noticeOf(result);
  }

  const checkRecord = useLatest(() =>
    operation.run(
      async () => apply(await editor.load()),
      (error) => mobileErrorMessage(error, '保存记录读取失败'),
    ),
  );
  useEffect(() => void checkRecord.current(), [editor, checkRecord]);

  /** A yes counts only for the form that the question was about. */
  async function isAgreed(question: Promise<boolean>): Promise<boolean> {
    return (
      (await question) &&
      isCurrent() &&
      !latest.current.isHeld &&
      isSameJson(snapshot, latest.current.snapshot)
    );
  }

  async function run(step: () => Promise<ExistingPostEditState>): Promise<void> {
    if (!latest.current.isHeld) await operation.run(async () => apply(await step()));
  }

  async function reload(): Promise<void> {
    if (suspended) return;
    const warning = '未保存的编辑会被替换，已保留的待确认记录不会删除。';
    const ask = () => isConfirmed('重新加载原内容？', warning, { text: '重新加载' }, '继续编辑');
    if (!hasUnsavedEdits || (await isAgreed(ask()))) await run(editor.load);
  }

  const save = () =>
    run(async () => {
      const prepared = addsPrivate ? await uploads.prepareIds() : [];
      const added = prepared.filter((id) => !form.attachmentIds.includes(id));
      return editor.save(post, { ...form, attachmentIds: [...form.attachmentIds, ...added] }, added);
    });

  async function publish(): Promise<void> {
    const scope = '只发布刚刚核对的已保存内容，未保存的编辑不会提交。';
    if (await isAgreed(isConfirmed('发布已保存草稿？', scope, { text: '确认发布' })))
      await run(() => editor.publish(post));
  }

  const isBlocked = busy || uploads.busy || suspended;

  async function leave(onBack: () => void): Promise<void> {
    if (!isBlocked && (!hasUnsavedEdits || (await isAgreed(confirmAndroidDiscard())))) onBack();
  }

  return {
    state,
    form,
    addsPrivate,
    uploads,
    message,
    failed,
    loaded,
    busy,
    pending,
    hasUnsavedEdits,
    /** The screen can't be left. */
    isBlocked,
    editable: loaded && !busy && !pending && !suspended,
    edit: (change: Partial<ExistingPostDraft>) => setForm((before) => ({ ...before, ...change })),
    setAddsPrivate,
    discard: (): void => {
      setForm(existingPostDraft(post));
      setAddsPrivate(false);
    },
    reload,
    save,
    publish,
    leave,
  };
}
