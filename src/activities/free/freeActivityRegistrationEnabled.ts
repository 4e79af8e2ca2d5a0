import { PRODUCTION_API_BASE } from '../../core/settings';

/** The revision of the server that free registration was released against. */
export const freeActivityRegistrationBackendRevision = '6d1f0b7c93a24e58b0c7d2e41f9a8356c0e7b4d2';

export const withoutTrailingSlashes = (url: string): string => url.replace(/\/+$/, '');

/** Only the production server is known to refuse a free registration for a ticket that has got a price. */
export const freeActivityRegistrationEnabled = (apiUrl: string, environment = 'production'): boolean =>
  environment === 'production' && withoutTrailingSlashes(apiUrl) === PRODUCTION_API_BASE;
