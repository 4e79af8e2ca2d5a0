import { ShapeIcon } from '../icons/ShapeIcon';
import { documentGlyph, lineGlyphs, STROKE } from './lineGlyphs';

export interface IOSLineIconProps {
  /** A name without a glyph of its own draws the document. */
  name: string;
  size?: number;
  active?: boolean;
}

const pen = { stroke: STROKE };

export function IOSLineIcon({ name, size = 24, active = false }: IOSLineIconProps) {
  return (
    <ShapeIcon
      shapes={lineGlyphs.get(name) ?? documentGlyph}
      pen={pen}
      size={size}
      color={active ? '#806121' : '#68686F'}
      testID={`ios-line-icon-${name}`}
    />
  );
}
