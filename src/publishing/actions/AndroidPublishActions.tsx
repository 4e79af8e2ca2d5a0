import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { useOperation } from '../../core/currentness/useOperation';
import { isConfirmed } from '../../core/isConfirmed';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { useLatest } from '../../navigation/useLatest';
import { AndroidEditorButton } from '../../ui/pageChrome';
import { Outcome, Spoken, TextLine } from '../../ui/widgets';
import type { LocalDraftBinding } from '../drafts/useAndroidLocalPublishDraft';

export interface AndroidPublishActionsProps {
  /** Names what the form belongs to. Another one starts the bar afresh. */
  scopeKey: string;
  /** The form's draft as JSON text. An action runs only on the input that was there at the press. */
  fingerprint: string;
  saveLabel?: string;
  submitLabel?: string;
  saveDisabled?: boolean;
  submitDisabled?: boolean;
  busy?: boolean;
  onSave: () => Promise<unknown>;
  onSubmit: () => Promise<unknown>;
  preview?: ReactNode;
  local?: LocalDraftBinding;
  hasInput?: boolean;
}

const isWaiting = ({ busy, local }: AndroidPublishActionsProps) => Boolean(busy || local?.busy);

/** The end of every creation form: save or restore a draft, preview, submit. One action runs at a time. */
export function AndroidPublishActions(props: AndroidPublishActionsProps) {
  const { scopeKey, fingerprint, local, hasInput = true } = props;
  const { saveLabel = '保存草稿', submitLabel = '立即发布' } = props;
  const latest = useLatest(props);
  const isUnchanged = () => latest.current.fingerprint === fingerprint;
  const may = (shutBy: 'saveDisabled' | 'submitDisabled') =>
    isUnchanged() && !isWaiting(latest.current) && !latest.current[shutBy];
  // Each press passes this function on, so a failure shows only while the input is that of the press.
  const sentenceFor = (error: unknown) =>
    isUnchanged() ? mobileErrorMessage(error, '操作未完成，请核对原记录') : '';
  const operation = useOperation([scopeKey], { sentenceFor, onLeave: ({ message }) => message });
  const restorable = local?.available && !hasInput ? local : null;

  function save(): void {
    if (!may('saveDisabled')) return;
    void operation.run(async ({ isCurrent }) => {
      if (restorable) await restorable.restore(() => isCurrent() && isUnchanged());
      else await latest.current.onSave();
    }, sentenceFor);
  }

  function submit(): void {
    if (!may('submitDisabled')) return;
    const question = '请确认内容、价格和范围，提交前会重新检查当前资格。';
    void operation.askAndRun(
      async () =>
        (await isConfirmed(`${submitLabel}？`, question, { text: '确认提交' })) && may('submitDisabled'),
      async () => {
        await latest.current.onSubmit();
      },
      sentenceFor,
    );
  }

  const waits = operation.busy || isWaiting(props);
  return (
    <View style={styles.bar}>
      {operation.message !== '' && (
        <Outcome inPlace danger>
          {operation.message}
        </Outcome>
      )}
      {local?.message ? <Outcome inPlace>{local.message}</Outcome> : null}
      {/* Pictures take long on a slow connection, and the tab can't be left meanwhile. */}
      <Spoken>{props.busy && <TextLine kind="hint">正在处理，请稍候…</TextLine>}</Spoken>
      <View style={styles.cells}>
        <View style={styles.cell}>
          <AndroidEditorButton
            narrow
            title={restorable ? '恢复草稿' : saveLabel}
            variant="light"
            disabled={waits || props.saveDisabled}
            onPress={save}
          />
        </View>
        <View style={styles.cell}>{props.preview}</View>
        <View style={styles.cell}>
          <AndroidEditorButton
            narrow
            title={submitLabel}
            disabled={waits || props.submitDisabled}
            onPress={submit}
          />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { marginTop: 12 },
  cells: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  cell: { flex: 1, minWidth: 0 },
});
