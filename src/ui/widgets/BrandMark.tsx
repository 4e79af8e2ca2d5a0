import { BundledImage } from '../BundledImage';
import mark from './zentrova-mark.png';

export interface BrandMarkProps {
  size?: number;
}

export function BrandMark({ size = 38 }: BrandMarkProps) {
  return (
    <BundledImage
      accessible
      accessibilityIgnoresInvertColors
      role="img"
      aria-label="Zentrova"
      source={mark}
      style={{ width: size, height: size }}
    />
  );
}
