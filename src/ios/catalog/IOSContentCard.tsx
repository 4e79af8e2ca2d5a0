import { type ReactNode, useState } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { API_URL } from '../../core/api';
import { parseUrl } from '../../core/url';
import { useIOSDesign } from '../../ui/ios/design';
import { IOSSymbol } from '../../ui/ios/IOSSymbol';
import { Card } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';

export interface IOSContentCardProps {
  kind: 'course' | 'activity';
  title: string;
  description: string;
  /** One line below the description. */
  metadata: string;
  coverUrl?: string;
  onOpen: () => void;
  certification?: ReactNode;
}

export function IOSContentCard(props: IOSContentCardProps) {
  const { kind, title, description, metadata, coverUrl = '', onOpen, certification } = props;
  const { colors } = useIOSDesign().theme;
  const text = useTextStyles();
  const cover = coverUrl.startsWith('/') ? `${parseUrl(API_URL)?.origin}${coverUrl}` : coverUrl;
  return (
    <Card onPress={onOpen} style={styles.card} testID="content-card">
      {certification}
      {cover.startsWith('https://') && <Cover key={cover} uri={cover} />}
      <View style={styles.heading}>
        <IOSSymbol name={kind} color={colors.accent} />
        <Text style={[text.headline, styles.title]}>{title}</Text>
        <IOSSymbol name="chevron" size={16} />
      </View>
      {description !== '' && description !== title && (
        <Text numberOfLines={3} style={text.body}>
          {description}
        </Text>
      )}
      <Text style={text.footnote}>{metadata}</Text>
    </Card>
  );
}

function Cover({ uri }: { uri: string }) {
  const [failed, setFailed] = useState(false);
  if (failed) return null;
  return (
    <Image
      aria-hidden
      source={{ uri }}
      onError={() => setFailed(true)}
      style={styles.cover}
      testID="content-cover"
    />
  );
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  cover: { width: '100%', aspectRatio: 2, borderRadius: 12 },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { flex: 1, minWidth: 0 },
});
