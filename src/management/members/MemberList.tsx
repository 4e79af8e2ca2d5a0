import { memo, useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';

import { useSteadyCallback } from '../../navigation/useSteadyCallback';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { useListTop } from '../../ui/pageSight';
import { Pressable } from '../../ui/Pressable';
import { Empty, Pager, TextLine } from '../../ui/widgets';
import { type CommunityMember, standingText } from './communityMember';
import { MoreButton } from './MoreButton';
import type { Members } from './useMembers';

export function MemberList({ members: { page, busy, open, openMenu, turnPage } }: { members: Members }) {
  const onOpen = useSteadyCallback(open);
  const onMenu = useSteadyCallback(openMenu);
  const hasEarlier = page !== null && page.page > 1;
  const hasLater = page !== null && page.page * page.pageSize < page.total;
  const [top, showTop] = useListTop();
  return (
    <>
      <View ref={top} collapsable={false}>
        {page && <TextLine kind="hint">{`共 ${page.total} 位成员 · 第 ${page.page} 页`}</TextLine>}
      </View>
      {page && <MemberRows items={page.items} disabled={busy} onOpen={onOpen} onMenu={onMenu} />}
      {page?.items.length === 0 && <Empty>没有符合条件的成员。</Empty>}
      <Pager
        hasPrevious={hasEarlier}
        hasNext={hasLater}
        disabled={busy}
        onPrevious={() => void turnPage(-1, showTop)}
        onNext={() => void turnPage(1, showTop)}
      />
    </>
  );
}

interface RowsProps {
  items: readonly CommunityMember[];
  disabled: boolean;
  onOpen: (member: CommunityMember) => unknown;
  onMenu: (member: CommunityMember) => unknown;
}

const MemberRows = memo(function MemberRows({ items, disabled, onOpen, onMenu }: RowsProps) {
  const styles = useStyles();
  // A whole page is too much for one frame of a slow phone, so React may draw it between frames.
  const drawn = useDeferredValue(items, []);
  return (
    <View style={styles.rows}>
      {drawn.map((member) => (
        <View key={member.userId} style={styles.row}>
          <Pressable
            role="button"
            aria-label={`查看成员 ${member.nickname}`}
            accessibilityValue={{ text: standingText(member) }}
            disabled={disabled}
            onPress={() => void onOpen(member)}
            style={styles.member}
          >
            <TextLine kind="label">{`${member.nickname}\u3000›`}</TextLine>
            <TextLine kind="hint">{standingText(member)}</TextLine>
          </Pressable>
          <MoreButton
            label={`更多操作 ${member.nickname}`}
            disabled={disabled}
            onPress={() => void onMenu(member)}
          />
        </View>
      ))}
    </View>
  );
});

const useStyles = paletteStyles((palette) => ({
  rows: { marginBottom: 12 },
  row: { flexDirection: 'row', borderBottomWidth: StyleSheet.hairlineWidth, borderColor: palette.separator },
  member: { flex: 1, paddingBottom: 4 },
}));
