/** React's own record of a component, as far as it's read here. */
export interface Fiber {
  type: unknown;
  return: Fiber | null;
  memoizedProps: Record<string, unknown> | null;
  stateNode: {
    canonical?: {
      currentProps: { style?: unknown; keyboardShouldPersistTaps?: unknown };
      viewConfig: { validAttributes: { style?: Record<string, unknown> } };
    };
  };
}

/** A native view. Its styles stand among its props. A change makes a new one with the same tag. */
export interface View {
  tag: number;
  name: string;
  props: Record<string, unknown>;
  children: View[];
  fiber: Fiber;
}

export const isText = ({ name }: View) => name === 'RCTText' || name === 'RCTVirtualText';
export const isRawText = ({ name }: View) => name === 'RCTRawText';
export const isField = ({ name }: View) => name === 'AndroidTextInput';
export const isModal = ({ name }: View) => name === 'RCTModalHostView';

export function textProp({ props }: View, name: string): string {
  return typeof props[name] === 'string' ? props[name] : '';
}

export function numberProp({ props }: View, name: string): number | undefined {
  return typeof props[name] === 'number' ? props[name] : undefined;
}

export function textOf(view: View): string {
  return isRawText(view) || isField(view) ? textProp(view, 'text') : view.children.map(textOf).join('');
}
