import { Text, View } from 'react-native';

import { useAnswerInSight } from '../../../ui/pageSight';
import { useRecordStyles } from '../../../ui/useRecordStyles';
import { Button, Card, Notice, Outcome, Spoken } from '../../../ui/widgets';
import { redemptionWriteGaps } from '../redemptionFailures';
import { isBlocking } from '../redemptionRecord';
import { BatchTerms } from './BatchTerms';
import type { RedemptionEditor, RedemptionEditorState } from './createRedemptionEditor';
import { keptLine, statusLine } from './recordLines';
import { RedemptionChoiceList } from './RedemptionChoiceList';
import { concernsTask } from './redemptionInput';

interface RedemptionFormProps {
  state: RedemptionEditorState;
  editor: RedemptionEditor;
  communityId: string;
}

export function RedemptionForm({ state, editor, communityId }: RedemptionFormProps) {
  const styles = useRecordStyles();
  const { busy, message, isRecordLoaded, preview } = state;
  const record = state.record && concernsTask(state.record, editor) ? state.record : null;
  const creates = editor.action === 'create';
  // A preview is answered below its button, by the one that confirms it.
  const isSent = record?.version === 2 && record.phase !== 'prepared';
  const outcome = useAnswerInSight(isSent && statusLine(record));
  if (!state.isExpanded)
    return (
      <Button title={creates ? '准备兑换码批次' : '选择兑换码停用'} variant="light" onPress={editor.expand} />
    );

  const gap = redemptionWriteGaps[editor.action];
  const isBlocked = isBlocking(record);
  const controls = { state, editor, disabled: busy || !isRecordLoaded };
  return (
    <Card style={styles.lines}>
      <Button title="收起操作表单" variant="light" onPress={editor.collapse} />
      <Notice>{editor.writeAvailable() ? '请核对内容后提交，处理期间请勿重复操作' : gap}</Notice>
      {message !== '' && message !== gap && <Outcome danger>{message}</Outcome>}
      {!isRecordLoaded && !busy && (
        <Button title="重新加载处理记录" variant="light" onPress={editor.reloadRecord} />
      )}
      {record && (
        <View ref={outcome} collapsable={false} style={styles.lines}>
          <Spoken>
            <Text style={styles.name}>{statusLine(record)}</Text>
          </Spoken>
          <Text style={styles.meta}>{keptLine(record)}</Text>
        </View>
      )}
      {isBlocked && record?.version === 2 && (
        <Button title="查看处理结果" variant="light" disabled={busy} onPress={editor.lookUp} />
      )}
      {!isBlocked && (
        <>
          <RedemptionChoiceList {...controls} />
          {creates && <BatchTerms {...controls} scopeKey={`${communityId}:${state.epoch}`} />}
          <Button
            title="预览本次操作"
            disabled={controls.disabled || state.isListLoading}
            onPress={editor.preview}
          />
          {preview?.summary.map((line, index) => (
            <Text key={index} style={styles.body}>
              {line}
            </Text>
          ))}
          {preview && (
            <Button
              title={creates ? '确认本次生成' : '确认本次停用'}
              disabled={controls.disabled}
              onPress={() => editor.confirm(preview)}
            />
          )}
        </>
      )}
    </Card>
  );
}
