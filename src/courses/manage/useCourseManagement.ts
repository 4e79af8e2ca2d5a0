import { useEffect, useMemo, useRef, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { addsNothing } from '../../core/edits';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJson } from '../../core/journal/fingerprints';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { mobileBusinessStatus } from '../../core/messages/mobileErrorMessage';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { isAccessRefusal } from '../../core/request/apiError';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../navigation/useLatest';
import {
  type CourseCreationDraft,
  courseCreationPayload,
  emptyCourseCreationDraft,
} from './courseCreationDraft';
import type { CourseCreationClient, CourseCreationState } from './createCourseCreationClient';
import { openCourseCreationClient } from './openCourseCreationClient';
import type { CoursePage } from './readCoursePage';

export interface CourseManager {
  accountId: string;
  token: string;
  communityId: string;
  navigate: Navigate;
}

export type CourseManagement = ReturnType<typeof useCourseManagement>;

export const createdStatusLabel = ({ subjectStatus }: CourseCreationState): string =>
  subjectStatus ? mobileBusinessStatus('course', subjectStatus) : '状态待确认';

const isRecorded = ({ state }: CourseCreationState) => state === 'pending' || state === 'created';

const QUESTIONS = {
  giveUp: () =>
    isConfirmed(
      '放弃未保存的输入？',
      '已保存的本机草稿和待核对记录会保留。',
      { text: '放弃输入' },
      '继续编辑',
    ),
  next: () =>
    isConfirmed('开始下一次创建？', '原课程会保留。确认后清除本机已核对记录，再填写新课程。', {
      text: '继续',
    }),
  discard: () =>
    isConfirmed('删除本机课程草稿？', '不会删除服务器课程或待核对的创建记录。', {
      text: '删除草稿',
      style: 'destructive',
    }),
  create: () =>
    isConfirmed('创建免费课程草稿？', '只保存课程资料，不发布、不收费。随后可添加章节、上传封面和课件。', {
      text: '确认创建',
    }),
};

/** The list of a community's courses and the form of a new one. Both are read again at every return to the app. */
export function useCourseManagement(
  { accountId, token, communityId, navigate }: CourseManager,
  isCovered: boolean,
) {
  const operation = useOperation([accountId, token, communityId], { sentenceFor: nonpaymentError });
  const { isCurrent, run, askAndRun } = operation;
  const client = useMemo(
    () => openCourseCreationClient({ accountId, token, communityId, isCurrent }),
    [accountId, token, communityId, isCurrent],
  );
  const [restoredBy, setRestoredBy] = useState<CourseCreationClient | null>(null);
  const [isUnreadable, setUnreadable] = useState(false);
  const [view, setView] = useState<'list' | 'edit' | 'preview'>('list');
  const [form, setForm] = useState(emptyCourseCreationDraft);
  const [creation, setCreation] = useState<CourseCreationState>({
    state: 'empty',
    draft: form,
    courseId: null,
  });
  const [page, setPage] = useState<CoursePage | null>(null);
  const pageNumber = useRef(1);

  const busy = operation.busy || restoredBy !== client;
  const dirty = view !== 'list' && !isRecorded(creation) && !isSameJson(form, creation.draft);
  const editable = !busy && !isRecorded(creation) && !isUnreadable;
  const forgetInput = () => setForm(creation.draft);

  function apply(result: CourseCreationState): CourseCreationState {
    if (!isCurrent()) return result;
    setCreation(result);
    setForm(result.draft);
    if (result.state !== 'empty') setView((shown) => (shown === 'list' ? 'edit' : shown));
    return result;
  }

  async function readPage(number: number): Promise<void> {
    if (!isCurrent()) return;
    // Its own rows stay until the reply is there, and with them the member's place in the list.
    setPage((shown) => (shown?.page === number ? shown : null));
    const read = await client.page(number).catch((failure: unknown) => {
      const isRefused = failure instanceof NonpaymentInputError || isAccessRefusal(failure);
      if (isRefused && isCurrent()) setPage(null);
      throw failure;
    });
    pageNumber.current = read.page;
    setPage(read);
  }

  const latest = useLatest({ form, dirty, apply, readPage });
  useEffect(() => {
    void run(async (running) => {
      const restored = await client.restore().catch(() => null);
      if (!running.isCurrent()) return;
      if (!restored) setUnreadable(true);
      else if (isRecorded(restored) || !latest.current.dirty) latest.current.apply(restored);
      setRestoredBy(client);
      await latest.current.readPage(pageNumber.current);
    });
  }, [run, client, latest]);

  function back(): void {
    if (view === 'preview') return setView('edit');
    if (busy) return;
    if (view === 'list') return navigate('management', communityId);
    if (!dirty) return setView('list');
    void askAndRun(QUESTIONS.giveUp, async () => {
      forgetInput();
      setView('list');
    });
  }

  function start(): void {
    const { state, creationRequestKey } = creation;
    if (busy) return;
    if (state !== 'created' || !creationRequestKey) return setView('edit');
    void askAndRun(QUESTIONS.next, async () => {
      apply(await client.acknowledge(creationRequestKey));
      if (isCurrent()) setView('edit');
    });
  }

  function create(): void {
    if (!editable || !client.enabled) return;
    async function checkAndAsk(): Promise<boolean> {
      courseCreationPayload(form);
      return (await QUESTIONS.create()) && latest.current.form === form;
    }
    void askAndRun(checkAndAsk, async () => {
      const result = apply(await client.create(form));
      return result.state === 'created'
        ? `课程创建结果已确认，当前状态：${createdStatusLabel(result)}。`
        : '创建结果尚未确认，请保留记录，不要重复创建。';
    });
  }

  // While a course is open over this screen, the way back is its own.
  useAndroidLocalBack('manageCourses', view !== 'list' && !isCovered, back);
  const keep = () => addsNothing(form, creation.draft) || client.saveLocal(form);
  useAndroidPendingChanges('manageCourses', dirty, forgetInput, operation.busy, keep);

  return {
    view,
    form,
    creation,
    page,
    busy,
    editable,
    isUnreadable,
    enabled: client.enabled,
    message: operation.message,
    failed: operation.failed,
    isCurrent,
    back,
    start,
    create,
    edit: (changes: Partial<CourseCreationDraft>) => setForm((typed) => ({ ...typed, ...changes })),
    preview: () => setView('preview'),
    showPage: (number: number) => void run(() => readPage(number)),
    /** A course that was open may have changed. The list can be used meanwhile. */
    lookAgain: () =>
      void client.page(pageNumber.current).then(
        (read) => setPage((shown) => (shown?.page === read.page && isCurrent() ? read : shown)),
        () => {},
      ),
    save: () =>
      void run(async () => {
        // A creation that was recorded elsewhere meanwhile keeps the form from being saved.
        const { state } = apply(await client.saveLocal(form));
        return state === 'local' ? '草稿已保存在本机，未提交服务器。' : '';
      }),
    discard: () =>
      void askAndRun(QUESTIONS.discard, async () => {
        if (apply(await client.discardLocal()).state === 'empty' && isCurrent()) setView('list');
      }),
    check: () =>
      void run(async () => {
        const result = apply(await client.resume());
        return result.state === 'created'
          ? `已核对原课程，当前状态：${createdStatusLabel(result)}。`
          : '创建结果仍待确认，没有重新提交。';
      }),
  };
}
