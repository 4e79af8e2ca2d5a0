import { useContext } from 'react';
import { Text, View } from 'react-native';

import { groupDigits } from '../../core/text';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Notice } from '../../ui/widgets';
import { type PaidPostOffer, readPaidPostOffer } from '../../wallet/paidPosts/paidPostReplies';
import { AndroidPaidPostReadContext } from './paidPostReadContext';

/** The paid part of a post for those who have it already. Others see its price: nothing can be bought here yet. */
export function ClosedPaidContent({ post }: { post: unknown }) {
  const styles = useStyles();
  const read = useContext(AndroidPaidPostReadContext);
  let offer: PaidPostOffer | null;
  try {
    offer = readPaidPostOffer(post);
  } catch {
    return <Notice danger>付费内容数据无效，请刷新后重试。</Notice>;
  }
  if (!offer) return null;

  const isVerified = read?.verified !== false;
  const isOpen = isVerified && offer.unlocked;
  return (
    <View style={styles.part}>
      <Text role="heading" style={styles.heading}>
        {isOpen ? '已授权内容' : '付费内容'}
      </Text>
      {!isVerified && <Notice>正在重新核对内容查看权限…</Notice>}
      {isOpen && (
        <Text style={styles.body}>{offer.protectedBody ?? '已获得查看权限，正文暂未加载，请刷新查看。'}</Text>
      )}
      {isVerified && !isOpen && (
        <>
          <Text style={styles.price}>{`当前价格：${groupDigits(offer.diamondAmount)} 钻`}</Text>
          <Notice>解锁功能还没有建好。</Notice>
        </>
      )}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  part: { marginTop: 20, paddingTop: 16, borderTopWidth: 1, borderTopColor: palette.separator },
  heading: { ...socialTypography.sectionTitle, color: palette.text },
  body: { ...socialTypography.body, marginTop: 8, color: palette.text },
  price: { ...socialTypography.label, marginTop: 8, color: palette.accent },
}));
