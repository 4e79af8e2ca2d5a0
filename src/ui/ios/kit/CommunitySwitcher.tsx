import { useState } from 'react';
import { Text, View } from 'react-native';

import { memberRole } from '../../community/CommunitySheet';
import type { SwitcherAccess } from '../../community/CommunitySwitcher';
import { SafeArea } from '../../SafeArea';
import { ContextPressable } from '../../widgets/ContextPressable';
import { IOSSymbol } from '../IOSSymbol';
import { RoleBadge } from './badges';
import { CommunitySheet } from './CommunitySheet';
import { GlyphIcon } from './GlyphIcon';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export interface CommunitySwitcherProps {
  access?: SwitcherAccess | null;
  /** Isn't waited for: it's up to the caller to say that a switch failed. */
  onSelect: (communityId: string) => unknown;
  onManage?: () => void;
  managementEnabled?: boolean;
  /** This switcher has no entry for any of these four. */
  onDiscover?: () => void;
  onRankings?: () => void;
  onCreate?: () => void;
  onRedeem?: () => void;
}

const themedTrigger = { maxWidth: 240, minHeight: 44, paddingVertical: 10, borderRadius: 12 };

export function CommunitySwitcher({
  access,
  onSelect,
  onManage,
  managementEnabled = true,
}: CommunitySwitcherProps) {
  const { colors, theme } = useKitLook();
  const [expanded, setExpanded] = useState(false);
  const current = access?.currentCommunity;
  return (
    <SafeArea
      edges={['top', 'left', 'right']}
      style={[
        styles.switcherBar,
        theme && { paddingTop: 4, paddingBottom: 6, backgroundColor: colors.background },
      ]}
    >
      {managementEnabled && current?.managementAvailable === true ? (
        <ContextPressable aria-label="社群管理" onPress={onManage} style={styles.manageButton}>
          <GlyphIcon name="management" size={15} />
          <Text style={styles.manageButtonText}>管理</Text>
        </ContextPressable>
      ) : (
        <View style={styles.managePlaceholder} />
      )}
      <ContextPressable
        aria-label={expanded ? '收起社群切换' : '打开社群切换'}
        aria-expanded={expanded}
        onPress={() => setExpanded(!expanded)}
        style={[
          styles.switcherButton,
          theme && [themedTrigger, { backgroundColor: colors.raised, borderColor: colors.separator }],
        ]}
        testID="community-switcher-trigger"
      >
        <View style={styles.switcherCopy}>
          {!theme && <Text style={styles.switcherLabel}>当前社群</Text>}
          <Text
            numberOfLines={1}
            style={[styles.switcherName, theme && { fontSize: 14, fontWeight: '600', color: colors.text }]}
          >
            {current?.name || '发现更多社群'}
          </Text>
        </View>
        {current && <RoleBadge role={memberRole(current.membershipRole)} />}
        {theme ? (
          <IOSSymbol name="down" size={12} />
        ) : (
          <Text style={styles.switcherChevron}>{expanded ? '⌃' : '⌄'}</Text>
        )}
      </ContextPressable>
      <CommunitySheet
        expanded={expanded}
        communities={access?.communities ?? []}
        currentId={current?.communityId}
        onClose={() => setExpanded(false)}
        onSelect={(communityId) => {
          setExpanded(false);
          onSelect(communityId);
        }}
      />
    </SafeArea>
  );
}
