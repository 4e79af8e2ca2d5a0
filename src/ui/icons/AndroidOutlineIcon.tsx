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

const canvas = 24;
const strokeWidth = 1.6;

const shapeStyle = oncePer(({ box, bar, open = '', radius, turn, skew }: Shape): ViewStyle => {
  const [left, top, width, height] = box;
  const [topLeft, topRight, bottomRight, bottomLeft] =
    typeof radius === 'object' ? radius : [radius, radius, radius, radius];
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
