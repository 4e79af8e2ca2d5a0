import { useCallback, useState } from 'react';
import { ActivityIndicator, Image, StyleSheet, View } from 'react-native';

import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Button, Field, TextLine } from '../../ui/widgets';
import { communitySettingsImageUrl } from './communitySettingsDraft';

const NAMES = {
  avatar: { title: '社群图标', address: '社群图标地址' },
  cover: { title: '社群海报', address: '社群封面地址' },
};

interface ImageFieldProps {
  kind: keyof typeof NAMES;
  token: string;
  value: string | null;
  disabled: boolean;
  onChange: (text: string) => void;
}

/** The address of a picture that exists already, with its preview. */
export function AndroidCommunityImageField(props: ImageFieldProps) {
  const { kind, token, value, disabled, onChange } = props;
  const { title, address } = NAMES[kind];
  const key = useOpaqueRenderKey(JSON.stringify([token, kind, value]));
  return (
    <>
      <TextLine kind="label">{title}</TextLine>
      <Preview key={key} {...props} />
      <Field
        aria-label={address}
        placeholder="已有图片的 HTTPS 地址"
        autoCapitalize="none"
        autoCorrect={false}
        editable={!disabled}
        value={value ?? ''}
        onChangeText={onChange}
      />
      {value ? (
        <Button title={`移除${title}`} variant="light" disabled={disabled} onPress={() => onChange('')} />
      ) : null}
    </>
  );
}

function previewAddress(value: string | null, token: string): string | null {
  try {
    return communitySettingsImageUrl(value, token);
  } catch {
    return null;
  }
}

function Preview({ kind, token, value, disabled }: ImageFieldProps) {
  const styles = useStyles();
  const [attempt, setAttempt] = useState<'loading' | 'loaded' | 'failed'>('loading');
  // In a browser, an image loads anew whenever it's given other functions.
  const onLoad = useCallback(() => setAttempt('loaded'), []);
  const onError = useCallback(() => setAttempt('failed'), []);
  const { title } = NAMES[kind];
  const uri = previewAddress(value, token);
  const frame = [styles.frame, styles[kind]];

  if (uri && attempt !== 'failed') {
    return (
      <View style={frame}>
        <Image
          source={{ uri }}
          accessibilityLabel={`${title}预览`}
          resizeMode="cover"
          style={StyleSheet.absoluteFill}
          onLoad={onLoad}
          onError={onError}
        />
        {attempt === 'loading' && <ActivityIndicator aria-label={`${title}加载中`} />}
      </View>
    );
  }
  return (
    <>
      <View style={frame}>
        <TextLine kind="hint">{value ? '图片暂时无法显示' : `未设置${title}`}</TextLine>
      </View>
      {value ? <TextLine kind="hint">预览失败不会移除原图片，请检查地址或稍后重试。</TextLine> : null}
      {uri !== null && (
        <Button
          title={`重新加载${title}`}
          variant="light"
          disabled={disabled}
          onPress={() => setAttempt('loading')}
        />
      )}
    </>
  );
}

const useStyles = paletteStyles((palette) => ({
  frame: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 12,
    marginBottom: 8,
    backgroundColor: palette.raised,
  },
  avatar: { width: 96, height: 96 },
  cover: { width: '100%', aspectRatio: 3.2 },
}));
