import { memo } from 'react';
import { Text, View } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { ContentCertification } from '../../social/badges/ContentCertification';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { ListEntry } from '../../ui/ListEntry';
import { Pressable } from '../../ui/Pressable';
import { Tag } from '../../ui/Tag';
import { socialTypography } from '../../ui/tokens';
import { ContentTypeBadge } from '../../ui/widgets';
import { type CommunityContent, contentKinds } from './communityContent';

export interface ContentCardProps {
  item: CommunityContent;
  communityName: string;
  navigate: Navigate;
}

/** A post, an activity or a course of the community. */
export const ContentCard = memo(function ContentCard({ item, communityName, navigate }: ContentCardProps) {
  const { id, kind, title, text, facts, author, isFeatured, record } = item;
  const styles = useStyles();
  const open = () => navigate(contentKinds[kind].screen, id);
  const isPost = kind === 'post';
  const titleButton = (
    <Pressable role="button" onPress={open} style={styles.titleButton}>
      <Text numberOfLines={isPost ? undefined : 2} style={styles.title}>
        {title}
      </Text>
    </Pressable>
  );
  return (
    <ListEntry onPress={open} style={styles.card} testID="content-card">
      <View style={styles.head}>
        <ContentTypeBadge type={kind} />
        {isPost ? <Text style={styles.author}>{author}</Text> : titleButton}
        {isFeatured && <Tag>精华</Tag>}
        <ContentCertification subject={record} kind={kind} communityName={communityName} />
      </View>
      {isPost && titleButton}
      {text !== '' && (
        <Text numberOfLines={isPost ? 4 : 3} style={styles.text}>
          {text}
        </Text>
      )}
      <Text style={styles.facts}>{facts}</Text>
    </ListEntry>
  );
});

const useStyles = paletteStyles((palette) => ({
  card: { gap: 6 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  author: { ...socialTypography.author, flexShrink: 1, color: palette.text },
  titleButton: { flexShrink: 1 },
  title: { ...socialTypography.sectionTitle, color: palette.text },
  text: { ...socialTypography.feedBody, color: palette.text },
  facts: { ...socialTypography.counter, color: palette.secondaryText },
}));
