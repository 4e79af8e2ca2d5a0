import { financialRequest } from '../../core/finance/financialRequest';
import { isUuidText } from '../../core/ids';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import { accessContextPath } from '../../core/session/memberAccess';
import { is, type Shape } from '../../core/shape';

export interface PlanScope {
  token: string;
  accountId: string;
  communityId: string;
}

export interface PlanClientOptions {
  scope: PlanScope;
  /** False once the account, the session, the community, the screen or the foreground has changed. */
  current: () => boolean;
  request?: (path: string, options: ApiRequestOptions & { signal: AbortSignal }) => Promise<unknown>;
}

export const isUsableScope = ({ token, accountId, communityId }: PlanScope) =>
  token !== '' && isUuidText(accountId) && isUuidText(communityId);

/** The requests of one operation on a community's plan. Each is sent once, and its answer dropped if it's late. */
export function planConnection(options: PlanClientOptions, signal: AbortSignal, retired: () => Error) {
  const { scope, current, request = (path, init) => financialRequest(scope, path, init, current) } = options;
  const community = encodeURIComponent(scope.communityId);

  function active(): void {
    if (signal.aborted || !current()) throw retired();
  }

  async function send(path: string, body?: object): Promise<unknown> {
    active();
    const sent = body ? { method: 'POST', body: JSON.stringify(body) } : { method: 'GET' };
    const reply = await request(path, { ...sent, retryCount: 0, signal });
    active();
    return reply;
  }

  /** `idIs` says how strictly the ids in the access context are compared. */
  async function requireOwner(idIs: (id: string) => Shape<string>, refusal: () => Error): Promise<void> {
    const currentCommunity = is.record({
      communityId: idIs(scope.communityId),
      membershipRole: is.equal('owner'),
      status: is.equal('active'),
    });
    const access = await send(accessContextPath(scope.communityId));
    is.record({ userId: idIs(scope.accountId), currentCommunity }).require(access, refusal);
  }

  return { active, send, requireOwner, planPath: `/communities/${community}/plan` };
}
