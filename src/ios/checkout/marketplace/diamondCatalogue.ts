import { apiRequest } from '../../../core/api';
import { areDistinct, haveDistinctIds } from '../../../core/areDistinct';
import { isOneOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { appStore } from '../../../platform/appStore';
import { iosDiamondApiPrefix } from '../../store/diamondScopes';
import { isAppStoreProductId } from '../../store/storeValues';

const PACK_COUNT = 4;

const packOf = (environment: string) =>
  is.record({
    id: isFilledText,
    name: isFilledText,
    active: is.equal(true),
    developmentDefault: is.equal(false),
    storeEnvironment: is.equal(environment),
    iosProductId: isAppStoreProductId,
    priceMinor: is.integer(1),
    diamondAmount: is.integer(1),
  });

/** It keeps the further fields that the server sent. */
export type IOSDiamondPack = Checked<typeof packOf>;

export interface IOSDiamondMarketplaceContext {
  packs: readonly IOSDiamondPack[];
  /** The store's own price texts, by product id. */
  prices: ReadonlyMap<string, string>;
  /** Empty when the packs and all their prices are there. */
  error: string;
}

const isCatalogue = (reply: unknown, environment: string): reply is IOSDiamondPack[] =>
  is
    .list(packOf(environment), PACK_COUNT, PACK_COUNT)
    .where(haveDistinctIds)
    .where((packs) => areDistinct(packs.map(({ iosProductId }) => iosProductId)))
    .read(reply) !== null;

/** Exactly the four packs that the store sells, or none at all. */
export function validateIOSDiamondCatalogue(reply: unknown, environment = 'sandbox'): IOSDiamondPack[] {
  if (isOneOf(['sandbox', 'production'], environment) && isCatalogue(reply, environment)) return reply;
  throw new Error(
    environment === 'production'
      ? '正式 App Store 套餐目录未就绪，已停止购买'
      : 'Sandbox 套餐目录未就绪，已停止购买',
  );
}

/** The server's test packs with the store's prices. Null once nobody waits for them. */
export async function readMarketplace(
  isCurrent: () => boolean,
): Promise<IOSDiamondMarketplaceContext | null> {
  const reply = await apiRequest(`${iosDiamondApiPrefix()}/diamond-packs`);
  if (!isCurrent()) return null;
  const packs = validateIOSDiamondCatalogue(reply);
  const ids = packs.map(({ iosProductId }) => iosProductId);
  const prices = new Map<string, string>();
  for (const { id, displayPrice } of await appStore.products(ids, 'in-app')) {
    if (ids.includes(id) && displayPrice) prices.set(id, displayPrice);
  }
  const error = prices.size === PACK_COUNT ? '' : '部分商品尚未由 App Store 返回，请稍后重新进入';
  return { packs, prices, error };
}
