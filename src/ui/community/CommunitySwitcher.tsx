import { useRef, useState, type ReactNode } from 'react';
import { Text, View } from 'react-native';

import { AndroidPageBrand, androidPageStyles } from '../pageChrome';
import { SafeArea } from '../SafeArea';
import { useSocialStyles } from '../socialStyles/socialStyles';
import { BrandMark } from '../widgets/BrandMark';
import { ContextPressable } from '../widgets/ContextPressable';
import { GlyphIcon } from '../widgets/GlyphIcon';
import { RoleBadge } from '../widgets/RoleBadge';
import { CommunitySheet, memberRole, type SwitcherCommunity } from './CommunitySheet';

/** What the switcher reads of the access context. */
export interface SwitcherAccess {
  currentCommunity?: (SwitcherCommunity & { managementAvailable?: boolean }) | null;
  communities?: readonly SwitcherCommunity[];
}

export interface CommunitySwitcherProps {
  /** None while it's loading. */
  access?: SwitcherAccess | null;
  /** Makes a community the current one; true when that took effect. */
  onSelect: (communityId: string) => Promise<boolean>;
  onManage?: () => void;
  onBrowseCommunities?: () => void;
  onCreateCommunity?: () => void;
  managementEnabled?: boolean;
  nativeCompactLayout?: boolean;
  /** The title of the root page on show. */
  androidPageTitle?: string;
  /** Draws the sheet's services in place of the two built-in rows. */
  androidServices?: (close: () => void) => ReactNode;
}

export function CommunitySwitcher(props: CommunitySwitcherProps) {
  const { access, nativeCompactLayout: compact = false, androidPageTitle: pageTitle } = props;
  const styles = useSocialStyles();
  // The sheet is made when it's first opened.
  const [expanded, setExpanded] = useState<boolean | null>(null);
  const close = () => setExpanded(false);
  const { pendingId, failure, select } = useSwitch(props.onSelect, close);
  const current = access?.currentCommunity ?? undefined;
  const name = current?.name || '发现更多社群';
  return (
    <SafeArea
      edges={['top', 'left', 'right']}
      style={[
        styles.switcherBar,
        compact && styles.switcherBarCompact,
        pageTitle ? androidPageStyles.bar : null,
      ]}
    >
      {/* One mark for both, so that a move doesn't load its picture again. */}
      {pageTitle || compact ? (
        <AndroidPageBrand title={pageTitle}>
          <BrandMark size={pageTitle ? 30 : 40} />
        </AndroidPageBrand>
      ) : null}
      <View
        style={[
          styles.switcherActions,
          compact && styles.switcherActionsCompact,
          pageTitle ? androidPageStyles.actions : null,
        ]}
        testID="community-switcher-actions"
      >
        <FirstSlot {...props} />
        <ContextPressable
          aria-label={expanded ? '收起社群切换' : '打开社群切换'}
          accessibilityValue={{ text: name }}
          aria-expanded={expanded ?? false}
          onPress={() => setExpanded(!expanded)}
          style={[
            styles.switcherButton,
            compact && styles.switcherButtonCompact,
            pageTitle ? androidPageStyles.switcher : null,
          ]}
          testID="community-switcher-trigger"
        >
          <View style={styles.switcherCopy}>
            <Text numberOfLines={1} style={styles.switcherLabel}>
              当前社群
            </Text>
            <Text numberOfLines={1} style={styles.switcherName}>
              {name}
            </Text>
          </View>
          {current && !compact && <RoleBadge role={memberRole(current.membershipRole)} />}
          {/* Drawn: few fonts have these two characters. */}
          <View style={{ transform: [{ rotate: expanded ? '-90deg' : '90deg' }] }}>
            <GlyphIcon name="arrow" size={16} />
          </View>
        </ContextPressable>
      </View>
      {expanded !== null && (
        <CommunitySheet
          expanded={expanded}
          onClose={close}
          communities={access?.communities ?? []}
          currentId={current?.communityId}
          pendingId={pendingId}
          failure={failure}
          onSelect={select}
          services={<Services {...props} close={close} />}
        />
      )}
    </SafeArea>
  );
}

/** One switch at a time; the sheet stays open until one has taken effect. */
function useSwitch(onSelect: CommunitySwitcherProps['onSelect'], close: () => void) {
  const [pendingId, setPendingId] = useState<string | null>(null);
  const [failure, setFailure] = useState('');
  const pending = useRef(false);

  async function select(communityId: string): Promise<void> {
    if (pending.current) return;
    pending.current = true;
    setPendingId(communityId);
    setFailure('');
    let switched = false;
    try {
      switched = await onSelect(communityId);
    } catch {
      // The same to the user as a switch without effect.
    }
    if (switched === true) close();
    else setFailure('切换失败，请重试');
    pending.current = false;
    setPendingId(null);
  }

  return { pendingId, failure, select };
}

function FirstSlot(props: CommunitySwitcherProps) {
  const {
    access,
    managementEnabled = true,
    nativeCompactLayout: compact,
    androidPageTitle,
    onManage,
  } = props;
  const styles = useSocialStyles();
  const current = access?.currentCommunity;
  if (compact && current) {
    return (
      <View
        style={[styles.switcherRole, androidPageTitle ? androidPageStyles.role : null]}
        testID="community-switcher-role"
      >
        <RoleBadge role={memberRole(current.membershipRole)} />
      </View>
    );
  }
  if (managementEnabled && current?.managementAvailable === true) {
    return (
      <ContextPressable
        aria-label="社群管理"
        onPress={onManage}
        style={[styles.manageButton, compact && styles.manageButtonCompact]}
        testID="community-switcher-management"
      >
        <GlyphIcon name="management" size={15} />
        <Text style={styles.manageButtonText}>管理</Text>
      </ContextPressable>
    );
  }
  return compact ? null : <View style={styles.managePlaceholder} />;
}

function Services(props: CommunitySwitcherProps & { close: () => void }) {
  const { androidServices, onBrowseCommunities, onCreateCommunity, close } = props;
  const styles = useSocialStyles();
  if (androidServices) return androidServices(close);
  if (!onBrowseCommunities && !onCreateCommunity) return null;
  const row = (title: string, open?: () => void) =>
    open && (
      <ContextPressable
        onPress={() => {
          close();
          open();
        }}
        style={styles.switcherService}
      >
        <Text style={styles.switcherServiceText}>{title}</Text>
        <GlyphIcon name="arrow" size={18} />
      </ContextPressable>
    );
  return (
    <View style={styles.switcherServices}>
      {row('发现更多社群', onBrowseCommunities)}
      {row('创建社群', onCreateCommunity)}
    </View>
  );
}
