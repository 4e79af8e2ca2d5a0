/*
 * Checks whole growth replies before they reach a screen. For a list page, the paging envelope is
 * checked first, then the reader for the asked kind turns its items into display records, and last
 * their ids are compared. The settings reply has its own check, tied to the community that was
 * asked about.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { validateAndroidListPage } from '../../core/paging/listReply';
import { type Checked, is } from '../../core/shape';
import { readEvent, readOwnEvent, readPeriod, readReward } from './contributionRecords';
import type { GrowthListKind } from './growthLists';
import { bps, type GrowthRecordReader, type GrowthViewer, incomplete, time } from './growthRecord';
import { readBinding, readCreationCode, readPromoter, readPromotionOrder } from './promotionRecords';
import { readBatch, readCode, readRedemption } from './redemptionRecords';

const config = is.record({
  promotionEnabled: is.boolean,
  promotionBps: bps,
  contributionEnabled: is.boolean,
  contributionBps: bps,
  publicRule: is.string,
  effectiveAt: time,
});
export type GrowthConfigRecord = Checked<typeof config>;

/**
 * Two passes over the same reply: the first ties it to the community and checks `updatedAt`, the
 * second picks the fields that are returned. `effectiveAt` comes back as display text, not as a
 * date.
 */
export function readGrowthConfig(reply: unknown, communityId: string): GrowthConfigRecord {
  is.record({ communityId: is.equal(communityId), updatedAt: time }).require(reply, incomplete);
  return config.require(reply, incomplete);
}

export const GROWTH_READERS: Record<GrowthListKind, GrowthRecordReader> = {
  promoters: readPromoter,
  bindings: readBinding,
  orders: readPromotionOrder,
  periods: readPeriod,
  events: readEvent,
  personalEvents: readOwnEvent,
  rewards: readReward,
  creationCodes: readCreationCode,
  batches: readBatch,
  codes: readCode,
  redemptions: readRedemption,
};

/** One item that is wrong refuses its whole page. */
export function readGrowthPage(
  reply: unknown,
  asked: { kind: GrowthListKind; page: number; pageSize: number },
  viewer: GrowthViewer,
) {
  const page = validateAndroidListPage(reply, asked.page);
  // The reply must echo the request: an answer for page 1 is refused when page 2 was asked for. A
  // bare array carries no page numbers to compare.
  if (Array.isArray(page) || page.page !== asked.page || page.pageSize !== asked.pageSize) throw incomplete();
  const items = page.items.map((item) => GROWTH_READERS[asked.kind](item, viewer));
  // Compares the ids that the readers chose, which for promotion orders is `orderId`.
  if (!haveDistinctIds(items)) throw incomplete();
  return { ...page, items };
}
