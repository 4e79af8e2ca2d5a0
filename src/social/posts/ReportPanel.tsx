/*
 * Draws the form for reporting a post as a controlled component. The text and the busy flag come
 * in as props, and typing and presses go out through callbacks, so the panel keeps no state of its
 * own. What becomes of the report is for its owner to tell.
 */
import { ScrollView } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens } from '../../ui/tokens';
import { Button, Field, SectionTitle } from '../../ui/widgets';

export interface ReportPanelProps {
  /**
   * Trimmed only to decide whether sending is possible: two spaces keep the button off, while the
   * owner still holds the text with its spaces.
   */
  text: string;
  /**
   * Holds back sending but not cancelling.
   */
  busy: boolean;
  onChange: (text: string) => void;
  onSend: () => void;
  onClose: () => void;
}

/** Lies over the end of the page, so that it's in sight wherever the member was reading. */
export function ReportPanel({ text, busy, onChange, onSend, onClose }: ReportPanelProps) {
  const styles = useStyles();
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={styles.panel}
      contentContainerStyle={styles.content}
    >
      <SectionTitle>举报内容</SectionTitle>
      <Field
        multiline
        value={text}
        onChangeText={onChange}
        placeholder="说明举报原因和证据"
        aria-label="说明举报原因和证据"
      />
      <Button title="提交举报" variant="danger" disabled={busy || !text.trim()} onPress={onSend} />
      <Button title="取消举报" variant="light" onPress={onClose} />
    </ScrollView>
  );
}

/**
 * The negative margin equals the corner radius, so the rounded top overlaps whatever stands above
 * it. Without `flexGrow: 0` the scroll view would stretch beyond its content.
 */
const useStyles = paletteStyles((palette) => ({
  panel: {
    flexGrow: 0,
    marginTop: -socialTokens.radius.sheet,
    borderTopLeftRadius: socialTokens.radius.sheet,
    borderTopRightRadius: socialTokens.radius.sheet,
    borderTopWidth: 1,
    borderTopColor: palette.separator,
    backgroundColor: palette.background,
  },
  content: { paddingHorizontal: 16, paddingBottom: 96 },
}));
