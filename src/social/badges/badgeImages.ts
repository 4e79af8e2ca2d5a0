import type { ImageSourcePropType } from 'react-native';

import type { BadgeGlyph } from './publicBadges';
import bronze from './certification-v1/bronze.png';
import enterprise from './certification-v1/enterprise.png';
import gold from './certification-v1/gold.png';
import official from './certification-v1/official.png';
import personal from './certification-v1/personal.png';
import silver from './certification-v1/silver.png';

export interface BadgeImageProps {
  glyph: BadgeGlyph;
  size: number;
}

export const badgeImages: Record<BadgeGlyph, ImageSourcePropType> = {
  enterprise,
  personal,
  official,
  gold,
  silver,
  bronze,
};
