import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import type { Route } from './route';
import { accountRoutes } from './routes/account';

export interface Host {
  /** Every address that begins with it belongs to this host. */
  base: string;
  routes: Route[];
}

/** All that the sandbox answers, by host. A new area adds its table here. */
export const hosts: Record<'api' | 'web', Host> = {
  api: { base: PRODUCTION_API_BASE, routes: [...accountRoutes] },
  web: { base: PRODUCTION_WEB_ORIGIN, routes: [] },
};
