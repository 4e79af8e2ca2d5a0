/*
 * Gives a panel its tools for one stay: a test that the stay still holds, a request sender, a
 * check of the member's rights, and a client for the binding. `authorize` has to come first,
 * because the context version it returns becomes part of the scope that `openClient` builds. They
 * all rest on the same `isCurrent`, so once `ended` fires or the ports are no longer current,
 * further steps fail with the panel's own stale error or the client's.
 */
import { RequestScopeGuard } from '../../../core/currentness/requestScopeGuard';
import { ONCE_AND_FRESH, scopedRequest } from '../../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import { isFilledText } from '../../../core/text';
import type { InvoicingPorts } from '../invoicingPorts';
import { UNVERSIONED_RIGHT } from '../setupRefusals';
import { InvoiceSellerBindingError } from './bindingError';
import {
  createInvoiceSellerBindingClient,
  type InvoiceSellerBindingOptions,
} from './createInvoiceSellerBindingClient';

interface VisitRules {
  /** Any one of these lets a member look. */
  capabilities: string[];
  stale: () => Error;
  forbidden: string;
}

type ClientRules = Pick<InvoiceSellerBindingOptions, 'request' | 'storage' | 'newKey' | 'writesEnabled'>;

/** What both panels of the binding need for one stay, which lasts until `ended` fires. */
export function createBindingVisit(ports: InvoicingPorts, ended: AbortSignal, rules: VisitRules) {
  const { accountId, communityId, token, request, apiUrl, now } = ports;
  const isCurrent = () => token !== '' && !ended.aborted && ports.isCurrent();
  function check(): void {
    if (!isCurrent()) throw rules.stale();
  }

  const send = scopedRequest({ request, token, check }, ONCE_AND_FRESH);

  /** A read inside the client leaves the report of an expired session to the client. */
  async function authorize({ insideClient = false } = {}) {
    const onSessionExpired = insideClient ? undefined : ports.onSessionExpired;
    const { contextVersion, capabilities } = await requireRight(
      scopedRequest({ request, token, check, onSessionExpired }, ONCE_AND_FRESH),
      ports,
      holdsActively(...rules.capabilities),
      () => new InvoiceSellerBindingError('permission', rules.forbidden, 403),
      { signal: ended },
    );
    // Callers compare this version with that of a later read to notice changed rights, which an
    // empty one couldn't show.
    if (!isFilledText(contextVersion)) throw new InvoiceSellerBindingError('invalid', UNVERSIONED_RIGHT);
    // Looking and applying are separate: someone let in by `finance.manage` alone can read the
    // binding but gets `canApply` false.
    return { contextVersion, canApply: capabilities.includes('merchant.open') };
  }

  function openClient(contextVersion: string, clientRules: ClientRules) {
    const guard = new RequestScopeGuard();
    const scope = guard.begin({ accountId, communityId, sessionKey: token, contextVersion });
    const client = createInvoiceSellerBindingClient({
      ...clientRules,
      apiUrl,
      now,
      scope,
      guard,
      // Null makes the client's own check throw, so the client stops together with the visit.
      currentScope: () => (isCurrent() ? scope : null),
      onSessionExpired: ports.onSessionExpired,
    });
    ended.addEventListener('abort', client.dispose);
    return client;
  }

  return { isCurrent, check, send, authorize, openClient };
}

export const switchedOff = (message: string) => new InvoiceSellerBindingError('disabled', message);
