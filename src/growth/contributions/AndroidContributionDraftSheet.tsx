/*
 * Lets a member write, preview and delete a contribution draft that is stored on the phone for one
 * account, community and period. The outer component builds a guard around the storage and a
 * lease; the form component hands that guard to `useContributionDraft`, which supplies the record,
 * the messages and the actions. `Stage` then picks the view from the record's phase, and the
 * fields send each edit back through the same form object.
 */
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { AndroidSectionHeading } from '../../ui/pageChrome';
import { Button, ChoiceRow, choicesOf, Field, Notice, Outcome, RecordCard } from '../../ui/widgets';
import { GrowthSheet } from '../GrowthSheet';
import {
  CONTRIBUTION_TYPES,
  type ContributionDraft,
  contributionDraftKey,
  type ContributionIds,
  contributionPendingMessage,
} from './contributionDraft';
import { type ContributionDraftGuard, createContributionDraftGuard } from './createContributionDraftGuard';
import { useContributionDraft } from './useContributionDraft';

interface SheetProps {
  periodTitle: string;
  onClose: () => void;
}
type Form = ReturnType<typeof useContributionDraft>;

export function AndroidContributionDraftSheet({
  periodTitle,
  onClose,
  ...ids
}: ContributionIds & SheetProps) {
  const key = contributionDraftKey(ids);
  // Doesn't follow the foreground, so switching to another app to copy evidence doesn't end the
  // lease and lose what was typed.
  const { isCurrent } = useLease([key], { followsForeground: false });
  // Made anew only with the lease, because the guard takes `isCurrent` to tell whether it still
  // speaks for this draft.
  const guard = useScoped([isCurrent], () =>
    createContributionDraftGuard({ ...ids, storage: securePostDraftStorage, isCurrent }),
  );
  // The key throws away the form's state when the ids change; otherwise text typed for one period
  // could be saved under another.
  return <AndroidContributionDraftForm key={key} guard={guard} periodTitle={periodTitle} onClose={onClose} />;
}

export function AndroidContributionDraftForm({
  guard,
  periodTitle,
  onClose,
}: SheetProps & { guard: ContributionDraftGuard }) {
  // `onClose` goes to the hook and isn't called here. Header, back button and the button at the
  // end use `form.close`, which can ask first when edits would be lost.
  const form = useContributionDraft(guard, onClose);
  const { record, busy, message } = form;
  // A pending record can't be deleted: its outcome is open, and the stored copy is what a later
  // check starts from. Once confirmed, it can go.
  return (
    <GrowthSheet
      title="贡献草稿"
      backLabel="返回贡献周期"
      testID="contribution-draft-sheet"
      onClose={form.close}
    >
      <AndroidSectionHeading>{periodTitle}</AndroidSectionHeading>
      <Notice>草稿仅保存在本机当前账号，不会自动提交。申报积分不代表已获奖励，结果以审核为准。</Notice>
      {message !== '' && <Outcome danger>{message}</Outcome>}
      {(record?.phase === 'pending' || record?.phase === 'confirmed') && (
        <RecordCard
          title="原提交内容"
          lines={[
            record.draft.description,
            `证据：${record.draft.evidenceUrl}`,
            `申报积分：${record.draft.proposedPoints}`,
          ]}
        />
      )}
      <Stage form={form} canSubmit={guard.submissionAvailable} />
      {record && record.phase !== 'pending' && (
        <Button title="删除本机草稿" variant="light" disabled={busy} onPress={form.discard} />
      )}
      <Button title="返回贡献周期" variant="light" disabled={busy} onPress={form.close} />
    </GrowthSheet>
  );
}

/**
 * Trims for display only; the draft keeps its spaces. The points are shown as typed.
 */
const reviewLines = ({ type, description, evidenceUrl, proposedPoints }: ContributionDraft) => [
  `类型：${CONTRIBUTION_TYPES[type]}`,
  `说明：${description.trim()}`,
  `证据：${evidenceUrl.trim()}`,
  `申报积分：${proposedPoints}`,
];

/**
 * The order of the checks matters: storage first, then the phases that lock the text, and the
 * fields last.
 */
function Stage({ form, canSubmit }: { form: Form; canSubmit: boolean }) {
  const { record, busy } = form;
  // Until the storage has been read, no fields are offered, since saving an empty form could
  // overwrite a draft that merely failed to load.
  if (!form.isRead)
    return <Button title="重新读取本机草稿" variant="light" disabled={busy} onPress={form.restore} />;
  // Checking again needs both a receipt id and open submission. Without either, only the message
  // stands, and the text can't be edited.
  if (record?.phase === 'pending') {
    return (
      <>
        <Notice>{contributionPendingMessage}</Notice>
        {record.receiptId !== null && canSubmit && (
          <Button title="核对原提交" disabled={busy} onPress={form.recover} />
        )}
      </>
    );
  }
  if (record?.phase === 'confirmed') return <Notice>原提交已核对。审核与奖励进度请在贡献记录中查看。</Notice>;
  // Catches a missing record, a phase not named above, and a previewed draft that was reopened.
  // Only an untouched preview reaches the confirmation.
  if (record?.phase !== 'review' || form.isEditing) return <DraftFields form={form} />;
  return (
    <>
      <RecordCard title="确认本次贡献内容" lines={reviewLines(record.draft)} />
      <Button title="返回修改" variant="light" disabled={busy} onPress={form.editAgain} />
      {canSubmit ? (
        <Button title="确认提交贡献" disabled={busy} onPress={form.submit} />
      ) : (
        <Notice>提交暂未开放，草稿已保存在本机。</Notice>
      )}
    </>
  );
}

/**
 * Points stay text while typed. Seven characters are just enough for 1000000 but also admit
 * 9999999 or 0, so the range has to be checked at the preview and not by the field.
 */
function DraftFields({ form: { draft, busy, edit, save, preview } }: { form: Form }) {
  return (
    <>
      <ChoiceRow
        layout="scrollingChips"
        tone="dark"
        role="radio"
        choices={choicesOf(CONTRIBUTION_TYPES)}
        selected={draft.type}
        onSelect={(type) => edit({ type })}
        disabled={busy}
      />
      <Field
        multiline
        aria-label="贡献说明"
        placeholder="说明本次贡献及成果"
        maxLength={2000}
        editable={!busy}
        value={draft.description}
        onChangeText={(description) => edit({ description })}
      />
      <Field
        multiline
        aria-label="贡献证据"
        placeholder="填写符合本期要求的证据"
        maxLength={2000}
        editable={!busy}
        value={draft.evidenceUrl}
        onChangeText={(evidenceUrl) => edit({ evidenceUrl })}
      />
      <Field
        aria-label="申报积分"
        placeholder="填写1至1000000的整数"
        keyboardType="number-pad"
        maxLength={7}
        editable={!busy}
        value={draft.proposedPoints}
        onChangeText={(proposedPoints) => edit({ proposedPoints })}
      />
      <Button title="保存本机草稿" variant="light" disabled={busy} onPress={save} />
      <Button title="预览提交内容" disabled={busy} onPress={preview} />
    </>
  );
}
