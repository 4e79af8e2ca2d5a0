/*
 * Builds the plaza's list of approved posts, activities and courses, and renders its entries for a
 * reader. An entry keeps only the subject's type and id and the approval time; `plazaView` looks
 * the subject up again on each call, so titles, prices and counts are current. When the lookup
 * finds nothing to show, the view is null and the caller has to drop the entry.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { type Account, publisherView } from './accounts';
import { type Activities, isOnShow } from './activities';
import { badgesOf } from './badges';
import { chance } from './chance';
import { isCourseOnShow } from './courses';
import type { Courses } from './courses';
import { type Posts, postView } from './posts';
import { HOUR_MS, timeText } from './time';

export interface PlazaEntry {
  submissionId: string;
  subjectType: 'post' | 'activity' | 'course';
  subjectId: string;
  approvedAt: string;
}

/** What communities submitted to the plaza and a reviewer approved. */
function createPlaza(posts: Posts, activities: Activities, courses: Courses, now: number) {
  const entries = (subjectType: PlazaEntry['subjectType'], subjects: { id: string; createdAt: string }[]) =>
    subjects.map(({ id, createdAt }): PlazaEntry => {
      const age = now - Date.parse(createdAt);
      // The wait is a share of an hour, or of the subject's age if that is shorter, so that
      // nothing is approved after `now`. A post made 10 minutes ago with a chance of 0.5 was
      // approved 5 minutes ago.
      const waited = chance(`review of ${id}`) * Math.min(age, HOUR_MS);
      const approvedAt = timeText(now - age + waited);
      return { submissionId: idOf(`submission of ${id}`), subjectType, subjectId: id, approvedAt };
    });
  // Posts get in by a chance tied to their id, so the choice doesn't depend on their order.
  // Activities and courses get in if they are on show.
  const all = [
    ...entries(
      'post',
      posts.all.filter(({ id }) => chance(`submitted ${id}`) < 0.85),
    ),
    ...entries('activity', activities.all.filter(isOnShow)),
    ...entries('course', courses.all.filter(isCourseOnShow)),
  ].sort((a, b) => b.approvedAt.localeCompare(a.approvedAt));
  return {
    /** The entries, newest first. */
    all,
  };
}

/** An entry of the plaza; null when what it showed is gone. */
export function plazaView(world: World, entry: PlazaEntry, reader: Account) {
  const subject = plazaSubject(world, entry, reader);
  if (!subject) return null;
  const { publisherId, communityId, title, text, coverUrl, metadata } = subject;
  // Relies on the subject's community still existing; only the subject itself may be gone.
  const community = world.communities.byId(communityId)!;
  const { nickname } = publisherView(world, publisherId);
  return {
    ...entry,
    title,
    excerpt: text.replace(/\n+/g, '').slice(0, 200),
    publisher: { userId: publisherId, nickname },
    community: { id: communityId, name: community.name },
    metadata,
    badges: badgesOf(world, publisherId, communityId),
    href: `/${PATHS[entry.subjectType]}/${entry.subjectId}`,
    status: 'approved',
    coverUrl,
    publishedAt: entry.approvedAt,
  };
}

/**
 * Every subject type needs its path here, as `plazaView` builds the link from it.
 */
const PATHS = { post: 'posts', activity: 'activities', course: 'courses' };

/**
 * Brings the three kinds of subject into one shape, so that `plazaView` needs no cases of its own;
 * what differs goes into `metadata`.
 */
function plazaSubject(world: World, { subjectType, subjectId }: PlazaEntry, reader: Account) {
  if (subjectType === 'post') {
    const post = world.posts.byId(subjectId);
    if (!post) return null;
    const { communityId, authorId, title, body, attachments, paid } = post;
    const { likeCount, likedByMe, saveCount, savedByMe, commentCount } = postView(world, post, reader);
    // A free post gets no price fields at all, not even `isPaid: false`.
    const price = paid
      ? { isPaid: true, diamondAmount: paid.diamondAmount, priceMinor: paid.priceMinor }
      : {};
    const metadata = { likeCount, likedByMe, saveCount, savedByMe, commentCount, ...price };
    return {
      publisherId: authorId,
      communityId,
      title,
      text: body,
      coverUrl: attachments.find(({ kind }) => kind === 'image')?.publicUrl,
      metadata,
    };
  }
  if (subjectType === 'activity') {
    const activity = world.activities.byId(subjectId);
    // Tested again here because an activity can go off show after its entry was made.
    if (!activity || !isOnShow(activity)) return null;
    const { communityId, organizerUserId, title, description, coverUrl, tickets } = activity;
    const prices = tickets.map(({ priceMinor }) => priceMinor);
    // Tickets at 5000 and 8000 give that range; a single ticket gives the same price twice.
    const metadata = { minPriceMinor: Math.min(...prices), maxPriceMinor: Math.max(...prices) };
    return { publisherId: organizerUserId, communityId, title, text: description, coverUrl, metadata };
  }
  // What is neither a post nor an activity is a course.
  const course = world.courses.byId(subjectId);
  if (!course) return null;
  const { communityId, ownerUserId, title, description, coverUrl, priceMinor } = course;
  return {
    publisherId: ownerUserId,
    communityId,
    title,
    text: description,
    coverUrl,
    metadata: { priceMinor },
  };
}

declare module '../world' {
  interface World {
    plaza: ReturnType<typeof createPlaza>;
  }
}

// The world's start serves as `now`, so the approval times are fixed once, when the plaza is
// created.
addToWorld('plaza', ({ posts, activities, courses, startedAt }) =>
  createPlaza(posts, activities, courses, startedAt),
);
