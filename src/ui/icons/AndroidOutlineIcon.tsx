import { glyphs, type AndroidIconName } from './outlineGlyphs';
import { ShapeIcon } from './ShapeIcon';

export type { AndroidIconName };

export interface AndroidOutlineIconProps {
  name: AndroidIconName;
  size?: number;
  color: string;
  testID?: string;
}

const pen = { stroke: 1.6 };

export function AndroidOutlineIcon({ name, size = 20, color, testID }: AndroidOutlineIconProps) {
  return <ShapeIcon shapes={glyphs[name] ?? []} pen={pen} size={size} color={color} testID={testID} />;
}
