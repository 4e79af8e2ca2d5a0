import { useEffect, useState } from 'react';

import { useOperation } from '../../../../core/currentness/useOperation';
import { ensure } from '../../../../core/ensure';
import { isSameJson } from '../../../../core/journal/fingerprints';
import { useLatest } from '../../../../navigation/useLatest';
import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { isAgreed } from '../../../forms/isAgreed';
import { mainEditableStorage } from '../../../publishing/drafts/mainEditableDraft';
import type { CourseEditableDraft } from './validateCourseEditable';

interface EditableForm {
  accountId: string;
  communityId: string;
  token: string;
  /** The course that is edited; null for a new one. */
  targetId: string | null;
  active: boolean;
  /** The form can't take a draft now. */
  blocked: boolean;
  value: CourseEditableDraft | null;
  /** Offered as the saved draft for as long as the slot has never held one. */
  legacy: CourseEditableDraft | null;
  /** Fails when the slot must not be touched. */
  check: () => Promise<void>;
  restore: (saved: CourseEditableDraft, isCurrent: () => boolean) => Promise<void> | void;
  onDiscard?: () => void;
}

type SlotRecord = Awaited<ReturnType<ReturnType<typeof mainEditableStorage>['read']>>;
export type CourseEditable = ReturnType<typeof useIOSCourseEditable>;

const CHANGED = '课程草稿或原记录已变化，当前输入仍保留，请重新核对';
const NOT_RESTORED = '课程内容或编辑权限已有变化，不能直接恢复；草稿仍保留，请重新核对';

/** Binds a course form to the one slot in which the account keeps an unfinished course on this phone. */
export function useIOSCourseEditable(form: EditableForm) {
  const { accountId, communityId, token, targetId, active } = form;
  const latest = useLatest(form);
  const scope = JSON.stringify([accountId, communityId, token, targetId]);
  const { isCurrent, busy, message, say, run, askAndRun } = useOperation([scope], {
    active,
    sentenceFor: () => CHANGED,
  });
  const slot = () => mainEditableStorage(accountId, 'course');
  const [read, setRead] = useState<{ accountId: string; record: SlotRecord; under: () => boolean }>();
  const record = read?.accountId === accountId ? read.record : null;
  const ready = read?.under === isCurrent;

  useEffect(() => {
    mainEditableStorage(accountId, 'course')
      .read()
      .then(
        (found) => {
          if (isCurrent()) setRead({ accountId, record: found, under: isCurrent });
          say('');
        },
        () => say('本机课程草稿暂无法读取，原记录已保留'),
      );
  }, [accountId, isCurrent, say]);

  const revision = record?.revision ?? null;
  const kept = record?.value ?? null;
  const isHere = record?.communityId === communityId;
  const own = isHere && kept?.editor === 'full-course' && kept.targetId === targetId ? kept : null;
  const saved = record ? own : form.legacy;

  const canAct = () => isCurrent() && ready && !latest.current.blocked;
  const take = (next: SlotRecord) => isCurrent() && setRead({ accountId, record: next, under: isCurrent });

  function perform(question: string | null, work: () => Promise<string | void>, failure = CHANGED): void {
    if (!canAct()) return;
    const { value } = latest.current;
    const ask = async (title: string) =>
      (await isAgreed(
        title,
        '仅操作本机可编辑草稿；当前输入、原课程及待核对记录不会被删除。',
        '确认',
        '取消',
      )) &&
      canAct() &&
      isSameJson(value, latest.current.value);
    async function operation() {
      await latest.current.check();
      return canAct() ? work() : undefined;
    }
    void (question
      ? askAndRun(
          () => ask(question),
          operation,
          () => failure,
        )
      : run(operation));
  }

  function save(): void {
    const { value } = latest.current;
    if (!value) return;
    perform(kept && !(isHere && isSameJson(kept, value)) ? '覆盖本机课程草稿？' : null, async () => {
      take(await slot().save(communityId, value, revision, canAct));
      return '课程草稿已保留在本机，尚未提交或发布';
    });
  }

  async function bringBack(draft: CourseEditableDraft): Promise<string | void> {
    ensure(((await slot().read())?.revision ?? null) === revision, CHANGED);
    await latest.current.restore(draft, canAct);
    if (!canAct()) return;
    // An older record's draft is copied into the slot. One that is too long for the slot is still restored.
    if (!record)
      await slot()
        .save(communityId, draft, null, canAct)
        .then(take, () => {});
    return '已恢复本机课程草稿，尚未提交或发布';
  }

  function restore(): void {
    if (saved) perform('恢复本机课程草稿？', () => bringBack(saved), NOT_RESTORED);
  }

  const remove = () =>
    perform('删除本机课程草稿？', async () => {
      take(await slot().discard(communityId, revision, canAct));
      if (isCurrent()) latest.current.onDiscard?.();
      return '本机课程草稿已删除，当前输入和原记录仍保留';
    });

  return {
    scope,
    record,
    ready,
    busy,
    message,
    saved,
    hasSavedDraft: saved !== null,
    /** The slot holds the draft of another form. */
    foreign: kept !== null && own === null,
    // The action bar drops a choice from its menu if the function has changed meanwhile.
    save: useSteadyCallback(save),
    restore: useSteadyCallback(restore),
    remove: useSteadyCallback(remove),
  };
}
