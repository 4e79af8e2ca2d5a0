import type { Device } from '../device';
import { type Box, layOut, withParents } from './layOut';
import { type Fiber, isModal, type View } from './view';
import { viewFaults } from './viewFaults';

type Props = View['props'];
type Dispatch = (fiber: Fiber, type: string, event: object) => void;
type Measured = (...numbers: number[]) => void;

const [DEFAULT, DISCRETE, CONTINUOUS, IDLE] = [0, 1, 2, 3];
const nothing = () => {};

export type Views = ReturnType<typeof createViews>;

/** The native side of React Native's renderer: it keeps the tree of views, checks it and lays it out. */
export function createViews({ emit, engine, faults, changed }: Device) {
  const checked = new WeakSet<View>();
  const scrolled = new Map<number, number>();
  const toldLayouts = new Map<number, string>();
  const posted: string[] = [];
  let tree: View[] = [];
  let laidOut: Map<number, Box> | undefined;
  let dispatch: Dispatch = nothing;
  let priority = DEFAULT;
  let focused: View | undefined;
  let hasWindowFocus = true;
  /** The field that has told of a letter, until the app has answered. */
  let typedIn: number | undefined;

  const boxes = () => (laidOut ??= layOut(tree, scrolled));
  const boxOf = (view: View) => boxes().get(view.tag);

  function send(view: View, type: string, event: object = {}): void {
    priority = /Layout|Scroll/.test(type) ? DEFAULT : DISCRETE;
    if (type === 'topChange') {
      typedIn = view.tag;
      engine.after(0, () => (typedIn = undefined));
    }
    engine.enter(() => dispatch(view.fiber, type, { target: view.tag, ...event }));
    priority = DEFAULT;
    changed();
  }

  function check(view: View): void {
    if (checked.has(view)) return;
    checked.add(view);
    for (const fault of viewFaults(view)) faults.add(fault);
    view.children.forEach(check);
  }

  function tellLayouts(): void {
    for (const { view, x, y, width, height } of boxes().values()) {
      const layout = { x, y, width, height };
      if (!view.props.onLayout || toldLayouts.get(view.tag) === JSON.stringify(layout)) continue;
      toldLayouts.set(view.tag, JSON.stringify(layout));
      send(view, 'topLayout', { layout });
    }
    // Android scrolls back to the end of a content that has become shorter.
    for (const [tag, y] of scrolled) {
      const { frame, content } = partsOfScroller(tag);
      if (frame?.height && content && y > Math.max(0, content.height - frame.height)) scroll(frame.view, y);
    }
  }

  /** A modal is a window of its own, and takes the focus from the app's. */
  function tellFocus(): void {
    const isInFront = !Array.from(boxes().values()).some(({ view }) => isModal(view));
    if (isInFront === hasWindowFocus) return;
    hasWindowFocus = isInFront;
    emit('appStateFocusChange', isInFront);
  }

  function partsOfScroller(tag: number) {
    const frame = boxes().get(tag);
    const inner = frame?.view.children.at(-1);
    return { frame, content: inner && boxOf(inner) };
  }

  function scroll(view: View, wanted: number): void {
    const { frame, content } = partsOfScroller(view.tag);
    if (!frame || !content) return;
    const y = Math.max(0, Math.min(wanted, content.height - frame.height));
    scrolled.set(view.tag, y);
    laidOut = undefined;
    send(view, 'topScroll', {
      contentOffset: { x: 0, y },
      contentSize: { width: content.width, height: content.height },
      layoutMeasurement: { width: frame.width, height: frame.height },
      velocity: { x: 0, y: 0 },
    });
  }

  function focus(view: View | undefined): void {
    if (focused?.tag === view?.tag) return;
    if (focused) send(focused, 'topBlur');
    focused = view;
    if (view) send(view, 'topFocus');
  }

  function obey(view: View, command: string, given: unknown[]): void {
    if (command === 'scrollTo') scroll(view, Number(given[1]));
    if (command === 'scrollToEnd') scroll(view, Infinity);
    if (command === 'postMessage') posted.push(String(given[0]));
    if (command === 'focus') focus(view);
    if (command === 'blur' && focused?.tag === view.tag) focus(undefined);
  }

  function rectangleOf(view: View): number[] {
    const box = boxOf(view);
    return box ? [box.left, box.top, box.width, box.height] : [0, 0, 0, 0];
  }

  const measures = {
    getBoundingClientRect: rectangleOf,
    measureInWindow: (view: View, done: Measured) => done(...rectangleOf(view)),
    measure(view: View, done: Measured) {
      const { x = 0, y = 0, width = 0, height = 0, left = 0, top = 0 } = boxOf(view) ?? {};
      done(x, y, width, height, left, top);
    },
    measureLayout(view: View, around: View, fail: () => void, done: Measured) {
      const line = withParents(boxOf(view));
      const depth = line.findIndex((box) => box.view.tag === around.tag);
      if (depth < 0) return fail();
      const sum = (axis: 'x' | 'y') => line.slice(0, depth).reduce((total, box) => total + box[axis], 0);
      done(sum('x'), sum('y'), line[0]!.width, line[0]!.height);
    },
    setNativeProps: nothing,
  };

  const clone = (view: View, children: View[], changes?: Props): View => ({
    ...view,
    children,
    props: { ...view.props, ...changes },
  });

  return {
    boxes: () => [...boxes().values()],
    hasFocus: () => focused !== undefined,
    /** What the app has posted to its web views. */
    posted,
    focus,
    scroll,
    send,
    /** The global `nativeFabricUIManager`. */
    manager: {
      ...measures,
      createNode: (tag: number, name: string, _root: number, props: Props | null, fiber: Fiber): View => ({
        tag,
        name,
        props: props ?? {},
        children: [],
        fiber,
      }),
      cloneNodeWithNewChildren: (view: View) => clone(view, []),
      cloneNodeWithNewProps: (view: View, changes: Props) => clone(view, [...view.children], changes),
      cloneNodeWithNewChildrenAndProps: (view: View, changes: Props) => clone(view, [], changes),
      appendChild: (view: View, child: View) => view.children.push(child),
      createChildSet: (): View[] => [],
      appendChildToSet: (set: View[], child: View) => set.push(child),
      completeRoot(_root: number, set: View[]) {
        tree = set;
        laidOut = undefined;
        tree.forEach(check);
        changed();
        engine.after(0, tellLayouts);
        engine.after(0, tellFocus);
      },
      registerEventHandler: (handler: Dispatch) => (dispatch = handler),
      dispatchCommand(view: View, command: string, given: unknown[]) {
        // A keyboard that still composes the letters would write them once more behind these.
        const text = command === 'setTextAndSelection' && view.tag === typedIn && given[1];
        if (typeof text === 'string' && text !== '')
          faults.add(`what is typed is replaced at once, by '${text}'`);
        engine.after(0, () => obey(view, command, given));
      },
      findShadowNodeByTag_DEPRECATED: (tag: number) => boxes().get(tag)?.view,
      setIsJSResponder: nothing,
      sendAccessibilityEvent: nothing,
      configureNextLayoutAnimation: nothing,
      unstable_DefaultEventPriority: DEFAULT,
      unstable_DiscreteEventPriority: DISCRETE,
      unstable_ContinuousEventPriority: CONTINUOUS,
      unstable_IdleEventPriority: IDLE,
      unstable_getCurrentEventPriority: () => priority,
    },
    /** The native module behind the methods of a ref. */
    dom: {
      ...measures,
      linkRootNode: (tag: number) => ({ tag }),
      isConnected: (view: View) => boxOf(view) !== undefined,
    },
  };
}
