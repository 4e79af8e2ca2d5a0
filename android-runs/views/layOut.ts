import type { Node } from 'yoga-layout';

import { SCREEN } from '../device';
import { isModal, type View } from './view';
import { boxedChildren, emptyNode, yogaNode } from './yogaNode';

/** Where a view stands: `x` and `y` in its parent, `left` and `top` on the screen. */
export interface Box {
  view: View;
  parent?: Box;
  x: number;
  y: number;
  left: number;
  top: number;
  width: number;
  height: number;
}

/** The boxes by their views' tags, in the order of drawing. `scrolled` has the offsets of scroll views. */
export function layOut(views: View[], scrolled: Map<number, number>): Map<number, Box> {
  const boxes = new Map<number, Box>();

  function read(view: View, node: Node, parent?: Box): void {
    if (view.props.display === 'none') return;
    const { left: x, top: y, width, height } = node.getComputedLayout();
    const left = (parent?.left ?? 0) + x;
    const top = (parent ? parent.top - (scrolled.get(parent.view.tag) ?? 0) : 0) + y;
    // A modal is a window of its own.
    const place = isModal(view) ? { x: 0, y: 0, left: 0, top: 0 } : { x, y, left, top };
    const box = { view, parent, width, height, ...place };
    boxes.set(view.tag, box);
    boxedChildren(view).forEach((child, index) => read(child, node.getChild(index), box));
  }

  const root = emptyNode();
  views.forEach((view, index) => root.insertChild(yogaNode(view), index));
  root.calculateLayout(SCREEN.width, SCREEN.height);
  views.forEach((view, index) => read(view, root.getChild(index)));
  root.freeRecursive();
  return boxes;
}

/** A box and those around it, from the inside out. */
export const withParents = (box?: Box): Box[] => (box ? [box, ...withParents(box.parent)] : []);
