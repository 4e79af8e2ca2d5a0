import { Text, View } from 'react-native';

import { memberRole, type CommunitySheetProps } from '../../community/CommunitySheet';
import { SheetBackdrop } from '../../community/SheetBackdrop';
import { useSheetMotion } from '../../community/useSheetMotion';
import { Modal } from '../../Modal';
import { ContextPressable } from '../../widgets/ContextPressable';
import { MotionView } from '../../widgets/usePressMotion';
import { RoleBadge } from './badges';
import { styles } from './styles';
import { useKitLook } from './useKitLook';
import { useReducedMotionPreference } from './useReducedMotionPreference';

type Props = Pick<CommunitySheetProps, 'expanded' | 'communities' | 'currentId' | 'onClose' | 'onSelect'>;

export function CommunitySheet({ expanded, communities, currentId, onClose, onSelect }: Props) {
  const { colors, theme } = useKitLook();
  const { visible, motionStyle } = useSheetMotion(expanded, useReducedMotionPreference());
  // The base ink can't be read on a dark theme's surface.
  const text = theme && { color: colors.text };
  return (
    <Modal aria-label="切换社群" transparent animationType="none" visible={visible} onRequestClose={onClose}>
      <View style={styles.switcherDismiss}>
        <MotionView
          accessibilityViewIsModal
          onAccessibilityEscape={onClose}
          style={[
            styles.switcherSheet,
            theme && { backgroundColor: colors.surface, borderColor: colors.separator },
            motionStyle,
          ]}
        >
          <Text role="heading" maxFontSizeMultiplier={1.6} style={[styles.switcherSheetTitle, text]}>
            切换社群
          </Text>
          {communities.map(({ communityId, name, membershipRole }) => (
            <ContextPressable
              key={communityId}
              onPress={() => onSelect(communityId)}
              style={[styles.switcherRow, theme && { borderTopColor: colors.separator }]}
            >
              <Text numberOfLines={1} maxFontSizeMultiplier={1.6} style={[styles.switcherRowName, text]}>
                {name}
              </Text>
              <RoleBadge role={memberRole(membershipRole)} />
              {communityId === currentId && (
                <Text style={[styles.currentTick, theme && { color: colors.accent }]}>✓</Text>
              )}
            </ContextPressable>
          ))}
        </MotionView>
        <SheetBackdrop onClose={onClose} />
      </View>
    </Modal>
  );
}
