import { useState } from 'react';
import { Text } from 'react-native';

import { useOperation } from '../../../core/currentness/useOperation';
import { isSameJson } from '../../../core/journal/fingerprints';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { fieldsOf } from '../../../core/request/apiError';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { clipboard } from '../../../platform/clipboard';
import { shareSheet } from '../../../platform/shareSheet';
import { Button, ButtonRow, Card, Outcome, TextLine } from '../../../ui/widgets';
import type { CommunityInvitation } from './communityInvitation';
import { type Inviter, readInvitation } from './readInvitation';

interface InvitationProps extends Inviter {
  disabled?: boolean;
  onAccessDenied: (status: 401 | 403) => void;
}

type HandOver = (invitation: CommunityInvitation) => Promise<string>;

const copy: HandOver = async ({ url }) => {
  await clipboard.write(url);
  return '已复制邀请链接，好友需在加入页自行确认。';
};

const share: HandOver = async ({ name, condition, url }) => {
  const outcome = await shareSheet.share({ message: [name, condition, url].join('\n') });
  return outcome === 'dismissed' ? '已取消分享。' : '已打开系统分享，入群结果以好友本人确认为准。';
};

/** The community's link with its terms. Nothing is handed to a friend that the manager hasn't seen. */
export function AndroidCommunityInvitation(props: InvitationProps) {
  const key = useOpaqueRenderKey(`${props.accountId}:${props.token}:${props.communityId}`);
  return <InvitationCard key={key} {...props} />;
}

function InvitationCard({ disabled = false, onAccessDenied, ...inviter }: InvitationProps) {
  const [shown, setShown] = useState<CommunityInvitation | null>(null);
  const { busy, message, failed, run } = useOperation([], {
    sentenceFor: nonpaymentError,
    active: !disabled,
    onLeave: () => setShown(null),
  });

  const act = (handOver?: HandOver) =>
    run(async (running) => {
      try {
        const fresh = await readInvitation(inviter, running);
        setShown(fresh);
        if (!handOver) return '';
        return isSameJson(fresh, shown) ? await handOver(fresh) : '入群条件已变化，请核对后再次操作。';
      } catch (failure) {
        if (running.isCurrent()) {
          setShown(null);
          const { status } = fieldsOf(failure);
          if (status === 401 || status === 403) onAccessDenied(status);
        }
        throw failure;
      }
    });
  const button = (title: string, handOver?: HandOver) => (
    <Button title={title} variant="light" disabled={busy || disabled} onPress={() => void act(handOver)} />
  );

  return (
    <>
      {shown ? (
        <Card style={{ marginTop: 12 }}>
          <TextLine kind="title">{shown.name}</TextLine>
          <TextLine>{shown.condition}</TextLine>
          {shown.agreement && <TextLine kind="hint">加入前需阅读并同意社群协议。</TextLine>}
          {shown.allowed && (
            <>
              <TextLine kind="hint">
                <Text aria-label="社群邀请链接">{shown.url}</Text>
              </TextLine>
              <ButtonRow>
                {button('复制邀请链接', copy)}
                {button('分享邀请', share)}
              </ButtonRow>
            </>
          )}
          {button('刷新邀请信息')}
        </Card>
      ) : (
        button(busy ? '正在核对邀请…' : '邀请入群')
      )}
      {message !== '' && (
        <Outcome inPlace danger={failed}>
          {message}
        </Outcome>
      )}
    </>
  );
}
