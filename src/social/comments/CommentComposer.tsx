import { useEffect, useRef } from 'react';
import { Text, type TextInput, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button, Card, Field } from '../../ui/widgets';
import { COMMENT_LENGTH } from './commentRules';
import type { CommentComposer as Composer, ComposerState } from './createCommentComposer';

export interface CommentComposerProps {
  composer: Composer;
  state: ComposerState;
  busy: boolean;
}

export function CommentComposer({ composer, state, busy }: CommentComposerProps) {
  const styles = useStyles();
  const { draft, target, locked, calls } = state;
  const field = useRef<TextInput>(null);
  useEffect(() => {
    if (composer.takeCall()) field.current?.focus();
  }, [composer, calls]);
  return (
    <Card style={styles.card}>
      {target && (
        <View style={styles.target}>
          <Text numberOfLines={1} style={styles.targetName}>{`回复 ${target.nickname}`}</Text>
          <Pressable
            role="button"
            disabled={busy}
            onPress={composer.stopAnswering}
            style={({ pressed }) => [styles.cancel, (busy || pressed) && styles.faint]}
          >
            <Text style={styles.cancelText}>取消回复</Text>
          </Pressable>
        </View>
      )}
      <View style={styles.row}>
        <Field
          key={target?.id ?? ''}
          ref={field}
          multiline
          maxLength={COMMENT_LENGTH}
          value={draft}
          onChangeText={composer.write}
          placeholder="写下你的评论…"
          aria-label="写下你的评论…"
          style={styles.field}
        />
        <Button
          title={target ? '发送回复' : '发表评论'}
          disabled={busy || locked || !draft.trim()}
          onPress={composer.send}
        />
      </View>
      {locked && (
        <View style={styles.row}>
          <Button title="刷新评论核对" variant="light" disabled={busy} onPress={composer.review} />
          <Button title="已核对，继续编辑" variant="light" disabled={busy} onPress={composer.unlock} />
        </View>
      )}
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  card: { padding: 0, borderWidth: 0, backgroundColor: 'transparent' },
  target: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: -8 },
  targetName: { ...socialTypography.label, flex: 1, color: palette.text },
  cancel: { justifyContent: 'center', minHeight: socialTokens.touchTarget.android },
  cancelText: { ...socialTypography.label, color: palette.accent },
  faint: { opacity: 0.5 },
  // Side by side: what brings the field into sight above the keyboard brings its button too.
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-end',
    justifyContent: 'flex-end',
    columnGap: 10,
  },
  field: { flexGrow: 1, flexBasis: 200, minWidth: 0, marginBottom: 0 },
}));
