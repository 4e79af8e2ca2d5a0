import { memo } from 'react';
import { Image, Text, View } from 'react-native';

import { API_URL } from '../../core/api';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { ListEntry } from '../../ui/ListEntry';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { publicBadgesOf } from '../badges/publicBadges';
import { PublicBadgeStrip } from '../badges/PublicBadgeStrip';
import { publicSocialUrl } from '../share/publicLinks';
import { type AuthorWork, authorWorkLabel } from './authorWorks';

export interface AuthorWorkCardProps {
  work: AuthorWork;
  onPress: (work: AuthorWork) => void;
}

export const AuthorWorkCard = memo(function AuthorWorkCard({ work, onPress }: AuthorWorkCardProps) {
  const { subjectType, title, excerpt, publisher, community } = work;
  const styles = useStyles();
  const cover = publicSocialUrl(work.coverUrl, API_URL);
  const open = () => onPress(work);
  return (
    <ListEntry onPress={open} testID="author-work">
      <View style={styles.source}>
        <Text numberOfLines={1} style={styles.origin}>
          {`${authorWorkLabel(subjectType)} · ${community.name}`}
        </Text>
        <PublicBadgeStrip
          badges={publicBadgesOf(work)}
          publisher={publisher.nickname}
          community={community.name}
        />
      </View>
      <Pressable role="button" onPress={open}>
        <Text style={styles.title}>{title}</Text>
      </Pressable>
      {excerpt !== '' && (
        <Text numberOfLines={3} style={styles.excerpt}>
          {excerpt}
        </Text>
      )}
      {cover && (
        <Image
          source={{ uri: cover }}
          alt={`${title}配图`}
          accessibilityLabel={`${title}配图`}
          style={styles.cover}
        />
      )}
    </ListEntry>
  );
});

const useStyles = paletteStyles((palette) => ({
  source: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 4 },
  origin: { ...socialTypography.counter, flex: 1, color: palette.secondaryText },
  title: { ...socialTypography.sectionTitle, color: palette.text },
  excerpt: { ...socialTypography.feedBody, marginTop: 6, color: palette.text },
  cover: {
    width: '100%',
    aspectRatio: 1.65,
    marginTop: 10,
    borderRadius: socialTokens.radius.media,
    backgroundColor: palette.raised,
  },
}));
