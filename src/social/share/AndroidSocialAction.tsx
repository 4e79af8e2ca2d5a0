import { type GestureResponderEvent, Text } from 'react-native';

import { isSafeInteger } from '../../core/json';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { useAndroidSocialColors } from '../../ui/appearance/useAndroidAppearance';
import { type AndroidIconName, AndroidOutlineIcon } from '../../ui/icons/AndroidOutlineIcon';
import { Pressable } from '../../ui/Pressable';
import { selectedState } from '../../ui/selectedState';
import { socialTokens, socialTypography } from '../../ui/tokens';

export interface AndroidSocialActionProps {
  icon: AndroidIconName;
  label: string;
  /** Shown only when it's a number that can be one. */
  count?: unknown;
  active?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** One action of a social card; several share a row. */
export function AndroidSocialAction(props: AndroidSocialActionProps) {
  const { icon, label, count, active = false, disabled = false, onPress } = props;
  const styles = useStyles();
  const { accent, secondaryText } = useAndroidSocialColors();
  const color = active ? accent : secondaryText;
  const shownCount = isSafeInteger(count, 0) ? String(count) : null;
  const press = (event: GestureResponderEvent) => {
    event.stopPropagation();
    onPress();
  };
  return (
    <Pressable
      {...selectedState(active)}
      role="button"
      aria-label={shownCount ? `${label}，${shownCount}` : label}
      disabled={disabled}
      onPress={press}
      style={({ pressed }) => [styles.action, disabled ? styles.disabled : pressed && styles.pressed]}
    >
      <AndroidOutlineIcon name={icon} size={socialTokens.icon.action} color={color} />
      {shownCount && (
        <Text aria-hidden maxFontSizeMultiplier={1.4} style={[styles.count, { color }]}>
          {shownCount}
        </Text>
      )}
    </Pressable>
  );
}

const touchTarget = socialTokens.touchTarget.android;

const useStyles = paletteStyles(() => ({
  action: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: touchTarget,
    minHeight: touchTarget,
  },
  pressed: { opacity: 0.7 },
  disabled: { opacity: 0.5 },
  count: socialTypography.counter,
}));
