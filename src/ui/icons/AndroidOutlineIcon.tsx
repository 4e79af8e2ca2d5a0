import { View, type ViewStyle } from 'react-native';

import { oncePer } from '../oncePer';
import { glyphs, type AndroidIconName, type Shape } from './outlineGlyphs';

export type { AndroidIconName };

export interface AndroidOutlineIconProps {
  name: AndroidIconName;
  size?: number;
  color: string;
  testID?: string;
}

// Drawn five times larger and scaled down: a browser cuts borders to whole pixels, and 1.6 would become 1.
const unit = 5;
const canvas = 24 * unit;
const strokeWidth = 1.6 * unit;

const shapeStyle = oncePer(({ box, bar, open = '', radius = 0, turn, skew }: Shape): ViewStyle => {
  const [left, top, width, height] = box.map((length) => length * unit);
  const corners = typeof radius === 'number' ? [radius, radius, radius, radius] : radius;
  const [topLeft, topRight, bottomRight, bottomLeft] = corners.map((corner) => corner * unit);
  const edge = (side: string) => (bar || open.includes(side) ? 0 : strokeWidth);
  return {
    position: 'absolute',
    left,
    top,
    width,
    height,
    borderTopWidth: edge('t'),
    borderRightWidth: edge('r'),
    borderBottomWidth: edge('b'),
    borderLeftWidth: edge('l'),
    borderTopLeftRadius: topLeft,
    borderTopRightRadius: topRight,
    borderBottomRightRadius: bottomRight,
    borderBottomLeftRadius: bottomLeft,
    ...(turn || skew
      ? { transform: [{ rotate: `${turn ?? 0}deg` }, ...(skew ? [{ skewY: `${skew}deg` }] : [])] }
      : {}),
  };
});

/** Drawn from plain boxes; the control that holds it carries the label. */
export function AndroidOutlineIcon({ name, size = 20, color, testID }: AndroidOutlineIconProps) {
  const offset = (size - canvas) / 2;
  return (
    <View
      aria-hidden
      accessible={false}
      style={{ width: size, height: size, pointerEvents: 'none' }}
      testID={testID}
    >
      <View
        style={{
          position: 'absolute',
          left: offset,
          top: offset,
          width: canvas,
          height: canvas,
          transform: [{ scale: size / canvas }],
        }}
      >
        {glyphs[name]?.map((shape, index) => (
          <View
            key={index}
            style={[shapeStyle(shape), shape.bar ? { backgroundColor: color } : { borderColor: color }]}
          />
        ))}
      </View>
    </View>
  );
}
