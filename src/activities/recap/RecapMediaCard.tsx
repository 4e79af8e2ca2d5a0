import { useState } from 'react';
import { Image, Text } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Notice } from '../../ui/widgets';
import type { ActivityRecapMedia } from './activityRecap';
import { RecapPlayer } from './RecapPlayer';

const WIDE = 16 / 9;

export function RecapMediaCard({ media, recapTitle }: { media: ActivityRecapMedia; recapTitle: string }) {
  const styles = useStyles();
  const { type, url, caption } = media;
  return (
    <Card style={styles.card}>
      {type === 'image' ? <Picture url={url} label={caption || recapTitle} /> : <Video {...media} />}
      {caption !== '' && <Text style={styles.caption}>{caption}</Text>}
    </Card>
  );
}

function Picture({ url, label }: { url: string; label: string }) {
  const styles = useStyles();
  const [aspectRatio, setAspectRatio] = useState(WIDE);
  const [failed, setFailed] = useState(false);
  // The phone's load event names the size, but the browser's doesn't.
  const measure = () =>
    Image.getSize(
      url,
      (width, height) => width > 0 && height > 0 && setAspectRatio(width / height),
      () => {},
    );
  return (
    <>
      <Image
        source={{ uri: url }}
        accessibilityLabel={label}
        resizeMode="contain"
        style={[styles.picture, { aspectRatio }]}
        onLoad={measure}
        onError={() => setFailed(true)}
      />
      {failed && <Notice>图片暂时无法加载，请刷新回顾重试。</Notice>}
    </>
  );
}

function Video({ url, posterUrl }: ActivityRecapMedia) {
  const styles = useStyles();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      {isOpen && <RecapPlayer url={url} />}
      {!isOpen && posterUrl !== null && (
        <Image
          source={{ uri: posterUrl }}
          accessibilityLabel="回顾视频封面"
          resizeMode="contain"
          style={styles.picture}
        />
      )}
      <Button
        title={isOpen ? '收起回顾视频' : '查看回顾视频'}
        variant="light"
        onPress={() => setOpen(!isOpen)}
      />
    </>
  );
}

const useStyles = paletteStyles((palette) => ({
  card: { gap: 8 },
  picture: { width: '100%', aspectRatio: WIDE },
  caption: { ...socialTypography.meta, color: palette.secondaryText },
}));
