import { Text, View } from 'react-native';

import { API_URL } from '../../core/api';
import { freeEntryId } from '../../core/ids';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, ButtonRow, Notice, Outcome } from '../../ui/widgets';
import { JoinForm, PaidCommunityNotice } from './JoinForm';
import { AndroidKeyedCommunityMembership } from './keyed/AndroidKeyedCommunityMembership';
import { androidKeyedCommunityJoinEnabled, keyedCommunityJoinStorageKey } from './keyed/keyedCommunityJoin';
import { type MembershipProps, useCommunityMembership } from './useCommunityMembership';

const PHASES = {
  unknown: '原入群请求结果未知，记录已保留；不会重复提交。当前成员身份或申请状态不等于原请求回执。',
  acknowledged: '原成功回执已留档。如当前已退出，可重新核对条件后主动发起新的入群请求。',
  rejected: '原请求已明确拒绝并留档。请重新核对条件与协议，再主动提交新的入群请求。',
};

/** Where a member leaves the community and everyone else joins it or applies. */
export function AndroidCommunityMembership(props: MembershipProps) {
  const { accountId, token, community, member } = props;
  const isKeyed = androidKeyedCommunityJoinEnabled() && !member;
  try {
    if (isKeyed) freeEntryId(accountId);
    keyedCommunityJoinStorageKey({ accountId, apiUrl: API_URL, communityId: community.id });
  } catch (error) {
    // No request could be recorded for such an account or community, so none is offered.
    return <Notice>{nonpaymentError(error)}</Notice>;
  }
  if (!isKeyed) return <LegacyAndroidCommunityMembership {...props} />;
  const { id, joinMode, joinAgreement, joinFeeMinor } = community;
  return (
    <OpaqueRenderScope
      identity={JSON.stringify([accountId, token, id, joinMode, joinAgreement, joinFeeMinor])}
    >
      <AndroidKeyedCommunityMembership {...props} />
    </OpaqueRenderScope>
  );
}

function LegacyAndroidCommunityMembership(props: MembershipProps) {
  const styles = useStyles();
  const { community, member } = props;
  const isFree = !member && community.joinFeeMinor <= 0;
  const membership = useCommunityMembership(props);
  const { message, error, records } = membership;
  const latest = records?.latest ?? null;
  const isKeyed = !member && records?.hasKeyed === true;
  return (
    <View style={styles.section}>
      {message !== '' && <Outcome>{message}</Outcome>}
      {error !== '' && <Notice danger>{error}</Notice>}
      {isKeyed && <Notice>检测到新协议原请求，当前功能关闭，记录已保留；不会退回旧流程重复提交。</Notice>}
      {latest?.phase === 'unknown' && <Notice>{PHASES.unknown}</Notice>}
      {latest && latest.phase !== 'unknown' && <Text style={styles.note}>{PHASES[latest.phase]}</Text>}
      {records && !latest && !isKeyed && isFree && (
        <Text style={styles.note}>
          本机没有可核对的原入群请求。旧版本未保存或已丢失的历史无法追溯；请先核对当前状态，不要将再次提交当作重试。
        </Text>
      )}
      <ButtonRow>
        {(latest || isKeyed) && (
          <Button title="刷新当前状态" variant="light" onPress={() => void membership.refresh()} />
        )}
        {member && community.currentUserRole !== 'owner' && (
          <Button title="退出社群" variant="light" onPress={() => void membership.confirmLeave()} />
        )}
      </ButtonRow>
      {!member && !isFree && <PaidCommunityNotice />}
      {isFree && <JoinForm community={community} membership={membership} />}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  section: { marginTop: 4 },
  note: { ...socialTypography.counter, color: palette.secondaryText, marginVertical: 8 },
}));
