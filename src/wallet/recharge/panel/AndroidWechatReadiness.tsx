import { useEffect, useState } from 'react';
import { Text } from 'react-native';

import type { WechatNativePort } from '../../../core/finance/wechatPay';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { describeAndroidWechatReadiness, watchWechatReadiness } from './wechatReadiness';
import { Spoken } from '../../../ui/widgets';

export function AndroidWechatReadiness({ native }: { native?: WechatNativePort }) {
  const styles = useStyles();
  const [message, setMessage] = useState(() => describeAndroidWechatReadiness(null).message);
  useEffect(() => watchWechatReadiness(native, setMessage), [native]);
  return (
    <Spoken>
      <Text maxFontSizeMultiplier={2} style={styles.line}>
        {message}
      </Text>
    </Spoken>
  );
}

const useStyles = paletteStyles((palette) => ({
  line: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 8 },
}));
