import { useLease } from '../core/currentness/useLease';
import { type Scope, useScoped } from '../core/currentness/useScoped';
import type { ApiRequestOptions } from '../core/request/apiClient';
import { useIOSRouteFocus } from '../ui/ios/routeContext';
import { openScreenRequest } from './openScreenRequest';

interface StayOptions {
  /** False while there is nothing to ask for. */
  wanted?: boolean;
  /** The options of all its requests, in the place of "send once". */
  fixed?: ApiRequestOptions;
}

/** A lease that also ends when the route loses its focus, with the requests that may be made under it. */
export function useStay(token: string, scope: Scope = [], { wanted = true, fixed }: StayOptions = {}) {
  const { focused } = useIOSRouteFocus();
  const lease = useLease([token, ...scope], { active: focused && wanted });
  return useScoped([lease], () => ({ ...lease, send: openScreenRequest({ token, ...lease }, fixed) }));
}
