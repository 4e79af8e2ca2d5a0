import { type ComponentType, createElement, lazy } from 'react';

import { type ScreenTable, screenTable, type TableArguments } from './screenTable';

type TableName = keyof TableArguments;

interface LoadedScreenProps<Name extends TableName> {
  name: Name;
  given: TableArguments[Name];
}

/** A component of the table; its code is loaded when it's first drawn. Nothing, while nobody has built it. */
export function LoadedScreen<Name extends TableName>({ name, given }: LoadedScreenProps<Name>) {
  const screen = componentOf(name);
  return screen && createElement(screen, given);
}

export function isBuilt(name: TableName): boolean {
  return screenTable[name] !== undefined;
}

const loaded: { [Name in TableName]?: ComponentType<object> } = {};

function componentOf(name: TableName): ComponentType<object> | null {
  const load: ScreenTable[TableName] = screenTable[name];
  if (!load) return null;
  return (loaded[name] ??= lazy(async () => {
    try {
      const area = (await load()) as Record<string, ComponentType<object>>;
      return { default: area[name] as ComponentType<object> };
    } catch (error) {
      // A lazy component never tries again; the next drawing makes a new one.
      delete loaded[name];
      throw error;
    }
  }));
}
