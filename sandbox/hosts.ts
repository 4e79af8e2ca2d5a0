import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';

/** The base of the sandbox's own pages and controls. They are no requests of the client and aren't logged. */
export const SANDBOX_BASE = `${PRODUCTION_WEB_ORIGIN}/sandbox`;
