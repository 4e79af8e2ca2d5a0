/*
 * Gives the refund queue, a draft and a review, all for the reading community.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';
import { waitingRefunds } from '../../src/merchant/testing/ownerRefunds';

export const places: StagePlaces = (world) => {
  const { id } = world.communities.reading;
  // The button's label holds a refund number, so it is read from the world. With no waiting
  // refund, building this table throws.
  const steps = [`准备审核 ${waitingRefunds(world)[0]!.refundNo}`];
  return {
    'verdicts-queue': { at: 'bench/refundDrafts', id, shows: /^待审核 \d+ 条/ },
    'verdicts-draft': { at: 'bench/refundDrafts', id, steps, shows: '保存本机审核资料' },
    'verdicts-review': {
      at: 'bench/refundReviews',
      id,
      open: true,
      steps,
      shows: '当前申请状态：等待社群审核',
    },
  };
};
