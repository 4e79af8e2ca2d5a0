import { Image } from 'react-native';

import { type BadgeImageProps, badgeImages } from './badgeImages';

export function BadgeImage({ glyph, size }: BadgeImageProps) {
  return <Image aria-hidden source={badgeImages[glyph]} style={{ width: size, height: size }} />;
}
