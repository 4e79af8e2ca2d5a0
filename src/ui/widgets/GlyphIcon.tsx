import { useAndroidSocialColors } from '../appearance/useAndroidAppearance';
import { AndroidOutlineIcon, type AndroidIconName } from '../icons/AndroidOutlineIcon';
import { socialTokens } from '../tokens';

export interface GlyphIconProps {
  name: AndroidIconName;
  active?: boolean;
  size?: number;
}

export function GlyphIcon({ name, active = false, size = socialTokens.icon.action }: GlyphIconProps) {
  const palette = useAndroidSocialColors();
  return (
    <AndroidOutlineIcon name={name} size={size} color={active ? palette.accent : palette.secondaryText} />
  );
}
