/*
 * Shows how far a keyed joining has come and offers the steps that its state allows. The hook
 * supplies the records and the actions, and the component derives from them which notices and
 * buttons to show. A stored request that wasn't sent can be continued, a sent one can only be
 * looked up, and an old unknown one blocks both. A community with a fee gets a notice in place of
 * the form.
 */
import { View } from 'react-native';

import { Button, ButtonRow, Notice, Outcome } from '../../../ui/widgets';
import { Agreement, ApplicationNote, PaidCommunityNotice } from '../JoinForm';
import { type KeyedMembershipProps, useKeyedMembership } from './useKeyedMembership';

/** Where someone joins or applies with a request that the server can be asked about afterwards. */
export function AndroidKeyedCommunityMembership(props: KeyedMembershipProps) {
  const { joinMode, joinAgreement, joinFeeMinor } = props.community;
  const membership = useKeyedMembership(props);
  const { busy, message, error, records, isPending, note } = membership;
  // Before the records are read, these defaults hide the notices about earlier requests, while
  // `!records` keeps the submit button disabled.
  const { keyed = null, isOldUnknown = false } = records ?? {};
  // True once an attempt to send is recorded, even if the request never arrived.
  const isSent = keyed?.dispatchAttempted === true;
  // A stored application shows its own note, because the client sends the stored command and not
  // what is typed now. An empty stored note still wins over the typed one, as `??` passes over
  // only null and undefined.
  const storedNote = keyed?.command.action === 'application' ? keyed.command.message : undefined;
  const firstTitle = joinMode === 'approval' ? '提交入群申请' : '免费加入';
  return (
    <View style={section}>
      {message !== '' && <Outcome>{message}</Outcome>}
      {error !== '' && <Notice danger>{error}</Notice>}
      {isOldUnknown && <Notice>旧未知入群请求已保留，不能升级为新协议或重复提交。</Notice>}
      {isSent && <Notice>原入群请求已保留，请查询原结果；不会重复提交。</Notice>}
      {keyed && !isSent && <Notice>原请求尚未尝试发送，可确认当前条件后继续发送原请求。</Notice>}
      {(isOldUnknown || keyed || error !== '' || isPending) && (
        <ButtonRow>
          <Button title="刷新当前状态" variant="light" onPress={membership.refresh} />
          {isSent && !isOldUnknown && (
            <Button title="查询原入群请求" variant="light" onPress={membership.lookUp} />
          )}
        </ButtonRow>
      )}
      {joinFeeMinor > 0 ? (
        <PaidCommunityNotice />
      ) : (
        <>
          {joinAgreement !== '' && <Agreement text={joinAgreement} {...membership} disabled={busy} />}
          {joinMode === 'approval' && (
            <ApplicationNote
              note={storedNote ?? note}
              setNote={membership.setNote}
              isUnsent={!keyed && !isPending}
              editable={!keyed && !busy}
            />
          )}
          {isPending && <Notice>当前申请正在等待审核</Notice>}
          <Button
            title={keyed && !isSent ? '继续发送原请求' : firstTitle}
            disabled={!records || busy || isOldUnknown || isSent || isPending}
            onPress={membership.submit}
          />
        </>
      )}
    </View>
  );
}

const section = { marginTop: 4 };
