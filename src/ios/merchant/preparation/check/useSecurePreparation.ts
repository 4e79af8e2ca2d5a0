/*
 * Leads the page from a pre-check of all drafts to a confirmed save on the platform, or to a query
 * for an earlier save whose result is open. `check` stores a plan together with the test of
 * whether its lease still holds, and `confirmSave` sends that plan's payload. Saving and
 * recovering both go through `settling`, which discards the plan and reads the journal again. A
 * pending journal record blocks new saves until it is settled.
 */
import { useState } from 'react';

import type { Operation, RunningOperation } from '../../../../core/currentness/createOperations';
import { useOperation } from '../../../../core/currentness/useOperation';
import { isConfirmed } from '../../../../core/isConfirmed';
import { useReading } from '../../../../core/useReading';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import { merchantApplicationWriteEnabled } from '../../onboarding/application/merchantApplication';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import type { MerchantBaseFields } from '../../onboarding/merchantForm';
import type { MerchantJourney } from '../../onboarding/merchantJourney';
import { type MerchantDraftSaveResultV1, merchantDraftV1Journal } from '../save/draftJournal';
import { MerchantDraftV1Error } from '../save/merchantDraftV1Error';
import { recoverMerchantDraftV1, saveMerchantDraftV1 } from '../save/saveMerchantDraftV1';
import { merchantPreparationSource } from './preparationDrafts';
import { type PreCheck, runPreCheck } from './runPreCheck';

export interface SecurePreparationProps {
  context: MerchantContext;
  journey: MerchantJourney;
  fields: MerchantBaseFields;
  disabled: boolean;
  /** Some form of the page holds edits that aren't kept on the phone. */
  dirty: boolean;
}

/**
 * An unknown outcome is answered first, since `matchesCurrentSave` is of use only when the save's
 * result is known.
 */
function resultMessage({ outcome, matchesCurrentSave }: MerchantDraftSaveResultV1): string {
  if (outcome === 'unknown') return '尚未确认原资料保存结果，请只查询原请求，不要重复保存。';
  return matchesCurrentSave
    ? '完整资料已保存到平台，尚未提交微信审核或开通收款。请刷新商家状态查看后续办理要求。'
    : '原请求曾保存成功，但平台资料已有后续变化。本机新编辑仍保留，请刷新原状态，不会覆盖后来的资料。';
}

/**
 * Only a `MerchantDraftV1Error` has its message shown to the user; anything else gets the
 * fallback.
 */
const ownSentenceOr = (fallback: string) => (error: unknown) =>
  error instanceof MerchantDraftV1Error ? error.message : fallback;

const askToSave = () =>
  isConfirmed(
    '保存完整开户资料？',
    '仅将本次完整资料保存到平台，供服务端核验。原实名证件由平台复用，不提交微信审核或开通收款。',
    { text: '确认保存' },
  );

/** A save rests on a check under the same lease: any edit, reload or look at another app calls for a new one. */
export function useSecurePreparation({ context, journey, fields, disabled, dirty }: SecurePreparationProps) {
  const { focused } = useIOSRouteFocus();
  // As text, the scope compares by content: new objects with equal values give the same string on
  // the next render, while one changed field gives another.
  const scope = JSON.stringify([context, merchantPreparationSource(journey), fields]);
  const operation = useOperation([scope, focused, disabled, dirty], {
    active: focused && !disabled && !dirty,
    sentenceFor: ownSentenceOr(
      '完整开户资料暂时无法检查，原草稿保留；请核对当前账号权限和原办理状态后重试。',
    ),
  });
  const { active, busy, asking, isCurrent, run } = operation;
  const [isChecking, setChecking] = useState(false);
  // `holds` belongs to the lease under which the check ran, so the plan carries its own expiry.
  const [checked, setChecked] = useState<{ holds: () => boolean; plan: PreCheck } | null>(null);
  const journal = useReading([isCurrent], {
    read: async () => merchantDraftV1Journal(context).read(),
    failure: () => '原资料保存记录暂时无法读取，请保留草稿，暂不提交新保存。',
    paused: !active,
  });

  // Asked on each render, so an outdated plan disappears without an effect to clear it.
  const plan = checked?.holds() ? checked.plan : null;
  const record = journal.value;
  const isPending = record?.stage === 'pending';
  const isFree = active && !busy;
  // A pending record or a journal that hasn't been read blocks saving, because a second request
  // could repeat one that already reached the platform.
  const canSave =
    isFree &&
    !asking &&
    merchantApplicationWriteEnabled() &&
    !journal.loading &&
    !journal.error &&
    !isPending;

  // Wraps a save or recovery. The plan is dropped before the request starts, so a second save
  // needs a new check even if the first one fails. The journal is read again after success and
  // failure alike, unless the run is no longer current.
  const settling =
    (request: (running: RunningOperation) => Promise<MerchantDraftSaveResultV1>): Operation =>
    async (running) => {
      setChecking(false);
      setChecked(null);
      try {
        return resultMessage(await request(running));
      } finally {
        if (running.isCurrent()) await journal.refresh();
      }
    };

  return {
    ...operation,
    plan,
    record,
    recordError: journal.error,
    isPending,
    isChecking,
    isFree,
    canSave,
    // A string from `runPreCheck` is a sentence to show and leaves no plan behind; otherwise the
    // outcome becomes the plan.
    check: () =>
      run(async (running) => {
        setChecking(true);
        setChecked(null);
        const outcome = await runPreCheck(context, journey, fields, running);
        if (typeof outcome === 'string') return outcome;
        return setChecked({ holds: isCurrent, plan: outcome });
      }),
    async confirmSave(): Promise<void> {
      // Tests the conditions again at the call, so a press that comes late or without a plan does
      // nothing.
      if (!canSave || !plan?.maySend || !plan.validationPayload) return;
      // Taken out before the question is asked, so what gets sent is what was checked when the
      // user pressed.
      const { draftContext, validationPayload } = plan;
      await operation.askAndRun(
        askToSave,
        settling((running) =>
          saveMerchantDraftV1(
            context,
            draftContext,
            journey,
            validationPayload,
            running.signal,
            running.isCurrent,
            () => merchantApplicationWriteEnabled(),
            true,
          ),
        ),
        ownSentenceOr('原资料保存结果尚待核对，请保留草稿并查询原请求，不要重复保存。'),
      );
    },
    async recover(): Promise<void> {
      // Works from the journal's record alone and needs neither a plan nor `canSave`, which is
      // false while a save is pending.
      if (!record) return;
      await run(
        settling((running) => recoverMerchantDraftV1(context, record, running.signal, running.isCurrent)),
        ownSentenceOr('原保存结果尚未确认，请保留原请求后稍后查询，不要重复保存。'),
      );
    },
    // `settling` resets `isChecking` before its request, so stopping a save gives the sentence
    // about querying the result, and stopping a check gives the one saying nothing was sent.
    stop: (): void => {
      operation.stop();
      setChecked(null);
      operation.say(
        isChecking
          ? '预检查已取消，未保存或提交任何申请。'
          : '已停止等待，请保留草稿与原请求，通过查询确认保存结果，不要重复保存。',
      );
      void journal.refresh();
    },
  };
}
