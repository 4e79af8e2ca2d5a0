import { cloneElement, Fragment, isValidElement, type ReactElement, type ReactNode } from 'react';

export type Row = ReactElement | string | number;

/** A page's children as the rows of a list: groups opened, each widget with a key that stays the same. */
export function androidVirtualizedRows(children: ReactNode): Row[] {
  const rows: Row[] = [];

  function add(node: ReactNode, path: readonly string[]): void {
    if (isValidElement<{ children?: ReactNode }>(node)) {
      if (node.type === Fragment) addAll(node.props.children, path);
      else rows.push(cloneElement(node, { key: JSON.stringify(path) }));
    } else if ((typeof node === 'string' && node) || typeof node === 'number') {
      rows.push(node);
    } else if (isGroup(node)) {
      addAll(node, path);
    }
  }

  function addAll(nodes: ReactNode, path: readonly string[]): void {
    const siblings = isGroup(nodes) ? Array.from(nodes) : [nodes];
    siblings.forEach((node, index) => {
      const ownKey = isValidElement(node) ? node.key : null;
      add(node, [...path, ownKey === null ? `#${index}` : `$${ownKey}`]);
    });
  }

  addAll(children, []);
  return rows;
}

function isGroup(node: ReactNode): node is Iterable<ReactNode> {
  return typeof node === 'object' && node !== null && Symbol.iterator in node;
}
