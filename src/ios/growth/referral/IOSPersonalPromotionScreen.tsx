/*
 * Chooses between the referral panel for a signed-in user and a plain page of entries marked as
 * not yet open. The header and footer are built once here and passed to either, so the ways back
 * and onwards are the same in both. Their presses go through `open`, which navigates only while
 * the screen's lease is current.
 */
import { useLease } from '../../../core/currentness/useLease';
import type { Navigate } from '../../../navigation/routes';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, Header, Notice, Row, RowGroup, Screen, SectionTitle } from '../../../ui/widgets';
import { IOSPersonalReferralPanel } from './IOSPersonalReferralPanel';

export interface IOSPersonalPromotionScreenProps {
  navigate: Navigate;
  token?: string;
  accountId?: string;
  communityId?: string;
}

/**
 * Shown without any request, so a signed-out visitor causes no traffic.
 */
const SIGNED_OUT_ENTRIES = [
  ['推广码与邀请链接', '开放后可复制或分享自己的邀请链接'],
  ['邀请海报', '开放后可查看二维码、分享并保存到相册'],
  ['邀请成功注册人数', '以实际成功注册记录统计为准'],
  ['我邀请的用户', '开放后可分页查看邀请注册记录'],
] as const;

export function IOSPersonalPromotionScreen(props: IOSPersonalPromotionScreenProps) {
  const { navigate, token = '', accountId = '', communityId } = props;
  // The lease depends on account, token, community and focus, so a press that arrives after one of
  // them has changed can be dropped.
  const { isCurrent } = useLease([accountId, token, communityId], { active: useIOSRouteFocus().focused });
  const open: Navigate = (...route) => {
    if (isCurrent()) navigate(...route);
  };

  const header = (
    <Header
      eyebrow="PERSONAL PROMOTION"
      title="我的推广"
      action={<Button title="返回我的" variant="light" onPress={() => open('account')} />}
    />
  );
  // The contributions route carries its scope in the second argument: community `c` gives
  // `mine:c`, and no community gives plain `mine`.
  const footer = (
    <>
      <SectionTitle>社群推广与佣金</SectionTitle>
      <Notice>个人注册邀请与社群推广佣金相互独立。邀请不代表自动获得佣金。推广资格以社群授权为准。</Notice>
      <RowGroup>
        <Row title="社群推广成交" onPress={() => open('growth')} />
      </RowGroup>
      <SectionTitle>本人贡献</SectionTitle>
      <RowGroup>
        <Row
          title="我的贡献"
          onPress={() => open('contributions', communityId ? `mine:${communityId}` : 'mine')}
        />
      </RowGroup>
    </>
  );

  // Both are needed; with one of them empty the user counts as signed out.
  if (token && accountId) return <IOSPersonalReferralPanel {...{ token, accountId, header, footer }} />;
  return (
    <Screen>
      {header}
      <Notice>请先登录，再查询本人的个人邀请资料和注册记录。</Notice>
      <SectionTitle>个人邀请</SectionTitle>
      <RowGroup>
        {SIGNED_OUT_ENTRIES.map(([title, meta]) => (
          <Row key={title} title={title} meta={meta} value="暂未开放" />
        ))}
      </RowGroup>
      {footer}
    </Screen>
  );
}
