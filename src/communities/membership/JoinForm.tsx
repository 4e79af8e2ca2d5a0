/*
 * Draws the way in from the values and setters that `membership` hands over and keeps no state of
 * its own. `joinMode` decides between a plain join button and an application with a note, a status
 * line and a refresh button. The agreement box and the note field take narrow props instead of the
 * whole membership, so they can also be placed outside this form.
 */
import { Text, View } from 'react-native';

import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { isFilledText } from '../../core/text';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button, ButtonRow, Checkbox, Field, Notice } from '../../ui/widgets';
import type { MembershipCommunity, useCommunityMembership } from './useCommunityMembership';

export interface JoinFormProps {
  community: MembershipCommunity;
  membership: ReturnType<typeof useCommunityMembership>;
}

/** The way into a free community: its agreement and, where managers decide, the application. */
export function JoinForm({ community, membership }: JoinFormProps) {
  // `Agreement` below gets `membership` spread into it and picks out `agreed` and `setAgreed`, so
  // renaming either in the hook breaks the box.
  const { application, note, setNote, isOpen, canJoin, join } = membership;
  const hasAgreement = community.joinAgreement !== '';
  if (community.joinMode !== 'approval') {
    return (
      <>
        {hasAgreement && <Agreement text={community.joinAgreement} {...membership} />}
        <Button title="免费加入" disabled={!canJoin} onPress={() => void join()} />
      </>
    );
  }
  // Without an application the empty object stands in, and both names are undefined instead of the
  // line throwing.
  const { status, reviewReason } = application ?? {};
  // A reason "名额已满" yields the suffix " · 名额已满" behind the status; without one the status stands
  // alone.
  const reason = isFilledText(reviewReason) ? ` · ${reviewReason}` : '';
  return (
    <>
      {hasAgreement && <Agreement text={community.joinAgreement} {...membership} />}
      {application && <Notice>{`申请状态：${androidStatusLabel('join', status)}${reason}`}</Notice>}
      <ApplicationNote note={note} setNote={setNote} isUnsent={isOpen} />
      <ButtonRow>
        <Button title="刷新申请状态" variant="light" onPress={() => void membership.refreshApplication()} />
        <Button title="提交入群申请" disabled={!canJoin} onPress={() => void join()} />
      </ButtonRow>
    </>
  );
}

export const PaidCommunityNotice = () => (
  <Notice>当前为付费社群，请在已核验的支付流程中加入；不会按免费处理。</Notice>
);

interface ApplicationNoteProps {
  note: string;
  setNote: (note: string) => void;
  /** False once an application has taken the note along. */
  isUnsent: boolean;
  editable?: boolean;
}

export function ApplicationNote({ note, setNote, isUnsent, editable }: ApplicationNoteProps) {
  // The flag is true only while the note is both unsent and filled, so an empty field or a note
  // that has gone off with an application does not count as a pending change. The callback drops
  // the typed text.
  useAndroidPendingChanges('community', isUnsent && isFilledText(note), () => setNote(''));
  return (
    <Field
      aria-label="入群申请说明"
      placeholder="申请说明（选填）"
      maxLength={500}
      multiline
      editable={editable}
      value={note}
      onChangeText={setNote}
    />
  );
}

interface AgreementProps {
  text: string;
  agreed: boolean;
  setAgreed: (agreed: boolean) => void;
  disabled?: boolean;
}

/**
 * Controlled from outside: the tick lives with the caller, and the box only reports a change
 * through `setAgreed`.
 */
export function Agreement({ text, agreed, setAgreed, disabled }: AgreementProps) {
  const styles = useStyles();
  return (
    <View style={styles.agreement}>
      <Text style={styles.text}>{text}</Text>
      <Checkbox
        label="我已阅读并同意社群加入协议"
        spokenLabel="同意社群加入协议"
        checked={agreed}
        onChange={setAgreed}
        disabled={disabled}
      />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  agreement: {
    marginTop: 12,
    marginBottom: 10,
    paddingTop: 14,
    paddingHorizontal: 14,
    borderRadius: socialTokens.radius.card,
    backgroundColor: palette.raised,
  },
  text: { ...socialTypography.feedBody, color: palette.text },
}));
