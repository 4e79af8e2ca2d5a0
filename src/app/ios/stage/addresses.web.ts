import { createRoute, isAppScreen, type Route } from '../../../navigation/routes';
import { iosPatternOf, iosScreenTable } from '../iosScreenTable';
import { benchTable } from './benchTable.web';

// The navigator knows only the app's screens, so the stage's own pages are ids of one of them.
const HOST = 'settings';
const MARK = 'stage:';

/** The addresses of all iOS screens and benches. */
export const stageIndex = (): string[] => [
  ...Object.keys(iosScreenTable),
  ...Object.keys(benchTable).map((name) => `bench/${name}`),
];

/** An address is what follows `#ios/`: 'index', 'ROUTE', 'ROUTE/ID', 'bench/NAME' or 'bench/NAME/ID'. */
export function routeAt(address: string): Route {
  const [first, entityId] = address.split('/');
  if (isAppScreen(first)) return createRoute(first, entityId);
  return { screen: HOST, entityId: MARK + address };
}

/** Null for a route of the app. A page that isn't a known bench is the index. */
export function stagePageOf({ screen, entityId }: Route): { bench?: string; entityId?: string } | null {
  if (screen !== HOST || !entityId?.startsWith(MARK)) return null;
  const [, bench = '', id] = entityId.split('/');
  return Object.hasOwn(benchTable, bench) ? { bench, entityId: id } : {};
}

/** The line of the index that a route shows; none for the index itself and for Android's screens. */
export function indexLineOf(route: Route): string | undefined {
  const page = stagePageOf(route);
  return page ? page.bench && `bench/${page.bench}` : iosPatternOf(route);
}
