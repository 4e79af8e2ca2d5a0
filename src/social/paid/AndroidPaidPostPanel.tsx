import { type ReactNode, useContext, useRef, useState } from 'react';
import { Text, View } from 'react-native';

import { useScoped } from '../../core/currentness/useScoped';
import { yuanText } from '../../core/money';
import { useController } from '../../core/useController';
import { useLatest } from '../../navigation/useLatest';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTypography } from '../../ui/tokens';
import { Button, Notice, Outcome } from '../../ui/widgets';
import { type PaidPostOffer, readPaidPostOffer } from '../../wallet/paidPosts/paidPostReplies';
import { createPaidPostUnlock, type PaidPostUnlockPorts } from './createPaidPostUnlock';
import { paidPostConditions } from './paidPostConditions';
import { PaidPostPurchase } from './PaidPostPurchase';
import { AndroidPaidPostReadContext } from './paidPostReadContext';

export interface AndroidPaidPostPanelProps extends PaidPostUnlockPorts {
  /** As the server sent it. */
  post: unknown;
  /** Whether diamonds may be taken now. */
  canDebit: boolean;
  domestic: boolean;
  wechatStatus?: ReactNode;
  privateAttachments: ReactNode;
}

function offerOf(post: unknown): PaidPostOffer | 'free' | 'invalid' {
  try {
    return readPaidPostOffer(post) ?? 'free';
  } catch {
    return 'invalid';
  }
}

const identityOf = ({ postId, communityId, offerId, priceMinor, diamondAmount }: PaidPostOffer) =>
  [postId, communityId, offerId, priceMinor, diamondAmount].join(':');

/** The paid part of a post: its text and files, or the way to unlock them. Another offer starts it afresh. */
export function AndroidPaidPostPanel({ post, ...props }: AndroidPaidPostPanelProps) {
  const offer = offerOf(post);
  const generations = useRef(0);
  const identity = typeof offer === 'string' ? offer : identityOf(offer);
  const generation = useScoped([identity, props.client, props.recovery], () => ++generations.current);
  if (offer === 'invalid') return <Notice danger>付费内容数据无效，请刷新后重试。</Notice>;
  return offer === 'free' ? null : <PaidPostPanelContent key={generation} {...props} offer={offer} />;
}

function PaidPostPanelContent(props: Omit<AndroidPaidPostPanelProps, 'post'> & { offer: PaidPostOffer }) {
  const { offer, onRecharge, wechatStatus, privateAttachments } = props;
  const styles = useStyles();
  const read = useContext(AndroidPaidPostReadContext);
  const inputs = { ...props, verified: read?.verified ?? true, pageRereads: read !== null };
  const latest = useLatest(inputs);
  const [state, unlock] = useController(() => createPaidPostUnlock(() => latest.current));
  const [expanded, setExpanded] = useState(false);

  const { busy, message } = state;
  const { isAuthorised, hasRecord, offersContinue } = paidPostConditions(state, inputs);
  const query = (
    <Button title="查询原支付记录" variant="light" disabled={busy} onPress={() => void unlock.query()} />
  );
  const detailsLabel = expanded ? '收起支付与权益详情' : '支付与权益详情';

  return (
    <View style={styles.part}>
      <Text role="heading" style={styles.heading}>
        {isAuthorised ? '已授权内容' : '付费内容'}
      </Text>
      {isAuthorised && (
        <>
          <Text style={styles.body}>
            {offer.protectedBody ?? '已获得查看权限，正文暂未加载，请刷新查看。'}
          </Text>
          {privateAttachments}
        </>
      )}
      {!inputs.verified && <Notice>正在重新核对内容查看权限…</Notice>}
      {inputs.verified && !isAuthorised && (
        <PaidPostPurchase state={state} facts={inputs} unlock={unlock} canRecharge={Boolean(onRecharge)} />
      )}
      {message !== '' && <Outcome inPlace>{message}</Outcome>}
      {hasRecord && query}
      {offersContinue && (
        <Button title="继续原支付" disabled={busy} onPress={() => void unlock.continueOriginal()} />
      )}
      <Pressable
        role="button"
        aria-label={detailsLabel}
        aria-expanded={expanded}
        onPress={() => setExpanded(!expanded)}
        style={styles.toggle}
      >
        <Text style={styles.note}>{detailsLabel}</Text>
        <Text style={[styles.note, expanded && styles.upward]}>›</Text>
      </Pressable>
      {expanded && (
        <View style={styles.details}>
          <Text
            style={styles.note}
          >{`人民币标价：${yuanText(offer.priceMinor)}（不代表 APP 支付已开放）`}</Text>
          {!hasRecord && query}
          {wechatStatus ?? <Notice>微信付款条件尚未读取，请返回内容详情重新检查。</Notice>}
          <Text style={styles.note}>
            本页使用钻石支付，不会跳转到网页付款。退款功能暂未开放，如需帮助请联系平台客服。
          </Text>
        </View>
      )}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  part: { marginTop: 20, paddingTop: 16, borderTopWidth: 1, borderTopColor: palette.separator },
  heading: { ...socialTypography.sectionTitle, color: palette.text },
  body: { ...socialTypography.body, lineHeight: 28, marginVertical: 8, color: palette.text },
  toggle: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 6 },
  // Not every font has an arrowhead that points up.
  upward: { transform: [{ rotate: '-90deg' }] },
  details: { gap: 6, marginBottom: 8 },
  note: { ...socialTypography.meta, color: palette.secondaryText },
}));
