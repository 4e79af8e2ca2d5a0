import { type ComponentType, createElement, use, useLayoutEffect } from 'react';

import { screenTable, type TableArguments } from './screenTable';

type TableName = keyof TableArguments;
type AnyComponent = ComponentType<object>;

const loaded: { [Name in TableName]?: AnyComponent } = {};
const loading: { [Name in TableName]?: Promise<AnyComponent> } = {};

interface LoadedScreenProps<Name extends TableName> {
  name: Name;
  given: TableArguments[Name];
}

/** A component of the table, as soon as its code is there. */
export function LoadedScreen<Name extends TableName>({ name, given }: LoadedScreenProps<Name>) {
  return createElement(loaded[name] ?? use(loadScreen(name)), given);
}

export function isLoaded(name: TableName): boolean {
  return loaded[name] !== undefined;
}

/** Loads the code of a screen, also ahead of its first drawing. */
export function loadScreen(name: TableName): Promise<AnyComponent> {
  return (loading[name] ??= fetchScreen(name));
}

/** A failed load stays failed until the user asks for another try. */
export function forgetFailedScreens(): void {
  for (const name of Object.keys(loading) as TableName[]) if (!loaded[name]) delete loading[name];
}

async function fetchScreen(name: TableName): Promise<AnyComponent> {
  try {
    const area = (await screenTable[name]()) as Record<string, AnyComponent>;
    return (loaded[name] = area[name] as AnyComponent);
  } catch (error) {
    return () => <LoadFailure error={error} />;
  }
}

/** Fails once it's on show: what fails while React draws ahead, React draws again and reports by itself. */
function LoadFailure({ error }: { error: unknown }) {
  useLayoutEffect(() => {
    throw error;
  });
  return null;
}
