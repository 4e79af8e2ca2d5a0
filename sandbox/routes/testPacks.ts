/*
 * Answers both addresses with the same store packs, giving packId and productId the names id and
 * iosProductId and marking each pack as active.
 */
import { openRoutes } from '../route';
import { STORE_PACKS } from '../world/appStore';

const testPacks = () =>
  STORE_PACKS.map(({ packId, productId, ...pack }) => ({
    ...pack,
    id: packId,
    iosProductId: productId,
    active: true,
    developmentDefault: false,
    storeEnvironment: 'sandbox',
  }));

/** The diamond packs of the App Store's own sandbox. */
export const testPackRoutes = openRoutes({
  'GET /diamond-packs': testPacks,
  'GET /apple-account-sandbox/diamond-packs': testPacks,
});
