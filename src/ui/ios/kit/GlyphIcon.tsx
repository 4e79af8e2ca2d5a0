import { IOSLineIcon, type IOSLineIconProps } from '../IOSLineIcon';

export function GlyphIcon({ size = 17, ...icon }: IOSLineIconProps) {
  return <IOSLineIcon {...icon} size={size} />;
}
