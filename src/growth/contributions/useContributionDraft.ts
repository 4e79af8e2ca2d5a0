import { useCallback, useEffect, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { addsNothing } from '../../core/edits';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJson } from '../../core/journal/fingerprints';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { confirmAndroidDiscard } from '../../navigation/confirmAndroidDiscard';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import {
  type ContributionDraft,
  type ContributionDraftRecord,
  emptyContributionDraft,
} from './contributionDraft';
import type { ContributionDraftGuard } from './createContributionDraftGuard';

type Stored = ContributionDraftRecord | null;

const formOf = (record: Stored) => ({
  record,
  draft: record?.draft ?? emptyContributionDraft(),
  isEditing: record === null || record.phase === 'draft',
  isRead: true,
});

const askToDelete = () =>
  isConfirmed(
    '删除本机草稿？',
    '仅删除此账号当前周期的本机记录，不会删除已提交的贡献。',
    { text: '删除本机记录', style: 'destructive' },
    '保留',
  );

/** The stored draft, what the member has made of it since, and what can be done with both. */
export function useContributionDraft(guard: ContributionDraftGuard, onClose: () => void) {
  const [form, setForm] = useState({ ...formOf(null), isRead: false });
  const { busy, message, run, askAndRun, isCurrent } = useOperation([guard], {
    followsForeground: false,
    sentenceFor: (error) => mobileErrorMessage(error, '贡献草稿暂时无法处理'),
  });

  const show = useCallback(
    async (action: () => Promise<Stored>, confirmation?: string) => {
      try {
        const record = await action();
        if (isCurrent()) setForm(formOf(record));
        return confirmation;
      } catch (failure) {
        const record = await guard.restore().catch(() => null);
        if (isCurrent() && record?.phase === 'pending') setForm(formOf(record));
        throw failure;
      }
    },
    [guard, isCurrent],
  );
  const act = (action: () => Promise<Stored>, confirmation?: string) =>
    void run(() => show(action, confirmation));

  useEffect(() => {
    void run(() => show(guard.restore));
  }, [run, show, guard]);

  const savedDraft = formOf(form.record).draft;
  const isChanged = !isSameJson(form.draft, savedDraft);
  const edit = (change: Partial<ContributionDraft>) =>
    setForm((shown) => ({ ...shown, draft: { ...shown.draft, ...change } }));
  const save = () => guard.save(form.draft);
  const keep = () => addsNothing(form.draft, savedDraft) || save();
  useAndroidPendingChanges('contributions', isChanged, () => edit(savedDraft), busy, keep);

  async function close(): Promise<void> {
    if (busy || (isChanged && !(await confirmAndroidDiscard()))) return;
    if (isCurrent()) onClose();
  }

  return {
    ...form,
    busy,
    message,
    edit,
    editAgain: () => setForm({ ...form, isEditing: true }),
    restore: () => act(guard.restore),
    save: () => act(save, '草稿已保存在本机，尚未提交'),
    preview: () => act(() => save().then(guard.prepare)),
    submit: () => act(guard.submit),
    recover: () => act(guard.recover),
    discard: () =>
      void askAndRun(askToDelete, () => show(() => guard.discard().then(() => null), '本机记录已删除')),
    close: () => void close(),
  };
}
