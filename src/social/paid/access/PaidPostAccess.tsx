import { Text, View } from 'react-native';

import { isRecord, isSafeInteger, recordOf } from '../../../core/json';
import { textOf } from '../../../core/text';
import { IOSMarkdownPreview } from '../../../ios/markdown/IOSMarkdownPreview';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Button, Spoken } from '../../../ui/widgets';
import { type UnlockOptions, usePaidPostAccess } from './usePaidPostAccess';

export interface PaidPostAccessProps extends UnlockOptions {
  /** As the server sent it. */
  post: unknown;
}

/** One button that unlocks the paid part of a post with diamonds, and then that part. */
export function PaidPostAccess({ post, ...options }: PaidPostAccessProps) {
  const styles = useStyles();
  const { id, paidContent } = recordOf(post);
  const { offerId, diamondAmount, unlocked, protectedBody } = recordOf(paidContent);
  const { busy, message, isPending, unlock } = usePaidPostAccess(textOf(id), textOf(offerId), options);
  if (!isRecord(paidContent)) return null;

  const hasPrice = isSafeInteger(diamondAmount, 1);
  const offer = hasPrice ? `付费 ${diamondAmount} 钻解锁内容` : '价格待确认';
  const label = isPending ? '查询原购买结果' : offer;
  const body = textOf(protectedBody);
  return (
    <View style={styles.access}>
      {unlocked === true ? (
        <>
          <Text style={styles.note}>{`已解锁 · ${String(diamondAmount)} 钻图文`}</Text>
          {body ? (
            <IOSMarkdownPreview source={body} />
          ) : (
            <Text style={styles.note}>已解锁，请刷新查看内容</Text>
          )}
        </>
      ) : (
        <Button
          title={busy ? '正在核对购买…' : label}
          spokenLabel={label}
          disabled={busy || (!hasPrice && !isPending)}
          onPress={unlock}
        />
      )}
      {message !== '' && (
        <Spoken>
          <Text style={styles.note}>{message}</Text>
        </Spoken>
      )}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  access: { gap: 8, marginVertical: 12 },
  note: { ...socialTypography.meta, color: palette.secondaryText },
}));
