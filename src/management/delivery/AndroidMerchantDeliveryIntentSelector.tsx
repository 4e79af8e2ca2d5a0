import { Text, View } from 'react-native';

import { isSafeInteger } from '../../core/json';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Card, Checkbox, Notice, Spoken } from '../../ui/widgets';
import {
  assessAndroidMerchantDeliveryDeclaration,
  type DeliveryDeclaration,
  type MerchantDeliveryIntent,
} from './deliveryDeclaration';

const TITLE = '交付方式声明（必选）';
const CHOICES = [
  {
    intent: 'online_virtual',
    title: '线上虚拟交付',
    description: '录播、直播、线上活动、社群权益或可反复访问的数字内容',
  },
  {
    intent: 'offline_real_world',
    title: '线下现实交付',
    description: '用户在明确时间前往真实地点接受现实世界的服务',
  },
] as const;

interface SelectorProps extends Omit<DeliveryDeclaration, 'merchantDeliveryIntent'> {
  value: MerchantDeliveryIntent | null;
  disabled?: boolean;
  onChange: (intent: MerchantDeliveryIntent) => void;
}

/** The card on which the author of something paid declares how it's delivered. */
export function AndroidMerchantDeliveryIntentSelector({
  value,
  disabled,
  onChange,
  ...facts
}: SelectorProps) {
  const styles = useStyles();
  if (facts.priceMinor <= 0) return null;
  // A price that is still being typed may be no number, and can't be assessed.
  const assessment = isSafeInteger(facts.priceMinor)
    ? assessAndroidMerchantDeliveryDeclaration({ ...facts, merchantDeliveryIntent: value })
    : null;
  return (
    <Card style={styles.card}>
      <Text maxFontSizeMultiplier={2} style={styles.title}>
        {TITLE}
      </Text>
      <Text maxFontSizeMultiplier={2} style={styles.help}>
        请选择实际履约方式。该选择不会直接决定支付渠道，平台会依据商品权益、地点、时间和审核证据进行最终判定。
      </Text>
      <View role="radiogroup" aria-label={TITLE}>
        {CHOICES.map(({ intent, title, description }) => (
          <Checkbox
            key={intent}
            role="radio"
            mark="dot"
            label={title}
            hint={description}
            checked={value === intent}
            disabled={disabled}
            maxFontSizeMultiplier={2}
            onChange={() => onChange(intent)}
          />
        ))}
      </View>
      <Spoken>{assessment && <Notice danger={!assessment.valid}>{assessment.message}</Notice>}</Spoken>
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  card: { gap: 8 },
  title: { ...socialTypography.label, fontWeight: '700', color: palette.text },
  help: { ...socialTypography.meta, color: palette.secondaryText },
}));
