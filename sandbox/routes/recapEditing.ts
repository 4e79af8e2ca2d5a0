/*
 * Reads and writes the recap of an activity for those who may manage it. Both routes pass
 * managedActivity first, and the write then checks the content, the activity's state and any
 * earlier recap. Each activity keeps a single recap, which later writes update in place.
 */
import { randomUUID } from 'node:crypto';

import { is } from '../../src/core/shape';
import { refuse, routes } from '../route';
import type { Recap } from '../world/recaps';
import { managedActivity } from './activityDrafts';

/**
 * The pattern wants https and rules out a question mark, so an address with a query string is
 * refused.
 */
const address = is.matching(/^https:\/\/[^?]+$/i);

const content = is.record({
  title: is.text(2, 160),
  body: is.text(1, 50_000),
  status: is.oneOf(['draft', 'published']),
  media: is.list(
    is.record({
      type: is.oneOf(['image', 'video']),
      url: address,
      posterUrl: is.optional(address),
      caption: is.text(0, 240),
    }),
    0,
    30,
  ),
});

/** How organisers write the recap of an activity. */
export const recapEditingRoutes = routes({
  'GET /activities/{id}/recap/manage': ({ params, account }, world) =>
    world.recaps.of(managedActivity(world, params.id, account).id),

  'PUT /activities/{id}/recap': ({ params, account, body }, world) => {
    const { id, status, endsAt } = managedActivity(world, params.id, account);
    const { media, ...text } = content.require(body, () => refuse(400, 'VALIDATION_ERROR', '回顾内容无效'));
    // An activity counts as held once its end has passed, or earlier if its status says so.
    const hasHappened = Date.parse(endsAt) <= world.now() || status === 'ongoing' || status === 'completed';
    // A cancelled activity refuses drafts as well, while one still to come refuses only
    // publication.
    if (status === 'cancelled' || (text.status === 'published' && !hasHappened)) {
      throw refuse(409, 'ACTIVITY_STATUS_CONFLICT', '当前活动不能发布回顾');
    }
    const earlier = world.recaps.of(id);
    const now = world.timestamp();
    // Publishing again keeps the first publication time. Going back to draft clears it, so the
    // next publication gets a new one. Media get new ids on each write and are numbered from 0 in
    // the order sent.
    const recap: Recap = {
      ...text,
      activityId: id,
      authorUserId: account.id,
      publishedAt: text.status === 'published' ? (earlier?.publishedAt ?? now) : null,
      createdAt: earlier?.createdAt ?? now,
      updatedAt: now,
      media: media.map((item, sortOrder) => ({ id: randomUUID(), sortOrder, posterUrl: null, ...item })),
    };
    if (earlier) Object.assign(earlier, recap);
    else world.recaps.all.push(recap);
    return recap;
  },
});
