import { StyleSheet, Text, View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, Card, Notice, Outcome, SpacedButton } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { createDraftForm, type DraftFields } from '../createDraftForm';
import { confirmedMessage, managedFailureMessage, managedFlowCopy } from './managedCopy';
import type { ManagedClient } from './managedDraft';
import { ManagedField } from './ManagedField';
import type { ManagedFieldDefinition } from './managedFields';

export interface IOSManagedEditorProps {
  title: string;
  flow: keyof typeof managedFlowCopy;
  client: ManagedClient;
  scope: string;
  enabled: boolean;
  recoveryEnabled?: boolean;
  initialFields: DraftFields;
  /** They go before what is stored: all codes of a community share one journal, which may name another code. */
  targetFields: DraftFields;
  definitions: (fields: DraftFields) => ManagedFieldDefinition[];
  onConfirmed?: () => void;
}

/** The card of an owner's write. Every change is saved on the phone at once. */
export function IOSManagedEditor(props: IOSManagedEditorProps) {
  const { title, flow, client, scope, enabled, recoveryEnabled = enabled, definitions } = props;
  const copy = managedFlowCopy[flow];
  const text = useTextStyles();
  const latest = useLatest(props);
  const { focused } = useIOSRouteFocus();
  const { isCurrent } = useLease([client, scope], { active: focused, followsForeground: false });
  const [{ fields, loaded, busy, pending, plan, message }, form] = useController(
    () =>
      createDraftForm({
        client,
        isCurrent,
        extra: {},
        // A settled draft has no inputs left, and the next operation begins with the first ones again.
        inputsFor: (stored) => ({
          ...latest.current.initialFields,
          ...stored,
          ...latest.current.targetFields,
        }),
        loadFailure: () => '暂时无法读取草稿，请重试；不要重复提交。',
        failure: managedFailureMessage,
        confirmed: (proof) => confirmedMessage(flow, proof, latest.current.targetFields),
        onConfirmed: () => latest.current.onConfirmed?.(),
      }),
    [isCurrent],
  );

  function edit(key: string, value: string): void {
    form.edit(key, value);
    form.dropPlan();
    client.save(form.getSnapshot().fields).catch(() => {
      if (isCurrent()) form.change({ message: '这次修改还没保存到设备，请保留输入并重试保存草稿。' });
    });
  }

  const held = !loaded || busy;
  const isDangerous = flow === 'disable' || (flow === 'review' && fields.decision === 'revoke');

  return (
    <Card>
      <Text role="heading" style={[text.headline, styles.title]}>
        {title}
      </Text>
      {!enabled && <Notice>此功能暂未开放；可以先保存草稿，不会提交。</Notice>}
      {focused && !loaded && message === '' && <Notice>正在读取草稿，请稍候…</Notice>}
      <View aria-live="polite">
        {message !== '' && <Outcome>{message}</Outcome>}
        {busy && <Notice>{copy.working}</Notice>}
      </View>
      {!loaded && message !== '' && (
        <SpacedButton
          title="重新读取草稿"
          variant="light"
          disabled={!focused || busy}
          onPress={form.reload}
        />
      )}
      {definitions(fields).map((definition) => (
        <ManagedField
          key={definition.key}
          definition={definition}
          value={fields[definition.key] ?? ''}
          disabled={held || pending || plan !== null}
          scopeKey={scope}
          onChange={(value) => edit(definition.key, value)}
        />
      ))}
      {pending ? (
        <>
          <Notice>这次提交的结果还没确认，请先查询，不要重复提交。</Notice>
          <Button
            title={copy.query}
            disabled={!recoveryEnabled || held}
            onPress={() => form.run('recover')}
          />
        </>
      ) : plan ? (
        <>
          <Notice>{plan.summary}</Notice>
          <Button
            title={copy.confirm}
            variant={isDangerous ? 'danger' : 'dark'}
            disabled={!enabled || busy}
            onPress={() => form.run('submit')}
          />
          <Button title="取消确认" variant="light" disabled={busy} onPress={form.dropPlan} />
        </>
      ) : (
        <>
          <Button title={copy.preview} disabled={!enabled || held} onPress={() => form.run('preview')} />
          <Button title="保存草稿" variant="light" disabled={held} onPress={() => form.run('save')} />
        </>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({ title: { marginBottom: 12 } });
