import type { World } from '../../../sandbox/world';

export const DECIDE = 'POST /refunds/{id}/owner-decisions/{key}';
export const LOOK_UP = 'GET /refunds/{id}/owner-decisions/{key}';
export const REVIEW = 'GET /refunds/{id}/owner-review';

/** The refunds that wait for the reading club, in the order of its queue. */
export const waitingRefunds = ({ refunds, communities }: World) =>
  refunds.ofCommunity(communities.reading.id).filter(({ status }) => status === 'owner_review');
