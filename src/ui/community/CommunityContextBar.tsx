import type { ComponentType } from 'react';
import { Text, View, type TextStyle, type ViewStyle } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';
import { ContextPressable } from '../widgets/ContextPressable';
import { GlyphIcon } from '../widgets/GlyphIcon';

export interface CommunityContextBarProps {
  communityName?: string;
  canManage: boolean;
  onManage: () => void;
  onOpenCurrent: () => void;
}

export function CommunityContextBar(props: CommunityContextBarProps) {
  return <ContextBar {...props} styles={useSocialStyles()} Icon={GlyphIcon} />;
}

type Box = 'Bar' | 'ManagementSlot' | 'Management' | 'Placeholder' | 'Current' | 'Copy';
type Line = 'ManagementText' | 'Label' | 'Name';

interface ContextBarProps extends CommunityContextBarProps {
  styles: Record<`context${Box}`, ViewStyle> & Record<`context${Line}`, TextStyle>;
  Icon: ComponentType<{ name: 'management' | 'switch'; size: number }>;
}

/** The drawing that both kits share. */
export function ContextBar({
  communityName,
  canManage,
  onManage,
  onOpenCurrent,
  styles,
  Icon,
}: ContextBarProps) {
  return (
    <View style={styles.contextBar} testID="current-community-context-bar">
      <View style={styles.contextManagementSlot}>
        {canManage ? (
          <ContextPressable
            aria-label="当前社群经营管理"
            onPress={onManage}
            style={styles.contextManagement}
            testID="current-community-management-entry"
          >
            <Icon name="management" size={15} />
            <Text style={styles.contextManagementText}>经营</Text>
          </ContextPressable>
        ) : (
          <View aria-hidden style={styles.contextPlaceholder} />
        )}
      </View>
      <ContextPressable
        aria-label={communityName ? `当前社群 ${communityName}` : '选择当前社群'}
        onPress={onOpenCurrent}
        style={styles.contextCurrent}
        testID="current-community-switcher"
      >
        <View style={styles.contextCopy}>
          <Text style={styles.contextLabel}>当前社群</Text>
          <Text numberOfLines={1} style={styles.contextName}>
            {communityName || '尚未选择'}
          </Text>
        </View>
        <Icon name="switch" size={16} />
      </ContextPressable>
    </View>
  );
}
