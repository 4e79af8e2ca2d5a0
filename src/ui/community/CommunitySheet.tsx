import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useResolvedAppearance } from '../appearance/useAndroidAppearance';
import { Modal } from '../Modal';
import { useInsets } from '../SafeArea';
import { selectedState } from '../selectedState';
import { useSocialStyles } from '../socialStyles/socialStyles';
import { SolidSurface } from '../SolidSurface';
import { socialTokens } from '../tokens';
import { ContextPressable } from '../widgets/ContextPressable';
import { RoleBadge, type RoleBadgeProps } from '../widgets/RoleBadge';
import { Spoken } from '../widgets/Spoken';
import { MotionView } from '../widgets/usePressMotion';
import { SheetBackdrop } from './SheetBackdrop';
import { useSheetMotion } from './useSheetMotion';

export interface SwitcherCommunity {
  communityId: string;
  name: string;
  membershipRole: string;
}

export function memberRole(membershipRole: string): RoleBadgeProps['role'] {
  if (membershipRole === 'owner' || membershipRole === 'community_owner') return 'owner';
  if (membershipRole === 'admin' || membershipRole === 'community_admin') return 'admin';
  return 'member';
}

export interface CommunitySheetProps {
  expanded: boolean;
  onClose: () => void;
  communities: readonly SwitcherCommunity[];
  currentId?: string;
  /** The community that is being switched to. */
  pendingId: string | null;
  failure: string;
  onSelect: (communityId: string) => void;
  services: ReactNode;
}

/** Slides into place below the community bar. */
export function CommunitySheet(props: CommunitySheetProps) {
  const { expanded, onClose, communities, currentId, pendingId, failure, onSelect, services } = props;
  const styles = useSocialStyles();
  const { top } = useInsets();
  const { visible, motionStyle } = useSheetMotion(expanded, useResolvedAppearance().reduceMotion);
  return (
    <Modal
      aria-label="切换社群"
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      visible={visible}
      onRequestClose={onClose}
    >
      <View style={[styles.switcherDismiss, { paddingTop: 74 + top }]}>
        <MotionView
          accessibilityViewIsModal
          onAccessibilityEscape={onClose}
          style={[styles.switcherSheet, own.sheet, motionStyle]}
        >
          <SolidSurface radius={socialTokens.radius.sheet - 1} />
          <Text role="heading" maxFontSizeMultiplier={1.6} style={styles.switcherSheetTitle}>
            切换社群
          </Text>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            style={[styles.switcherViewport, own.scrolls]}
          >
            {communities.map((community) => (
              <CommunityRow
                key={community.communityId}
                community={community}
                current={community.communityId === currentId}
                pending={community.communityId === pendingId}
                disabled={pendingId !== null}
                onSelect={onSelect}
              />
            ))}
          </ScrollView>
          {failure ? (
            <Spoken role="alert">
              <Text style={styles.switcherFailure}>{failure}</Text>
            </Spoken>
          ) : null}
          <ScrollView keyboardShouldPersistTaps="handled" style={own.scrolls}>
            {services}
          </ScrollView>
        </MotionView>
        <SheetBackdrop onClose={onClose} />
      </View>
    </Modal>
  );
}

interface CommunityRowProps {
  community: SwitcherCommunity;
  current: boolean;
  pending: boolean;
  disabled: boolean;
  onSelect: (communityId: string) => void;
}

function CommunityRow({ community, current, pending, disabled, onSelect }: CommunityRowProps) {
  const styles = useSocialStyles();
  return (
    <ContextPressable
      aria-busy={pending}
      {...selectedState(current)}
      disabled={disabled}
      onPress={() => onSelect(community.communityId)}
      style={styles.switcherRow}
    >
      <Text numberOfLines={1} maxFontSizeMultiplier={1.6} style={styles.switcherRowName}>
        {community.name}
      </Text>
      <RoleBadge role={memberRole(community.membershipRole)} />
      {pending && <Text style={styles.switcherPending}>切换中…</Text>}
      {current && <Text style={styles.currentTick}>✓</Text>}
    </ContextPressable>
  );
}

const own = StyleSheet.create({
  // Above the dismiss area, and never longer than the screen.
  sheet: { zIndex: 1, flexShrink: 1 },
  // The margin that the padding takes back is room for the ring around what the keyboard has reached.
  scrolls: { flexGrow: 0, flexShrink: 1, margin: -4, padding: 4 },
});
