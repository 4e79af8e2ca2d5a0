import { recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import {
  type FullSandboxAcceptance,
  requireSandboxAcceptance,
} from '../../core/release/useOptionalFullSandboxAcceptance';
import type { HomeCommunity } from './homeCommunity';
import { type CheckoutMeans, startMembershipCheckout } from './membershipCheckout';

const FEN_PER_DIAMOND = 50;

const sentences = new Map<unknown, string>([
  ['joined', '已加入社群'],
  ['already_member', '你已经是社群成员'],
]);

export interface JoinMeans extends CheckoutMeans {
  /** Without it nothing that costs money is joined, in play or in earnest. */
  acceptanceSandbox: boolean;
  acceptance: FullSandboxAcceptance | null;
  hasAgreed: boolean;
}

export interface JoinResult {
  message: string;
  /** A simulated membership exists on this page alone. */
  membership?: 'real' | 'simulated';
}

type Joinable = Pick<HomeCommunity, 'id' | 'name' | 'joinFeeMinor'>;

function simulateJoin({ name, joinFeeMinor }: Joinable, means: JoinMeans): JoinResult {
  if (!means.acceptanceSandbox)
    return { message: '当前 TestFlight 候选版本暂未开放付费加入，且不会创建订单' };
  if (!means.hasAgreed) throw new UserInputError('购买社群会员前，请先同意社群加入协议');
  const message = requireSandboxAcceptance(means.acceptance).recordPurchase({
    title: name || '社群会员',
    subjectType: 'community',
    paidDiamondCost: Math.ceil(joinFeeMinor / FEN_PER_DIAMOND),
  });
  return { message, membership: 'simulated' };
}

/** The join of a home that has no membership section. */
export async function builtInJoin(community: Joinable, means: JoinMeans): Promise<JoinResult> {
  if (community.joinFeeMinor > 0) return simulateJoin(community, means);
  const path = `/communities/${encodeURIComponent(community.id)}/join`;
  const { outcome } = recordOf(await means.request(path, { method: 'POST' }, means.token));
  const message = sentences.get(outcome);
  if (message) return { message, membership: 'real' };
  if (outcome === 'checkout_required' && means.acceptanceSandbox) {
    return { message: await startMembershipCheckout(community.id, means) };
  }
  // Whatever else the server answers, nobody has joined.
  throw new Error('当前候选版本未开放付费加入，且不会创建订单');
}
