import { createRegistry } from '../registry';
import type { SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from './accounts';
import type { Offer, Sale } from './payments';

interface Goods {
  /**
   * Checks the request for an order, and says what it costs and what the buyer gets once it's paid. It changes
   * nothing: the app's question whether it may sell asks it too, with only `subjectId` and `communityId`.
   */
  offer(request: SandboxRequest<never, Account>, world: World): Offer;
  /** True for what is sold for diamonds too, such as a course. */
  virtual?: boolean;
  /** The reply to the request for an order, where it's more than `{ order }`. */
  view?(sale: Sale, world: World): unknown;
}

/** What `POST /orders` and `POST /commerce/app-orders` sell, by `subjectType`. Each area adds its own. */
export const goods = createRegistry<Goods>('kinds of goods');
