import { StyleSheet, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Modal } from '../../ui/Modal';
import { Pressable } from '../../ui/Pressable';
import { useInsets } from '../../ui/SafeArea';
import { interfaceFeedback, socialTokens, socialTypography } from '../../ui/tokens';
import { useReducedMotionPreference } from '../../ui/widgets/useReducedMotionPreference';

export interface SocialOverflowAction {
  /** Unique within the sheet. */
  label: string;
  onPress: () => void;
  destructive?: boolean;
  disabled?: boolean;
}

export interface AndroidSocialOverflowProps {
  visible: boolean;
  onClose: () => void;
  actions: readonly SocialOverflowAction[];
}

/** The sheet of a post's further actions. */
export function AndroidSocialOverflow({ visible, onClose, actions }: AndroidSocialOverflowProps) {
  const styles = useStyles();
  const { bottom } = useInsets();
  const reduceMotion = useReducedMotionPreference();
  const run = (action: SocialOverflowAction) => {
    onClose();
    action.onPress();
  };
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      visible={visible}
      animationType={reduceMotion ? 'none' : 'fade'}
      onRequestClose={onClose}
    >
      <View style={styles.page}>
        <View style={[styles.sheet, { paddingBottom: Math.max(16, bottom) }]}>
          {actions.map((action) => (
            <Pressable
              key={action.label}
              role="button"
              disabled={action.disabled}
              onPress={() => run(action)}
              style={({ pressed }) => [
                styles.row,
                pressed && styles.pressed,
                action.disabled && styles.disabled,
              ]}
            >
              <Text style={[styles.label, action.destructive && styles.destructive]}>{action.label}</Text>
            </Pressable>
          ))}
          <Pressable
            role="button"
            onPress={onClose}
            style={({ pressed }) => [styles.row, styles.last, pressed && styles.pressed]}
          >
            <Text style={[styles.label, styles.cancel]}>取消</Text>
          </Pressable>
        </View>
        {/* Behind the sheet, but after it: the first thing in a modal gets the keyboard's focus. */}
        <Pressable role="button" aria-label="关闭更多操作" onPress={onClose} style={styles.backdrop} />
      </View>
    </Modal>
  );
}

const useStyles = paletteStyles((palette) => ({
  page: { flex: 1, justifyContent: 'flex-end' },
  backdrop: {
    ...StyleSheet.absoluteFill,
    backgroundColor: interfaceFeedback.overlayScrim,
  },
  sheet: {
    zIndex: 1,
    width: '100%',
    maxWidth: socialTokens.contentMaxWidth,
    alignSelf: 'center',
    paddingTop: 8,
    borderTopLeftRadius: socialTokens.radius.sheet,
    borderTopRightRadius: socialTokens.radius.sheet,
    backgroundColor: palette.background,
  },
  row: {
    minHeight: 52,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  last: { borderBottomWidth: 0 },
  pressed: { backgroundColor: palette.raised },
  disabled: { opacity: 0.5 },
  label: { ...socialTypography.body, color: palette.text },
  destructive: { color: palette.danger },
  cancel: { color: palette.secondaryText },
}));
