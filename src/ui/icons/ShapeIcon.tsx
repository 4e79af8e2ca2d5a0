import { View, type ViewStyle } from 'react-native';

import { oncePer } from '../oncePer';
import type { Shape } from './outlineGlyphs';

/** What an icon set draws its outlines with. Styles are kept for each pen, so a set has one. */
interface Pen {
  stroke: number;
}

interface ShapeIconProps {
  shapes: readonly Shape[];
  pen: Pen;
  size: number;
  color: string;
  testID?: string;
}

// Drawn five times larger and scaled down: a browser cuts borders to whole pixels, and 1.6 would become 1.
const unit = 5;
const canvas = 24 * unit;

function shapeStyle({ box, bar, open = '', radius = 0, turn, skew }: Shape, stroke: number): ViewStyle {
  const [left, top, width, height] = box.map((length) => length * unit);
  const corners = typeof radius === 'number' ? [radius, radius, radius, radius] : radius;
  const [topLeft, topRight, bottomRight, bottomLeft] = corners.map((corner) => corner * unit);
  const edge = (side: string) => (bar || open.includes(side) ? 0 : stroke * unit);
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
}

const stylesOf = oncePer((shape: Shape) => oncePer(({ stroke }: Pen) => shapeStyle(shape, stroke)));

/** Drawn from plain boxes; the control that holds it carries the label. */
export function ShapeIcon({ shapes, pen, size, color, testID }: ShapeIconProps) {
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
        {shapes.map((shape, index) => (
          <View
            key={index}
            style={[stylesOf(shape)(pen), shape.bar ? { backgroundColor: color } : { borderColor: color }]}
          />
        ))}
      </View>
    </View>
  );
}
