/*
 * Joins what the member has chosen for a course's video batch with the batch record stored on the
 * phone, and offers the actions that move either on. The choices live in one stay state, while the
 * record comes through useSectionRecord and is renewed through adopt. Client work goes through
 * run, which makes a registration client for it and hands it to the section. The usual order is
 * assign, check, create: check prepares the confirmation that create needs, and a change of files
 * or targets drops it.
 */
import { useLayoutEffect, useMemo, useState } from 'react';

import type { SentenceFor } from '../../../../core/currentness/createOperations';
import { useLatest } from '../../../../navigation/useLatest';
import type { PreparedVideoFile } from '../../media/preparedVideoFiles';
import { batchCandidates, type BatchTargets, type CourseOutline, isTakenByAnother } from '../targetLessons';
import { useSectionRecord, useStayState, useVideoSection, type VideoSectionProps } from '../useVideoSection';
import { answerSentence, failureSentence } from './batchSentences';
import { type BatchConfirmation, createBatchRegistration } from './createBatchRegistration';
import type { VideoBatchReceipt } from './readVideoBatch';
import { courseVideoBatchCasEnabled } from './videoBatchPlan';
import type { VideoBatchRequest } from './videoBatchRequest';
import { type StoredVideoBatch, videoBatchStorage } from './videoBatchStorage';

export interface VideoBatchProps extends VideoSectionProps {
  course: CourseOutline;
  files: readonly PreparedVideoFile[];
}

interface Choices {
  targets: BatchTargets;
  confirmation?: BatchConfirmation;
  /** The key of the completed request that the next batch is being prepared to follow. */
  nextKey?: string;
  viewed?: { key: string; receipt: VideoBatchReceipt };
}

type Work = (client: ReturnType<typeof createBatchRegistration>) => Promise<string | void>;

/**
 * The explicit undefined values matter, because a change names just the fields it replaces. viewed
 * is left out, so a reset doesn't close the history being viewed.
 */
const UNCHOSEN = { targets: {}, confirmation: undefined, nextKey: undefined };
const historyFailure = () => '暂时无法查看这批历史视频，请稍后重试。保存的记录和当前上传任务均未更改。';

/** The batch section's state, and one function for each thing that the member can do in it. */
export function useVideoBatch(props: VideoBatchProps) {
  const { context, course, files } = props;
  const section = useVideoSection(props, {
    version: course.editVersion,
    sentenceFor: (): string => failureSentence(latest()),
  });
  const { stay, isIdle, stop } = section;
  const {
    record: stored,
    loaded,
    unreadable,
    latest,
    adopt,
  } = useSectionRecord(videoBatchStorage, context, stay);
  const [choices, { change, getSnapshot }] = useStayState<Choices>(stay, UNCHOSEN);
  const [transferBusy, setTransferBusy] = useState(false);
  const candidates = useMemo(() => batchCandidates(course), [course]);
  const latestFiles = useLatest(files);

  // A confirmation is about the files it was prepared with, so new files drop it, and the cleanup
  // stops work begun for the earlier ones. The cleanup also runs on unmount.
  useLayoutEffect(() => {
    change({ confirmation: undefined });
    return stop;
  }, [files, change, stop]);

  const enabled = loaded && !section.busy && !transferBusy;
  // Once another request is stored, its key no longer equals nextKey and this turns false without
  // a reset.
  const isNext = stored !== null && choices.nextKey === stored.value.key;
  // A function, so that work reads the targets and the record when it needs them, not as they were
  // at render.
  const selection = () => ({ course, files, targets: getSnapshot().targets, stored: latest() });

  function run(work: Work, reloadAfter = false, sentenceFor?: SentenceFor): void {
    if (!enabled) return;
    void section.run(
      (running) => work(createBatchRegistration(context, running, adopt)),
      reloadAfter,
      sentenceFor,
    );
  }

  // The choices are cleared after the record is created and before it's submitted. If create
  // throws, they're still there to try again; if submit throws, resubmit takes the record instead.
  function create(): void {
    const { confirmation } = getSnapshot();
    if (!confirmation) return;
    run(async (client) => {
      const record = await client.create(confirmation, selection());
      change(UNCHOSEN);
      return answerSentence(await client.submit(record));
    }, true);
  }

  return {
    ...section,
    ...choices,
    stored,
    loaded,
    unreadable,
    candidates,
    isNext,
    enabled,
    canCreate: enabled && courseVideoBatchCasEnabled(),
    adopt,
    setTransferBusy,
    create,

    assign(fingerprint: string, lessonId: string): void {
      const { targets } = getSnapshot();
      const isFree =
        candidates.some(({ id }) => id === lessonId) &&
        !isTakenByAnother(files, targets, fingerprint, lessonId);
      // Files are compared by identity, so a call kept from an earlier render, with an older list,
      // changes nothing.
      if (!isIdle() || latestFiles.current !== files || !isFree) return;
      change({ targets: { ...targets, [fingerprint]: lessonId }, confirmation: undefined });
    },
    check: () =>
      run(async (client) => {
        // Clears first, so a failed check leaves no earlier confirmation for create to use.
        change({ confirmation: undefined });
        change({ confirmation: await client.prepareConfirmation(selection(), isNext) });
      }),
    resubmit: (record: StoredVideoBatch) =>
      run(async (client) => answerSentence(await client.submit(record)), true),
    refresh: (record: StoredVideoBatch) =>
      run(async (client) => {
        await client.verify();
        const fresh = await client.query(record);
        // A confirmation rests on the revision that this has just replaced.
        change({ confirmation: undefined });
        return answerSentence(fresh);
      }),
    beginNext: (record: StoredVideoBatch) =>
      run(async (client) => {
        await client.verify();
        // queryCompleted is awaited before change runs, so if it throws, the current choices stay
        // as they are.
        change({ ...UNCHOSEN, nextKey: (await client.queryCompleted(record)).value.key });
        return '请为下一批选择视频和对应的空视频课时。确认创建前，这批视频的上传记录会继续保留。';
      }),
    cancelNext: () => isIdle() && change(UNCHOSEN),
    viewHistory: (request: VideoBatchRequest) =>
      run(
        async (client) => {
          // The old view goes first, so that a failed query can't leave it looking like the
          // refreshed state.
          change({ viewed: undefined });
          await client.verify();
          change({ viewed: { key: request.key, receipt: await client.queryHistory(request) } });
          return '已刷新这批历史视频的状态，保存的记录和当前上传任务均未更改。';
        },
        false,
        historyFailure,
      ),
  };
}

export type VideoBatchSection = ReturnType<typeof useVideoBatch>;
