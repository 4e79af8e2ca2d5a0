import Yoga, { Edge, type Node } from 'yoga-layout';

import { INSETS, SCREEN } from '../device';
import { isField, isModal, isRawText, isText, numberProp, textOf, textProp, type View } from './view';
import { setters } from './yogaStyles';

const config = Yoga.Config.create();
config.setErrata(Yoga.ERRATA_ALL);
config.setPointScaleFactor(SCREEN.scale);

export const emptyNode = () => Yoga.Node.create(config);

/** The children that have a box of their own. */
export const boxedChildren = (view: View) =>
  isText(view) || isField(view) ? [] : view.children.filter((child) => !isRawText(child));

/** A view and all inside it, for Yoga. */
export function yogaNode(view: View): Node {
  const node = emptyNode();
  for (const name in view.props) setters.get(name)?.(node, view.props[name]);
  if (view.name === 'RNCSafeAreaView') addInsets(node, view);
  if (isModal(view)) {
    node.setWidth(SCREEN.width);
    node.setHeight(SCREEN.height);
  }
  if (isText(view) || isField(view)) node.setMeasureFunc((room) => guessTextSize(view, room));
  boxedChildren(view).forEach((child, index) => node.insertChild(yogaNode(child), index));
  return node;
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
