import { StyleSheet, Text, View } from 'react-native';

import { groupDigits } from '../../core/text';
import { useIOSDesign } from '../../ui/ios/design';
import { IOSSymbol, type IOSSymbolName } from '../../ui/ios/IOSSymbol';
import { selectedState } from '../../ui/selectedState';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { SocialPressable } from './SocialPressable';

export interface SocialAction {
  key: string;
  icon: IOSSymbolName;
  label: string;
  /** Shown in the place of the label. */
  count?: number;
  selected?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

export function SocialActionBar({ actions }: { actions: readonly SocialAction[] }) {
  const { colors } = useIOSDesign().theme;
  return (
    <View style={[styles.bar, { borderTopColor: colors.separator }]}>
      {actions.map(({ key, icon, label, count, selected, disabled = false, onPress }) => {
        const color = selected ? colors.accent : colors.secondaryText;
        return (
          <SocialPressable
            key={key}
            label={count === undefined ? label : `${label} ${count}`}
            {...(selected !== undefined && selectedState(selected))}
            disabled={disabled}
            onPress={onPress}
            style={[styles.action, disabled && styles.disabled]}
          >
            <IOSSymbol name={icon} size={socialTokens.icon.action} color={color} />
            <Text style={[styles.text, { color }]}>{count === undefined ? label : groupDigits(count)}</Text>
          </SocialPressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', borderTopWidth: StyleSheet.hairlineWidth },
  action: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6 },
  disabled: { opacity: 0.4 },
  text: { ...socialTypography.counter, flexShrink: 1 },
});
