import { useState } from 'react';
import { Image, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Button, Notice } from '../../ui/widgets';

export interface PublicAuthorAvatarProps {
  uri: string;
  nickname: string;
  isCurrent: () => boolean;
}

const size = 80;

/** A picture that doesn't load gives way to the author's initial and a way to try again. */
export function PublicAuthorAvatar({ uri, nickname, isCurrent }: PublicAuthorAvatarProps) {
  const styles = useStyles();
  const [failed, setFailed] = useState(false);
  const change = (next: boolean) => () => {
    if (isCurrent()) setFailed(next);
  };
  if (!failed) {
    return (
      <Image
        source={{ uri }}
        alt={`${nickname}的头像`}
        accessibilityLabel={`${nickname}的头像`}
        onError={change(true)}
        style={styles.avatar}
      />
    );
  }
  const [initial] = nickname;
  return (
    <View>
      <View accessible role="img" aria-label={`${nickname}的头像占位`} style={styles.avatar}>
        <Text maxFontSizeMultiplier={1.2} style={styles.initial}>
          {initial}
        </Text>
      </View>
      <Notice>头像加载失败</Notice>
      <Button title="重试头像" variant="light" onPress={change(false)} />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  avatar: {
    alignItems: 'center',
    justifyContent: 'center',
    width: size,
    height: size,
    borderRadius: size / 2,
    backgroundColor: palette.accentSurface,
  },
  initial: { fontSize: 32, fontWeight: '600', color: palette.accent },
}));
