import { useEffect, useState } from 'react';
import { Text, View } from 'react-native';

import type { WechatNativePort } from '../../../core/finance/wechatPay';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { describeAndroidWechatReadiness, watchWechatReadiness } from './wechatReadiness';

export function AndroidWechatReadiness({ native }: { native?: WechatNativePort }) {
  const styles = useStyles();
  const [message, setMessage] = useState(() => describeAndroidWechatReadiness(null).message);
  useEffect(() => watchWechatReadiness(native, setMessage), [native]);
  return (
    <View aria-live="polite">
      <Text maxFontSizeMultiplier={2} style={styles.line}>
        {message}
      </Text>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  line: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 8 },
}));
