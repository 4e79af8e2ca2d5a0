export interface RequestScope {
  accountId: string;
  /** The session token. */
  sessionKey: string;
  /** Empty while no community is known. */
  communityId: string;
  /** "pending" until the access context has arrived. */
  contextVersion: string;
}

export type ScopeTicket<S extends RequestScope = RequestScope> = S & { readonly generation: number };

function sameScope(left: RequestScope, right: RequestScope): boolean {
  return (
    left.accountId === right.accountId &&
    left.sessionKey === right.sessionKey &&
    left.communityId === right.communityId &&
    left.contextVersion === right.contextVersion
  );
}

/** One stream of requests: only the latest request may act, and only in the scope it was made for. */
export class RequestScopeGuard {
  generation = 0;
  current: RequestScope | null = null;

  begin<S extends RequestScope>(scope: S): ScopeTicket<S> {
    this.generation += 1;
    this.current = { ...scope };
    return { ...scope, generation: this.generation };
  }

  /** Goes on under a scope that became known meanwhile; null when the ticket is stale. */
  refine<S extends RequestScope>(ticket: ScopeTicket, scope: S): ScopeTicket<S> | null {
    if (!this.isCurrent(ticket, ticket)) return null;
    this.current = { ...scope };
    return { ...scope, generation: ticket.generation };
  }

  invalidate(): void {
    this.generation += 1;
    this.current = null;
  }

  isCurrent(ticket: ScopeTicket, presentScope: RequestScope): boolean {
    return (
      ticket.generation === this.generation &&
      this.current !== null &&
      sameScope(ticket, this.current) &&
      sameScope(ticket, presentScope)
    );
  }
}
