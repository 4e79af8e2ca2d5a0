/*
 * Shows a member's name, code and link, with buttons to copy either or to share the link. It keeps
 * no state: a press goes up through onPassOn with the way chosen, and the parent's busy flag
 * blocks the buttons meanwhile. What is offered depends on two checks made at render, the referral
 * flag and the copy functions of the native module.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Button, ButtonRow, Card } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import type { WayOut } from './passReferralOn';
import { personalReferralsEnabled } from './personalReferral';
import { referralCopyAvailable } from './posterBridge';
import type { PersonalReferralProfile } from './referralReplies';

interface ReferralCardProps {
  profile: PersonalReferralProfile;
  busy: boolean;
  onPassOn: (way: WayOut) => void;
}

export function ReferralCard({ profile, busy, onPassOn }: ReferralCardProps) {
  const text = useTextStyles();
  const isOpen = personalReferralsEnabled();
  // Copying needs both the flag and the module, so copies implies isOpen. With the flag on but no
  // module, sharing and long-press selection still work; with the flag off, neither they nor the
  // copy buttons do, and the footnote says so.
  const copies = referralCopyAvailable();
  const hint = copies
    ? '仅复制本人的邀请码或邀请链接，也可长按文字复制。'
    : '长按邀请码或链接复制；一键复制暂未开放。';
  const copyButton = (way: WayOut, title: string) => (
    <Button title={title} variant="light" disabled={busy || !copies} onPress={() => onPassOn(way)} />
  );
  return (
    <Card>
      <Text style={text.headline}>{profile.displayName}</Text>
      <View testID="personal-referral-copy-group" style={styles.group}>
        <Text style={text.footnote}>邀请码</Text>
        <Text testID="personal-referral-code" selectable={isOpen} style={text.body}>
          {profile.referralCode}
        </Text>
        <Text style={text.footnote}>邀请链接</Text>
        <Text testID="personal-referral-url" selectable={isOpen} style={text.body}>
          {profile.referralUrl}
        </Text>
        <ButtonRow>
          {copyButton('copyCode', '复制邀请码')}
          {copyButton('copyLink', '复制邀请链接')}
        </ButtonRow>
        <Text style={text.footnote}>
          {isOpen ? hint : '公开邀请暂未开放，邀请码和链接暂不能复制或分享。'}
        </Text>
      </View>
      <Button title="分享邀请链接" disabled={busy || !isOpen} onPress={() => onPassOn('share')} />
    </Card>
  );
}

const styles = StyleSheet.create({ group: { gap: 6, marginTop: 8 } });
