import { useCallback, useEffect, useState } from 'react';

import { useOperation } from '../../../core/currentness/useOperation';
import { isConfirmed } from '../../../core/isConfirmed';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import type { AppScreen } from '../../../navigation/routes';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import type { ActivityDraft } from './activityDraft';
import { activityEditPayload } from './activityEditPayload';
import { EMPTY_FORM, formAfter, takesEdits, wouldLoseEdits } from './editorForm';
import type { ActivityDraftClient } from './saving/createAndroidActivityDraftClient';

const QUESTIONS = {
  save: ['保存活动草稿？', '仅保存草稿，不会发布或收取费用。'],
  publish: ['发布活动到社群？', '仅发布最后核对的草稿，不会发起支付。'],
  reload: ['使用最新活动资料？', '将放弃当前填写并使用刚核对的内容。未确认的提交不能被丢弃。'],
} as const;

const askToLeave = () =>
  isConfirmed('放弃尚未保存的填写？', '未确认的服务器操作记录仍会保留。', { text: '放弃填写' }, '继续编辑');

export type DraftEditor = ReturnType<typeof useDraftEditor>;

/** The input outlives the client, which is made anew at each return to the app. */
export function useDraftEditor(client: ActivityDraftClient, ownerScreen: AppScreen) {
  const [open, setOpen] = useState(false);
  const [form, setForm] = useState(EMPTY_FORM);
  const [posterBusy, setPosterBusy] = useState(false);
  const clearView = useCallback(() => setForm((held) => ({ ...held, view: null })), []);
  const { isCurrent, generation, busy, message, run, askAndRun, say } = useOperation([client], {
    sentenceFor: nonpaymentError,
    onLeave: clearView,
  });

  const check = useCallback(
    () =>
      run(async (running) => {
        clearView();
        const view = await client.load();
        if (running.isCurrent()) setForm((held) => formAfter(held, view, false));
      }),
    [run, client, clearView],
  );
  useEffect(() => {
    if (open) void check();
  }, [open, check]);

  const working = busy || posterBusy;
  const latest = useLatest({ form, working });
  const isAsShown = () => latest.current.form === form && !latest.current.working;

  function ask(action: keyof typeof QUESTIONS): void {
    const { view, base, draft } = form;
    if (!view || !base || !draft || working) return;
    try {
      if (action !== 'reload') activityEditPayload(draft);
    } catch (error) {
      return say(nonpaymentError(error), { failed: true });
    }
    const [title, text] = QUESTIONS[action];
    void askAndRun(
      async () => (await isConfirmed(title, text, { text: '确认' })) && isAsShown(),
      async (running) => {
        const result = await (action === 'reload'
          ? client.reloadDiscard(view.snapshot)
          : client[action](base, draft));
        if (running.isCurrent()) setForm((held) => formAfter(held, result, true));
      },
    );
  }

  function leave(): void {
    setOpen(false);
    setForm(EMPTY_FORM);
  }

  async function close(): Promise<void> {
    if (!isCurrent() || working) return;
    if (!wouldLoseEdits(form)) return leave();
    await askAndRun(
      async () => (await askToLeave()) && isAsShown(),
      async () => leave(),
    );
  }

  useAndroidLocalBack(ownerScreen, open, () => void close());
  useAndroidPendingChanges(ownerScreen, open && wouldLoseEdits(form), leave, working);

  const editable = takesEdits(form) && !busy;
  return {
    ...form,
    open,
    generation,
    busy,
    working,
    message,
    editable,
    // The app is in the background while the poster is being picked, and no client can write there.
    canWrite: posterBusy || client.canWrite(),
    setPosterBusy,
    ask,
    show: () => isCurrent() && setOpen(true),
    check: () => void check(),
    close: () => void close(),
    edit(change: Partial<ActivityDraft>): void {
      if (!isCurrent() || !editable) return;
      setForm((held) => (held.draft ? { ...held, draft: { ...held.draft, ...change }, dirty: true } : held));
    },
  };
}
