import { useEffect, useState } from 'react';

import type { Operation, RunningOperation } from '../../core/currentness/createOperations';
import { useOperation } from '../../core/currentness/useOperation';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJson } from '../../core/journal/fingerprints';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { useAskedExit } from '../../navigation/useAskedExit';
import { useLatest } from '../../navigation/useLatest';
import { useCutShortSave } from '../useCutShortSave';
import {
  communityAdmissionInput,
  type CommunityAdmissionInput,
  parseCommunityAdmissionInput,
} from './communityAdmissionInput';
import {
  communitySettingsDraft,
  type CommunitySettingsDraft,
  isSameSettings,
} from './communitySettingsDraft';
import type { CommunitySettingsResult } from './createAndroidCommunitySettingsClient';
import { openCommunitySettingsClient } from './openCommunitySettingsClient';
import { reloadSentence, saveQuestion, saveSentence } from './settingsTexts';

/** The last result, with what has been typed since. */
export interface SettingsForm extends CommunitySettingsResult {
  admission: CommunityAdmissionInput;
}

const formOf = (result: CommunitySettingsResult): SettingsForm => ({
  ...result,
  admission: communityAdmissionInput(result.draft),
});

const typedSettings = ({ draft, admission }: SettingsForm): CommunitySettingsDraft => ({
  ...draft,
  ...parseCommunityAdmissionInput(admission),
});

const isDirty = ({ snapshot, draft, admission }: SettingsForm) =>
  !isSameSettings(draft, snapshot) || !isSameJson(admission, communityAdmissionInput(snapshot));

const mayDiscard = () =>
  isConfirmed(
    '放弃未保存的修改？',
    '返回后需要重新填写；已提交但未确认的记录不会删除。',
    { text: '放弃修改', style: 'destructive' },
    '继续编辑',
  );

export function useSettingsEditor(token: string, communityId: string, conditionalSaveEnabled: boolean) {
  const [opened, setForm] = useState<SettingsForm | null>(null);
  const [preview, setPreview] = useState(false);
  const [hasReturned, setHasReturned] = useState(false);
  const operation = useOperation([token, communityId], { sentenceFor: nonpaymentError });
  const { active, generation, isCurrent, busy, run, askAndRun, say } = operation;
  if (active && generation > 0 && !hasReturned) setHasReturned(true);

  // Made inside the operation, so that a missing token or a bad address ends in a sentence.
  const client = () => openCommunitySettingsClient({ token, communityId, isCurrent, conditionalSaveEnabled });
  const { isCutShort, look, follow } = useCutShortSave(run, opened, async (left, running) => {
    const result = await client().load();
    // Whatever never left can be saved as it stands.
    const hasLeft = result.state === 'pending' || result.state === 'recovered';
    if (hasLeft || isSameSettings(typedSettings(left), result.snapshot)) apply(result, running);
    return reloadSentence(result);
  });
  const form: SettingsForm | null = opened && isCutShort ? { ...opened, state: 'pending' } : opened;
  const isPending = form?.state === 'pending';
  const isLocked = isPending || form?.state === 'conflict';
  const dirty = form !== null && isDirty(form);
  const editable = active && !busy && !isLocked;
  const canSave =
    editable &&
    dirty &&
    conditionalSaveEnabled &&
    form.state !== 'unsupported' &&
    !!form.snapshot.settingsVersion;

  function apply(result: CommunitySettingsResult, running: RunningOperation): void {
    if (!running.isCurrent()) return;
    setForm(formOf(result));
    setPreview(false);
  }

  const read: Operation = async (running) => {
    const result = await (form?.state === 'conflict'
      ? client().compare(form.snapshot, form.draft)
      : client().load());
    apply(result, running);
    return reloadSentence(result);
  };

  const latest = useLatest({ form, open: () => run(read) });
  useEffect(() => void latest.current.open(), [latest]);

  const discard = () =>
    setForm((now) => now && formOf({ ...now, draft: communitySettingsDraft(now.snapshot) }));
  const exit = useAskedExit('communitySettings', dirty, discard, busy);

  async function leave(go: () => void): Promise<void> {
    if (!dirty || isPending || ((await mayDiscard()) && isCurrent())) exit(go);
  }

  /** A yes counts only for the form that it was asked about. */
  const about = (question: () => Promise<boolean>) => async () =>
    (await question()) && latest.current.form === form;

  async function save(): Promise<void> {
    if (!canSave) return;
    const { snapshot } = form;
    let draft: CommunitySettingsDraft;
    try {
      draft = typedSettings(form);
    } catch (refusal) {
      return say(nonpaymentError(refusal), { failed: true });
    }
    const question = () => isConfirmed('保存社群设置？', saveQuestion(snapshot, draft), { text: '确认保存' });
    await askAndRun(about(question), async (running) => {
      const result = await follow(client().save(snapshot, draft), running);
      apply(result, running);
      return saveSentence(result, snapshot, draft);
    });
  }

  async function acceptComparison(): Promise<void> {
    const snapshot = form?.comparisonSnapshot;
    if (!form || !snapshot?.settingsVersion) return;
    const question = () =>
      isConfirmed(
        '保留修改并继续编辑？',
        '您的草稿会保留；此操作不会保存，比较确认后仍需再次点击保存。',
        { text: '确认继续编辑' },
        '继续比较',
      );
    await askAndRun(about(question), async () => {
      setForm({ state: 'ready', snapshot, draft: form.draft, admission: form.admission });
      return '您的修改已保留，请检查后再次保存；当前尚未提交。';
    });
  }

  return {
    form,
    preview,
    hasReturned,
    editable,
    canSave,
    busy,
    message: operation.message,
    failed: operation.failed,
    togglePreview: () => setPreview(!preview),
    edit(change: Partial<CommunitySettingsDraft>): void {
      if (editable) setForm((now) => now && { ...now, draft: { ...now.draft, ...change } });
    },
    editAdmission(change: Partial<CommunityAdmissionInput>): void {
      if (editable) setForm((now) => now && { ...now, admission: { ...now.admission, ...change } });
    },
    reload() {
      if (isCutShort) return look();
      return dirty && !isLocked ? askAndRun(mayDiscard, read) : run(read);
    },
    leave,
    save,
    acceptComparison,
  };
}

export type SettingsEditor = ReturnType<typeof useSettingsEditor>;
