import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { InitialAvatar } from './InitialAvatar';

export interface MemberRemarkProps {
  nickname: string;
  /** Beside the name. */
  mark?: ReactNode;
  body: string;
  /** What the words refer to. */
  note?: string;
  time: string;
  /** What can be done with it. */
  action?: ReactNode;
  testID?: string;
}

/** A member's words, in a list of such. */
export function MemberRemark(props: MemberRemarkProps) {
  const { nickname, mark, body, note, time, action, testID } = props;
  const styles = useStyles();
  return (
    <View style={styles.remark} testID={testID}>
      <InitialAvatar name={nickname} size={socialTokens.avatar.compact} />
      <View style={styles.content}>
        <View style={styles.head}>
          <Text numberOfLines={1} style={styles.nickname}>
            {nickname}
          </Text>
          {mark}
        </View>
        {body !== '' && <Text style={styles.body}>{body}</Text>}
        {note !== undefined && <Text style={styles.small}>{note}</Text>}
        <View style={[styles.foot, !action && styles.footEnd]}>
          <Text style={styles.small}>{time}</Text>
          {action}
        </View>
      </View>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  remark: {
    flexDirection: 'row',
    gap: 10,
    paddingTop: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  content: { flex: 1, gap: 3 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  nickname: { ...socialTypography.label, flex: 1, color: palette.secondaryText },
  body: { ...socialTypography.feedBody, color: palette.text },
  small: { ...socialTypography.counter, color: palette.secondaryText },
  // Large text needs a line for each.
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 12,
  },
  footEnd: { paddingBottom: 14 },
}));
