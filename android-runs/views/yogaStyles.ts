import {
  Align,
  Display,
  Edge,
  FlexDirection,
  Gutter,
  Justify,
  type Node,
  Overflow,
  PositionType,
  Wrap,
} from 'yoga-layout';

type Length = number | `${number}%`;
type Setter<Value> = (node: Node, value: Value) => void;

/** How each style that has a say in the layout is told to Yoga. */
export const setters = new Map<string, Setter<unknown>>();

const lowerFirst = (name: string) => name[0]!.toLowerCase() + name.slice(1);
const isLength = (value: unknown): value is Length =>
  typeof value === 'number' || (typeof value === 'string' && /^-?[\d.]+%$/.test(value));

function length(style: string, set: Setter<Length>, setAuto?: (node: Node) => void): void {
  setters.set(style, (node, value) =>
    isLength(value) ? set(node, value) : value === 'auto' && setAuto?.(node),
  );
}

/** 'space-between' is Yoga's `SpaceBetween`. */
function word<Value extends number>(
  style: string,
  values: Record<string, Value | string>,
  set: Setter<Value>,
): void {
  const byWord = new Map(Object.entries(values).map(([name, value]) => [name.toLowerCase(), value]));
  setters.set(style, (node, text) => {
    const value = byWord.get(String(text).replaceAll('-', ''));
    if (typeof value === 'number') set(node, value);
  });
}

word<FlexDirection>('flexDirection', FlexDirection, (node, value) => node.setFlexDirection(value));
word<Justify>('justifyContent', Justify, (node, value) => node.setJustifyContent(value));
word<Align>('alignItems', Align, (node, value) => node.setAlignItems(value));
word<Align>('alignSelf', Align, (node, value) => node.setAlignSelf(value));
word<Align>('alignContent', Align, (node, value) => node.setAlignContent(value));
word<Wrap>('flexWrap', Wrap, (node, value) => node.setFlexWrap(value));
word<Display>('display', Display, (node, value) => node.setDisplay(value));
word<Overflow>('overflow', Overflow, (node, value) => node.setOverflow(value));
word<PositionType>('position', PositionType, (node, value) => node.setPositionType(value));

length('gap', (node, value) => node.setGap(Gutter.All, value));
length('rowGap', (node, value) => node.setGap(Gutter.Row, value));
length('columnGap', (node, value) => node.setGap(Gutter.Column, value));

for (const name of [
  'Width',
  'Height',
  'MinWidth',
  'MinHeight',
  'MaxWidth',
  'MaxHeight',
  'FlexBasis',
] as const) {
  length(lowerFirst(name), (node, value) => node[`set${name}`](value));
}
for (const name of ['Flex', 'FlexGrow', 'FlexShrink', 'AspectRatio'] as const) {
  length(lowerFirst(name), (node, value) => node[`set${name}`](Number(value)));
}
for (const name of [
  'All',
  'Left',
  'Top',
  'Right',
  'Bottom',
  'Start',
  'End',
  'Horizontal',
  'Vertical',
] as const) {
  const edge = Edge[name];
  const side = name === 'All' ? '' : name;
  length(
    `margin${side}`,
    (node, value) => node.setMargin(edge, value),
    (node) => node.setMarginAuto(edge),
  );
  length(`padding${side}`, (node, value) => node.setPadding(edge, value));
  length(`border${side}Width`, (node, value) => node.setBorder(edge, Number(value)));
  length(side.toLowerCase() || 'inset', (node, value) => node.setPosition(edge, value));
}
