/*
 * Runs the refund panel: it loads the view, holds the draft, and sends a request or an appeal
 * after confirmation. Reads and writes go through `useOperation`, and their results enter the
 * state through `apply`, which fits the draft to the new view. Results that arrive once the
 * operation is no longer current are dropped. `latest` lets code that waited for a dialog compare
 * the present state with the one it started from.
 */
import { useEffect, useLayoutEffect, useState } from 'react';

import type { Operation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { isConfirmed } from '../../../core/isConfirmed';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import type { CustomerRefundClient } from '../createAndroidCustomerRefundClient';
import { appealedIn, checkDraft, type CustomerRefundDraft, draftUnder, EMPTY_DRAFT } from './refundDraft';
import type { CustomerRefundView } from '../refundView';

/**
 * Shared by the first render and by both ways of discarding the form, so draft and dirty flag are
 * reset together.
 */
const UNTOUCHED = { draft: EMPTY_DRAFT, isDirty: false };

function sentenceFor({ state }: CustomerRefundView, isKeyed: boolean): string {
  if (state === 'current_state') return '原申请当前已进入处理，但无法确认上次提交回执；没有再次提交。';
  if (state === 'pending') return '提交结果尚未核对，请刷新原申请，不要重复提交。';
  return isKeyed
    ? '已按原键核对申请，当前处理状态以原记录为准，不代表退款到账。'
    : '已核对原申请记录，等待审核处理，不代表退款到账。';
}

export type RefundPanel = ReturnType<typeof useRefundPanel>;

/** The refund panel of one client. What was typed outlasts a trip to another app; what was read does not. */
export function useRefundPanel(client: CustomerRefundClient) {
  const [isOpen, setOpen] = useState(false);
  const [view, setView] = useState<CustomerRefundView | null>(null);
  const [{ draft, isDirty }, setForm] = useState(UNTOUCHED);
  const { active, isCurrent, busy, message, failed, run, askAndRun, say } = useOperation([client], {
    sentenceFor: nonpaymentError,
    // The view is dropped but the form isn't, so typed text is still there when the next load
    // calls `draftUnder`.
    onLeave() {
      client.setActive(false);
      setView(null);
    },
  });
  const latest = useLatest({ draft, view, busy });
  const isKeyed = client.usesKeyedRequest();
  const isPending = view?.state === 'pending';
  const canSubmit = client.canSubmit(draft.appealId ? 'appeal' : 'request');

  // `isCurrent` is a dependency because `onLeave` has switched the client off: a new `isCurrent`
  // reruns this and sets the client's activity again.
  useLayoutEffect(() => {
    client.setActive(active);
    return () => client.setActive(false);
  }, [client, active, isCurrent]);
  useAndroidPendingChanges('orders', isOpen && isDirty && !isPending, () => setForm(UNTOUCHED), busy);

  function apply(next: CustomerRefundView): void {
    setView(next);
    // Only a ready view keeps the dirty flag. In the other states the draft is either the stored
    // one or empty, so there is nothing typed to lose.
    setForm((form) => ({
      draft: draftUnder(next, form.draft, isKeyed),
      isDirty: form.isDirty && next.state === 'ready',
    }));
  }

  const load = useSteadyCallback(() => {
    void run(async (running) => {
      // Clearing the view first also blocks `submit` and editing, as both depend on its order,
      // until the new read arrives.
      setView(null);
      const next = await client.load();
      if (!running.isCurrent()) return;
      apply(next);
      return next.state === 'ready' ? '' : sentenceFor(next, isKeyed);
    });
  });
  // Each return to the app brings another `isCurrent`.
  useEffect(() => {
    if (isOpen) load();
  }, [isOpen, isCurrent, load]);

  function submit(): void {
    const order = view?.order;
    // Reading `canSubmit` here as well keeps the rule even if a caller doesn't disable its button.
    if (!order || isPending || !canSubmit) return;
    const appealed = appealedIn(view, draft);
    try {
      const { wish, title, question } = checkDraft({ order, draft, appealed, isKeyed });
      const { amountMinor, reason, exceptionReason, evidence } = wish;
      // Edits and loads create new objects, so these identity checks mean that exactly what was
      // confirmed is sent. If the draft or view was replaced while the dialog was open, nothing
      // goes out.
      const ask = async () =>
        (await isConfirmed(title, question, { text: '确认提交' })) &&
        latest.current.draft === draft &&
        latest.current.view === view;
      const send: Operation = async (running) => {
        const next = await (appealed
          ? client.appeal(order, appealed.id, amountMinor, reason)
          : client.request(order, amountMinor, reason, exceptionReason, evidence));
        if (!running.isCurrent()) return;
        apply(next);
        return sentenceFor(next, isKeyed);
      };
      void askAndRun(ask, send);
    } catch (wrongInput) {
      // Wrong input is caught before any question is asked or anything is sent.
      say(nonpaymentError(wrongInput), { failed: true });
    }
  }

  async function close(): Promise<void> {
    if (isDirty && !isPending) {
      const yes = { text: '放弃填写' };
      if (!(await isConfirmed('放弃尚未提交的填写？', '已提交但未确认的记录会保留。', yes, '继续填写')))
        return;
    }
    // The answer may come late. If an operation has begun or the draft has changed meanwhile, the
    // panel stays open with its contents.
    if (!isCurrent() || latest.current.busy || latest.current.draft !== draft) return;
    setOpen(false);
    setForm(UNTOUCHED);
  }

  function edit(changes: Partial<CustomerRefundDraft>): void {
    // Input is ignored during an operation, so the draft can't drift from what is being sent.
    if (!isCurrent() || busy || isPending) return;
    setForm((form) => ({ draft: { ...form.draft, ...changes }, isDirty: true }));
  }

  const isEditable = Boolean(view?.order) && !busy && !isPending;
  const state = { isOpen, view, draft, busy, message, failed, isKeyed, isPending, isEditable, canSubmit };
  return { ...state, open: () => setOpen(isCurrent()), load, edit, submit, close };
}
