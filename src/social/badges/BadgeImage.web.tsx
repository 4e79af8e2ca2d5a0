import { type BadgeImageProps, badgeImages } from './badgeImages';

/** A plain picture: one that can tell how it loads takes as long to draw as half a card of the plaza. */
export function BadgeImage({ glyph, size }: BadgeImageProps) {
  const source: unknown = badgeImages[glyph];
  const address = typeof source === 'string' ? source : (source as { uri: string }).uri;
  return <img alt="" src={address} width={size} height={size} draggable={false} />;
}
