import { createContext, type ReactNode } from 'react';
import { StyleSheet, Text, View, type TextProps } from 'react-native';

import { paletteStyles } from './appearance/paletteStyles';
import { useAndroidSocialColors } from './appearance/useAndroidAppearance';
import { AndroidOutlineIcon } from './icons/AndroidOutlineIcon';
import { Pressable } from './Pressable';
import { colors, socialTokens, socialTypography } from './tokens';
import { Field, type FieldProps } from './widgets/Field';

/** True inside the app shell, whose own bar already keeps clear of the top of the screen. */
export const AndroidShellInsetsContext = createContext(false);

const touchTarget = socialTokens.touchTarget.android;

/** The page's parts of the community bar, of the scaffold and of the plaza, laid over their own styles. */
export const androidPageStyles = StyleSheet.create({
  bar: { paddingHorizontal: 16, paddingTop: 6, paddingBottom: 6, gap: 8 },
  actions: { flex: 1, minWidth: 0, gap: 4, justifyContent: 'flex-end' },
  role: { minWidth: 40 },
  switcher: { maxWidth: 188, minHeight: touchTarget, paddingHorizontal: 10 },
  content: { paddingTop: 4, paddingHorizontal: 16 },
  stickyHeader: { paddingHorizontal: 0, paddingVertical: 4 },
  toolbar: { marginVertical: 0, padding: 3, elevation: 0 },
  filter: { minHeight: touchTarget },
  filterText: { fontSize: 15, fontWeight: '500' },
  publish: { flex: 1.15, minHeight: touchTarget, paddingHorizontal: 6 },
});

/** Segmented filters, summaries and the profile block of root pages. Their colours give way to the palette's. */
export const androidRootStyles = StyleSheet.create({
  segmented: {
    marginTop: 4,
    marginBottom: 12,
    borderWidth: 0,
    borderRadius: 0,
    padding: 0,
    gap: 0,
    backgroundColor: 'transparent',
  },
  segment: { minHeight: touchTarget, borderRadius: 0 },
  segmentActive: {
    backgroundColor: 'transparent',
    borderBottomWidth: 2,
    borderBottomColor: colors.goldDeep,
  },
  segmentText: socialTypography.button,
  segmentTextActive: { color: colors.ink, fontWeight: '600' },
  unavailable: { fontSize: 12, lineHeight: 16, marginTop: 2 },
  summaryTitle: { fontSize: 15 },
  pageSummary: { ...socialTypography.meta, color: colors.muted, marginVertical: 8 },
  summaryMeta: { fontSize: 12, lineHeight: 18 },
  filter: { minHeight: touchTarget },
  profileName: { ...socialTypography.pageTitle, color: colors.ink },
  profileMeta: { ...socialTypography.meta, marginTop: 4 },
  profileCode: { ...socialTypography.meta, color: colors.muted, marginTop: 4 },
  profileAvatar: { width: 48, height: 48, borderRadius: 24 },
  profileChevron: { fontSize: 22, color: colors.muted },
});

export function AndroidSubpageHeader(props: { title: string; backLabel: string; onBack: () => void }) {
  const styles = useStyles();
  const { text } = useAndroidSocialColors();
  return (
    <View style={styles.subpageHeader} testID="android-subpage-header">
      <Pressable
        role="button"
        aria-label={props.backLabel}
        onPress={props.onBack}
        once
        style={({ pressed }) => [styles.back, pressed && styles.backPressed]}
      >
        <View style={styles.backIcon}>
          <AndroidOutlineIcon name="arrow" size={24} color={text} />
        </View>
      </Pressable>
      <Text role="heading" style={styles.subpageTitle}>
        {props.title}
      </Text>
    </View>
  );
}

/** The caller's brand mark with the title of the root page, if one is on show. */
export function AndroidPageBrand({ title, children }: { title?: string; children?: ReactNode }) {
  const styles = useStyles();
  return (
    <View style={styles.pageBrand} testID={title && 'android-page-brand'}>
      {children}
      {title ? (
        <Text role="heading" style={styles.pageBrandTitle}>
          {title}
        </Text>
      ) : null}
    </View>
  );
}

export function AndroidPlazaCaption() {
  const styles = useStyles();
  return (
    <View style={styles.plazaCaption} testID="android-plaza-caption">
      <Text style={styles.plazaCaptionTitle}>发现社群正在创造价值！</Text>
      <Text style={styles.plazaCaptionNote}>所有公开内容均需审核</Text>
    </View>
  );
}

export type AndroidEditorButtonVariant = 'dark' | 'light' | 'gold' | 'danger';

export interface AndroidEditorButtonProps {
  title: string;
  onPress?: () => void;
  variant?: AndroidEditorButtonVariant;
  /** Leaves the title more room, where the button shares a row with others. */
  narrow?: boolean;
  disabled?: boolean;
  testID?: string;
}

export function AndroidEditorButton(props: AndroidEditorButtonProps) {
  const { title, onPress, variant = 'dark', disabled = false, testID } = props;
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      aria-label={title}
      disabled={disabled}
      onPress={onPress}
      testID={testID}
      style={({ pressed }) => [
        styles.editorButton,
        props.narrow && styles.editorButtonNarrow,
        styles[variant] ?? styles.dark,
        disabled ? styles.editorButtonDisabled : pressed && styles.editorButtonPressed,
      ]}
    >
      <Text
        maxFontSizeMultiplier={2}
        style={[styles.editorButtonTitle, styles[`${variant}Title`] ?? styles.darkTitle]}
      >
        {title}
      </Text>
    </Pressable>
  );
}

function Chevron() {
  return (
    <Text aria-hidden style={useStyles().chevron}>
      ›
    </Text>
  );
}

export function AndroidRootPageIntro(props: { title: string; actionLabel?: string; onAction?: () => void }) {
  const styles = useStyles();
  return (
    <View style={styles.intro} testID="android-root-page-intro">
      <Text style={styles.introTitle}>{props.title}</Text>
      {props.actionLabel && props.onAction ? (
        <Pressable
          role="button"
          aria-label={props.actionLabel}
          onPress={props.onAction}
          style={({ pressed }) => [styles.introAction, pressed && styles.pressed]}
        >
          <Text style={styles.introActionLabel}>{props.actionLabel}</Text>
          <Chevron />
        </Pressable>
      ) : null}
    </View>
  );
}

export function AndroidSectionHeading({ children }: { children?: ReactNode }) {
  return (
    <Text role="heading" style={useStyles().sectionHeading}>
      {children}
    </Text>
  );
}

export function AndroidPageSummary({ children }: { children?: ReactNode }) {
  return <Text style={useStyles().pageSummary}>{children}</Text>;
}

/** Holds a run of service rows. */
export function AndroidServiceGroup({ children }: { children?: ReactNode }) {
  return (
    <View style={useStyles().serviceGroup} testID="android-service-group">
      {children}
    </View>
  );
}

export interface AndroidServiceRowProps {
  title: string;
  meta?: string;
  statusLabel?: string;
  accessibilityHint?: string;
  onPress?: () => void;
}

export function AndroidServiceRow(props: AndroidServiceRowProps) {
  const { title, meta, statusLabel, accessibilityHint, onPress } = props;
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      aria-label={title}
      accessibilityHint={[statusLabel, accessibilityHint].filter(Boolean).join('，') || undefined}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [styles.serviceRow, pressed && styles.pressed]}
    >
      <View style={styles.serviceBody}>
        <Text style={styles.serviceTitle}>{title}</Text>
        {meta ? <Text style={styles.serviceMeta}>{meta}</Text> : null}
      </View>
      {statusLabel ? <Text style={styles.serviceStatus}>{statusLabel}</Text> : null}
      <Chevron />
    </Pressable>
  );
}

export function AndroidFlatSection(props: { children?: ReactNode; onPress?: () => void; testID?: string }) {
  const { children, onPress, testID } = props;
  const styles = useStyles();
  if (!onPress) {
    return (
      <View style={styles.flatSection} testID={testID}>
        {children}
      </View>
    );
  }
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.flatSection, pressed && styles.pressed]}
      testID={testID}
    >
      {children}
    </Pressable>
  );
}

/** A text in the palette's colour, unless its own style has another. */
export function AndroidSemanticText({ style, ...props }: TextProps) {
  return <Text {...props} style={[useStyles().semanticText, style]} />;
}

export interface AndroidAuthoringFieldProps extends FieldProps {
  label: string;
  /** Shares a row with its neighbours. */
  inline?: boolean;
}

export function AndroidAuthoringField({ label, inline = false, ...field }: AndroidAuthoringFieldProps) {
  const styles = useStyles();
  return (
    <View style={[styles.authoringField, inline && styles.authoringFieldInline]}>
      <Text style={styles.authoringLabel}>{label}</Text>
      <Field {...field} accessibilityLabel={field.accessibilityLabel ?? label} />
    </View>
  );
}

const useStyles = paletteStyles((palette) => {
  const meta = { ...socialTypography.meta, color: palette.secondaryText };
  return {
    pressed: { opacity: 0.7 },
    // The character hangs below the middle of its line.
    chevron: { marginBottom: 6, fontSize: 22, color: palette.secondaryText },

    subpageHeader: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 4 },
    back: {
      width: 48,
      minHeight: touchTarget,
      flexShrink: 0,
      borderRadius: 10,
      alignItems: 'center',
      justifyContent: 'center',
    },
    backPressed: { backgroundColor: palette.raised },
    backIcon: { transform: [{ rotate: '180deg' }] },
    subpageTitle: { ...socialTypography.pageTitle, color: palette.text, flex: 1, minWidth: 0 },

    pageBrand: { flexDirection: 'row', alignItems: 'center', gap: 6, flexShrink: 0 },
    pageBrandTitle: { ...socialTypography.navigationTitle, color: palette.text },

    plazaCaption: { paddingVertical: 10, gap: 3 },
    plazaCaptionTitle: { fontSize: 15, fontWeight: '500', color: palette.text },
    plazaCaptionNote: { fontSize: 12, lineHeight: 18, color: palette.secondaryText },

    editorButton: {
      minHeight: touchTarget,
      minWidth: 0,
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: 20,
      paddingVertical: 13,
      borderRadius: socialTokens.radius.control,
      marginTop: 10,
    },
    editorButtonNarrow: { paddingHorizontal: 8 },
    editorButtonDisabled: { opacity: 0.45 },
    editorButtonPressed: { opacity: 0.84 },
    editorButtonTitle: { ...socialTypography.button, textAlign: 'center' },
    dark: { backgroundColor: palette.primary },
    light: { backgroundColor: palette.surface, borderWidth: 1, borderColor: palette.separator },
    gold: { backgroundColor: palette.accentSurface },
    danger: { backgroundColor: palette.danger },
    darkTitle: { color: palette.onPrimary },
    lightTitle: { color: palette.text },
    goldTitle: { color: palette.accent },
    dangerTitle: { color: palette.onPrimary },

    intro: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: touchTarget, marginBottom: 8 },
    introTitle: { ...meta, flex: 1 },
    introAction: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      minHeight: touchTarget,
      paddingLeft: 8,
    },
    introActionLabel: { fontSize: 13, fontWeight: '500', color: palette.text },

    sectionHeading: {
      ...socialTypography.sectionTitle,
      color: palette.text,
      marginTop: 20,
      marginBottom: 4,
    },
    pageSummary: { ...meta, marginVertical: 8 },

    serviceGroup: { marginBottom: 8 },
    serviceRow: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      minHeight: 56,
      paddingVertical: 10,
      borderBottomWidth: StyleSheet.hairlineWidth,
      borderBottomColor: palette.separator,
    },
    serviceBody: { flex: 1, minWidth: 0 },
    serviceTitle: { ...socialTypography.feedBody, color: palette.text },
    serviceMeta: { ...meta, marginTop: 4 },
    serviceStatus: { ...meta, flexShrink: 0 },

    flatSection: {
      minHeight: touchTarget,
      paddingVertical: 16,
      gap: 8,
      borderBottomWidth: StyleSheet.hairlineWidth,
      borderBottomColor: palette.separator,
    },

    semanticText: { color: palette.text },
    authoringField: { gap: 8 },
    authoringFieldInline: { flexGrow: 1, flexShrink: 1, flexBasis: 140 },
    authoringLabel: { fontWeight: '600', color: palette.text },
  };
});
