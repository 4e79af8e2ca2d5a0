import Yoga, {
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

import { INSETS, SCREEN } from '../device';
import { isField, isModal, isRawText, isText, numberProp, textOf, textProp, type View } from './view';

type Length = number | `${number}%`;

const SIZES = ['Width', 'Height', 'MinWidth', 'MinHeight', 'MaxWidth', 'MaxHeight', 'FlexBasis'] as const;
const NUMBERS = ['Flex', 'FlexGrow', 'FlexShrink', 'AspectRatio'] as const;
const EDGES = ['All', 'Left', 'Top', 'Right', 'Bottom', 'Start', 'End', 'Horizontal', 'Vertical'] as const;

const config = Yoga.Config.create();
config.setErrata(Yoga.ERRATA_ALL);
config.setPointScaleFactor(SCREEN.scale);

const lowerFirst = (name: string) => name[0]!.toLowerCase() + name.slice(1);
const isLength = (value: unknown): value is Length =>
  typeof value === 'number' || (typeof value === 'string' && /^-?[\d.]+%$/.test(value));

export const emptyNode = () => Yoga.Node.create(config);

/** The children that have a box of their own. */
export const boxedChildren = (view: View) =>
  isText(view) || isField(view) ? [] : view.children.filter((child) => !isRawText(child));

/** A view and all inside it, for Yoga. */
export function yogaNode(view: View): Node {
  const node = emptyNode();
  setWords(node, view);
  setLengths(node, view);
  if (view.name === 'RNCSafeAreaView') addInsets(node, view);
  if (isModal(view)) {
    node.setWidth(SCREEN.width);
    node.setHeight(SCREEN.height);
  }
  if (isText(view) || isField(view)) node.setMeasureFunc((room) => guessTextSize(view, room));
  boxedChildren(view).forEach((child, index) => node.insertChild(yogaNode(child), index));
  return node;
}

function setWords(node: Node, view: View): void {
  // 'space-between' is Yoga's `SpaceBetween`.
  function set<Value>(prop: string, values: Record<string, Value | string>, setter: (value: Value) => void) {
    const word = textProp(view, prop).replaceAll('-', '');
    const value = word && Object.entries(values).find(([name]) => name.toLowerCase() === word)?.[1];
    if (value !== undefined && typeof value !== 'string') setter.call(node, value);
  }
  set<FlexDirection>('flexDirection', FlexDirection, node.setFlexDirection);
  set<Justify>('justifyContent', Justify, node.setJustifyContent);
  set<Align>('alignItems', Align, node.setAlignItems);
  set<Align>('alignSelf', Align, node.setAlignSelf);
  set<Align>('alignContent', Align, node.setAlignContent);
  set<Wrap>('flexWrap', Wrap, node.setFlexWrap);
  set<Display>('display', Display, node.setDisplay);
  set<Overflow>('overflow', Overflow, node.setOverflow);
  set<PositionType>('position', PositionType, node.setPositionType);
}

function setLengths(node: Node, view: View): void {
  function set(prop: string, setter: (length: Length) => void): void {
    const value = view.props[prop];
    if (isLength(value)) setter(value);
  }
  for (const name of SIZES) set(lowerFirst(name), (length) => node[`set${name}`](length));
  for (const name of NUMBERS) set(lowerFirst(name), (value) => node[`set${name}`](Number(value)));
  for (const name of EDGES) {
    const [edge, side] = [Edge[name], name === 'All' ? '' : name];
    if (view.props[`margin${side}`] === 'auto') node.setMarginAuto(edge);
    set(`margin${side}`, (length) => node.setMargin(edge, length));
    set(`padding${side}`, (length) => node.setPadding(edge, length));
    set(`border${side}Width`, (width) => node.setBorder(edge, Number(width)));
    set(side.toLowerCase() || 'inset', (length) => node.setPosition(edge, length));
  }
  set('gap', (length) => node.setGap(Gutter.All, length));
  set('rowGap', (length) => node.setGap(Gutter.Row, length));
  set('columnGap', (length) => node.setGap(Gutter.Column, length));
}

function addInsets(node: Node, view: View): void {
  const edges: Record<string, unknown> = Object(view.props.edges);
  for (const [side, inset] of [
    ['Top', INSETS.top],
    ['Bottom', INSETS.bottom],
  ] as const) {
    const own =
      numberProp(view, `padding${side}`) ??
      numberProp(view, 'paddingVertical') ??
      numberProp(view, 'padding');
    if (edges[side.toLowerCase()] !== 'off') node.setPadding(Edge[side], inset + (own ?? 0));
  }
}

/** There is no font here: a Chinese character counts as a square, any other as a little over half of one. */
function guessTextSize(view: View, room: number) {
  const size = numberProp(view, 'fontSize') ?? 14;
  const limit = room > 0 ? room : Infinity;
  const widths = (textOf(view) || textProp(view, 'placeholder'))
    .split('\n')
    .map((line) => Array.from(line).reduce((sum, sign) => sum + (sign > '\u2000' ? size : size * 0.56), 0));
  const lines = widths.reduce((sum, width) => sum + Math.max(1, Math.ceil(width / limit - 0.01)), 0);
  return {
    width: Math.min(limit, Math.ceil(Math.max(...widths))),
    height:
      Math.min(lines, numberProp(view, 'numberOfLines') || Infinity) *
      (numberProp(view, 'lineHeight') ?? size * 1.35),
  };
}
