import { type ComponentType, createElement, use, useLayoutEffect } from 'react';

import { type ScreenTable, screenTable, type TableArguments } from './screenTable';

type TableName = keyof TableArguments;
type AnyComponent = ComponentType<object>;

const loaded: { [Name in TableName]?: AnyComponent } = {};
const loading: { [Name in TableName]?: Promise<AnyComponent> } = {};

interface LoadedScreenProps<Name extends TableName> {
  name: Name;
  given: TableArguments[Name];
}

/** A component of the table, as soon as its code is there. Nothing, while nobody has built it. */
export function LoadedScreen<Name extends TableName>({ name, given }: LoadedScreenProps<Name>) {
  if (!isBuilt(name)) return null;
  return createElement(loaded[name] ?? use(loadScreen(name)), given);
}

export function isBuilt(name: TableName): boolean {
  return screenTable[name] !== undefined;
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
  const load: ScreenTable[TableName] = screenTable[name];
  try {
    const area = (await load?.()) as Record<string, AnyComponent> | undefined;
    return (loaded[name] = area?.[name] as AnyComponent);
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
