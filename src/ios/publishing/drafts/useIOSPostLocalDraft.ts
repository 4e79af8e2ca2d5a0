/*
 * Connects the post form to the account's draft slot. The slot is read whenever the lease changes,
 * and the record found gives the revision that later writes must match. Save, restore and remove
 * share one path that checks readiness, may ask the user, does the work and keeps the resulting
 * record. The restore itself is left to the form's callback.
 */
import { useEffect, useState } from 'react';

import { useOperation } from '../../../core/currentness/useOperation';
import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import { useLatest } from '../../../navigation/useLatest';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { isAgreed } from '../../forms/isAgreed';
import { type EditableDraftRecord, editablePublishDraftStorage } from './editablePublishDraftStorage';
import { hasPostDraftInput, type PostLocalDraft, validatePostLocalDraft } from './postLocalDraft';

interface Options {
  enabled: boolean;
  active: boolean;
  accountId: string;
  communityId: string;
  token: string;
  /** True while the form must not be saved or replaced. */
  blocked: boolean;
  fields: PostLocalDraft;
  /** Puts a draft into the form, and stops when the check turns false. */
  restore: (value: PostLocalDraft, isCurrent: () => boolean) => Promise<void>;
}

type DraftRecord = EditableDraftRecord<PostLocalDraft>;

const UNAVAILABLE = '本机草稿已变化或暂不可用，当前输入仍保留，请重新打开核对';
const slotOf = (accountId: string) => editablePublishDraftStorage(accountId, 'post', validatePostLocalDraft);

/** The one unsent post that an account keeps on the phone. Nothing is uploaded or published from here. */
export function useIOSPostLocalDraft(options: Options) {
  const { enabled, active, accountId, communityId, token, fields } = options;
  const scope = JSON.stringify([accountId, communityId, token]);
  const operation = useOperation([scope], { active: enabled && active, sentenceFor: () => UNAVAILABLE });
  const { isCurrent, say } = operation;
  const [held, setHeld] = useState<{ record: DraftRecord | null; readUnder: () => boolean } | null>(null);
  // Holds only for a record read under the present `isCurrent`. When that function is replaced,
  // the old record stays visible but nothing can run until the slot has been read again.
  const loaded = held?.readUnder === isCurrent;
  // A record of another account is treated as none, which also makes the revision null.
  const record = held?.record?.accountId === accountId ? held.record : null;
  const revision = record?.revision ?? null;
  // The slot is shared by all communities, so a draft from another one is reported as `foreign`
  // and can't be restored here.
  const hasSavedDraft = !!record?.value && record.communityId === communityId;
  const hasInput = hasPostDraftInput(fields);
  const latest = useLatest({ ...options, revision });

  useEffect(() => {
    if (!isCurrent()) return;
    slotOf(accountId)
      .read()
      .then(
        (found) => {
          if (isCurrent()) setHeld({ record: found, readUnder: isCurrent });
          say('');
        },
        () => say('本机图文草稿暂无法读取，原记录已保留'),
      );
  }, [accountId, isCurrent, say]);

  function operate(
    question: string | false,
    done: string,
    work: (isReady: () => boolean) => Promise<DraftRecord>,
  ) {
    // Evaluated anew on each call, and handed to the slot and the form as their check, so work can
    // stop midway when the form becomes blocked.
    const isReady = () => isCurrent() && loaded && !latest.current.blocked;
    // The form stays alive while the question is open. The answer counts only if the revision and
    // the fields are still those that the question was about; otherwise the user would confirm
    // overwriting something else.
    const ask = async () =>
      !question ||
      ((await isAgreed(question, '只操作本机可编辑图文草稿；取消会保留原草稿与当前输入。', '确认', '取消')) &&
        isReady() &&
        latest.current.revision === revision &&
        isSameJsonText(latest.current.fields, fields));
    if (!isReady()) return;
    void operation.askAndRun(ask, async () => {
      const written = await work(isReady);
      // Keeps the new revision. After saving over revision 4 the slot holds 5, and the next write
      // has to expect 5.
      if (isCurrent()) setHeld({ record: written, readUnder: isCurrent });
      return done;
    });
  }

  function save(): void {
    if (!hasInput) return;
    let value: PostLocalDraft;
    try {
      // Checked before the question, so the user isn't asked to confirm a draft that can't be
      // kept.
      value = validatePostLocalDraft(fields);
    } catch {
      return say('本机图文草稿包含无法保存的附件，请核对后重试；当前输入仍保留');
    }
    // No question for an empty or deleted draft, nor for the same content in the same community.
    // The same text under another community does ask, because saving would move the draft.
    const replacesAnother = !!record?.value && !(hasSavedDraft && isSameJsonText(record.value, value));
    operate(replacesAnother && '覆盖本机图文草稿？', '图文草稿已保存在本机，尚未上传或发布', (isReady) =>
      slotOf(accountId).save(communityId, value, revision, isReady),
    );
  }

  function restore(): void {
    if (!hasSavedDraft) return;
    const done = '图文草稿已恢复；附件仍需重新校验，不会自动上传或发布';
    operate(hasInput && '恢复本机图文草稿？', done, async (isReady) => {
      // Read afresh, as the held record may be stale. A different revision or community ends the
      // restore before the form is touched.
      const fresh = await slotOf(accountId).read();
      ensure(fresh?.value && fresh.revision === revision && fresh.communityId === communityId, UNAVAILABLE);
      // A restore that was blocked meanwhile must not be reported as done.
      ensure(isReady(), UNAVAILABLE);
      await latest.current.restore(fresh.value, isReady);
      return fresh;
    });
  }

  function remove(): void {
    if (!record?.value) return;
    // Erasing leaves a record with a null value and a higher revision. It is kept like any other,
    // so `hasSavedDraft` turns false while the next save still has a revision to expect.
    operate('删除本机图文草稿？', '本机图文草稿已删除，当前输入和提交记录仍保留', (isReady) =>
      slotOf(accountId).erase(revision, isReady),
    );
  }

  return {
    save: useSteadyCallback(save),
    restore: useSteadyCallback(restore),
    remove: useSteadyCallback(remove),
    busy: operation.busy,
    message: operation.message,
    foreign: !!record?.value && !hasSavedDraft,
    loaded,
    scope,
    hasInput,
    record,
    hasSavedDraft,
  };
}
