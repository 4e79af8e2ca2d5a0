import { useSyncExternalStore } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { onDialogChange, openDialog, type OpenDialog } from '../platform/dialogs';
import { paletteStyles } from './appearance/paletteStyles';
import { Modal } from './Modal';
import { Pressable } from './Pressable';
import { brandRadii, controls, interfaceFeedback, socialTypography, spacing } from './tokens';

/** Draws the app's questions to the user, one at a time. Mounted once, at the root. */
export function DialogHost() {
  const dialog = useSyncExternalStore(onDialogChange, openDialog);
  return dialog && <Dialog dialog={dialog} />;
}

function Dialog({ dialog }: { dialog: OpenDialog }) {
  const styles = useStyles();
  const { title, message, buttons, dismissible, answer } = dialog;
  const dismiss = dismissible ? () => answer(null) : undefined;
  return (
    <Modal
      question={dialog}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={dismiss}
    >
      <View style={styles.page}>
        <View role="alertdialog" aria-label={title} aria-modal style={styles.card}>
          <ScrollView keyboardShouldPersistTaps="handled" style={styles.text}>
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            {message ? <Text style={styles.message}>{message}</Text> : null}
          </ScrollView>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            style={styles.buttons}
            contentContainerStyle={buttons.length > 2 ? styles.column : styles.row}
          >
            {buttons.map(({ text, style = 'default' }, index) => (
              <Pressable
                key={`${index} ${text}`}
                role="button"
                onPress={() => answer(index)}
                style={({ pressed }) => [styles.button, pressed && styles.pressed]}
              >
                <Text style={[styles.buttonText, styles[style]]}>{text}</Text>
              </Pressable>
            ))}
          </ScrollView>
        </View>
        {/* Behind the card, but after it: the first thing in a modal gets the keyboard's focus. */}
        <Pressable accessible={false} tabIndex={-1} onPress={dismiss} style={styles.scrim} />
      </View>
    </Modal>
  );
}

const useStyles = paletteStyles((palette) => ({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.xl },
  scrim: {
    ...StyleSheet.absoluteFill,
    backgroundColor: interfaceFeedback.overlayScrim,
  },
  card: {
    zIndex: 1,
    width: '100%',
    maxWidth: interfaceFeedback.toastMaxWidth,
    maxHeight: '100%',
    borderRadius: brandRadii.md,
    borderWidth: 1,
    borderColor: palette.separator,
    backgroundColor: palette.background,
  },
  text: { flexGrow: 0, flexShrink: 1, padding: spacing.lg },
  title: { ...socialTypography.sectionTitle, color: palette.text },
  message: { ...socialTypography.body, color: palette.secondaryText, marginTop: spacing.sm },
  buttons: { flexGrow: 0, flexShrink: 1, borderTopWidth: 1, borderTopColor: palette.separator },
  row: { flexDirection: 'row' },
  column: { flexDirection: 'column' },
  button: {
    flexGrow: 1,
    minHeight: controls.touchMinSize,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.md,
  },
  pressed: { backgroundColor: palette.accentSurface },
  buttonText: { ...socialTypography.body, textAlign: 'center' },
  default: { color: palette.link, fontWeight: '600' },
  cancel: { color: palette.secondaryText },
  destructive: { color: palette.danger, fontWeight: '600' },
}));
