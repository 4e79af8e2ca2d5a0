import { useRef, useState } from 'react';
import { StyleSheet, Text, type TextInput, View } from 'react-native';

import { Pressable } from '../../ui/Pressable';
import { Button, ButtonRow, Field, Notice } from '../../ui/widgets';
import { readFailure } from '../failureSentences';
import { useTextStyles } from '../useTextStyles';
import {
  applyMarkdownFormat,
  type MarkdownEdit,
  type MarkdownFormat,
  type TextSelection,
} from './applyMarkdownFormat';
import { edited, type EditHistory, historyOf, stepped } from './editHistory';
import { IOSMarkdownPreview } from './IOSMarkdownPreview';

interface MarkdownEditorProps {
  value: string;
  onChange: (text: string) => void;
  label: string;
  placeholder: string;
  testID: string;
  editable?: boolean;
  maxLength?: number;
  /** A protected body is sold, and is never drawn as a preview. */
  boundary?: 'public' | 'protected';
}

const FORMATS = [
  ['bold', '粗体'],
  ['heading', '标题'],
  ['quote', '引用'],
  ['list', '列表'],
  ['link', '链接'],
] as const;
const STEPS = [
  ['undo', '撤销'],
  ['redo', '重做'],
] as const;

export function IOSMarkdownEditor(props: MarkdownEditorProps) {
  const { value, onChange, label, placeholder, testID } = props;
  const { editable = true, maxLength = 50_000, boundary = 'public' } = props;
  const text = useTextStyles();
  const input = useRef<TextInput>(null);
  // The press itself can take the focus away and collapse the selection.
  const touched = useRef<TextSelection | null>(null);
  const [history, setHistory] = useState(() => historyOf(value));
  const [previewing, setPreviewing] = useState(false);
  const [link, setLink] = useState<{ selection: TextSelection; address: string } | null>(null);
  const [error, setError] = useState('');

  // The caller has put another text here.
  if (value !== history.now.value) {
    setHistory(historyOf(value));
    setLink(null);
  }
  if (previewing && boundary !== 'public') setPreviewing(false);
  const { selection } = history.now;
  const isOff = !editable || previewing;

  function apply(next: EditHistory): void {
    if (!editable) return;
    if (next.now.value.length > maxLength) return setError(`内容不能超过 ${maxLength} 字`);
    setHistory(next);
    setError('');
    setLink(null);
    onChange(next.now.value);
  }

  function applyAndFocus(next: EditHistory): void {
    apply(next);
    input.current?.focus();
  }
  const applyEdit = (edit: MarkdownEdit) => applyAndFocus(edited(history, edit));

  function type(typed: string): void {
    const caret = selection.end + typed.length - value.length;
    apply(edited(history, { value: typed, selection: { start: caret, end: caret } }));
  }

  function format(kind: MarkdownFormat): void {
    const range = touched.current ?? selection;
    touched.current = null;
    if (kind !== 'link') return applyEdit(applyMarkdownFormat(value, range, kind));
    setLink({ selection: range, address: '' });
    setError('');
  }

  function insertLink(range: TextSelection, address: string): void {
    try {
      applyEdit(applyMarkdownFormat(value, range, 'link', address.trim()));
    } catch (refusal) {
      setError(readFailure('无法添加链接')(refusal));
    }
  }

  return (
    <View>
      <View style={styles.formats}>
        {FORMATS.map(([kind, name]) => (
          <Pressable
            key={kind}
            role="button"
            aria-label={`${label}：${name}`}
            testID={`${testID}-format-${kind}`}
            disabled={isOff}
            onPressIn={() => (touched.current = selection)}
            onPress={() => format(kind)}
            style={[styles.format, isOff && styles.off]}
          >
            <Text style={text.accent}>{name}</Text>
          </Pressable>
        ))}
      </View>
      {link && (
        <>
          <Field
            aria-label="网页链接地址"
            placeholder="https://"
            autoCapitalize="none"
            autoCorrect={false}
            value={link.address}
            onChangeText={(address) => setLink({ ...link, address })}
          />
          <View style={styles.buttons}>
            <ButtonRow>
              <Button
                title="插入链接"
                disabled={!editable}
                onPress={() => insertLink(link.selection, link.address)}
              />
              <Button
                title="取消添加链接"
                variant="light"
                onPress={() => {
                  setLink(null);
                  setError('');
                }}
              />
            </ButtonRow>
          </View>
        </>
      )}
      {previewing ? (
        <IOSMarkdownPreview source={value} />
      ) : (
        <Field
          {...{ value, selection, placeholder, testID, maxLength }}
          ref={input}
          multiline
          aria-label={label}
          editable={editable && !link}
          onChangeText={type}
          onSelectionChange={({ nativeEvent: { selection: moved } }) =>
            setHistory((held) => edited(held, { value: held.now.value, selection: moved }))
          }
          style={styles.input}
        />
      )}
      <View style={styles.buttons}>
        <ButtonRow>
          {STEPS.map(([way, title]) => (
            <Button
              key={way}
              title={title}
              variant="light"
              testID={`${testID}-${way}`}
              disabled={isOff || history[way].length === 0}
              onPress={() => applyAndFocus(stepped(history, way))}
            />
          ))}
          {boundary === 'public' && (
            <Button
              title={previewing ? '继续编辑' : '预览排版'}
              variant="light"
              testID={`${testID}-preview`}
              onPress={() => {
                setPreviewing(!previewing);
                setLink(null);
              }}
            />
          )}
        </ButtonRow>
      </View>
      {boundary === 'protected' && <Notice>付费正文仅在此编辑，不进入公开排版预览。</Notice>}
      {error !== '' && <Notice danger>{error}</Notice>}
    </View>
  );
}

const styles = StyleSheet.create({
  formats: { flexDirection: 'row', flexWrap: 'wrap' },
  format: { flexGrow: 1, minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  off: { opacity: 0.45 },
  input: { minHeight: 180, textAlignVertical: 'top' },
  buttons: { marginBottom: 12 },
});
