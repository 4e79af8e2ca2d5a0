import { AndroidOutlineIcon, type AndroidIconName } from '../icons/AndroidOutlineIcon';
import { useSocialStyles } from '../socialStyles/socialStyles';
import { socialTokens } from '../tokens';

export interface GlyphIconProps {
  name: AndroidIconName;
  active?: boolean;
  size?: number;
}

export function GlyphIcon({ name, active = false, size = socialTokens.icon.action }: GlyphIconProps) {
  const { glyph, glyphActive } = useSocialStyles();
  return <AndroidOutlineIcon name={name} size={size} color={(active ? glyphActive : glyph).color} />;
}
