/*
 * Turns records of the world into the shapes that a reader gets, adding counts, names and badges
 * that the records don't hold. What a reader may see is settled here: the paid part of a post and
 * the articles of a course are held back unless they're open to them. The plaza works in two
 * steps: `plazaSubject` brings a post, an activity or a course into one common shape, and
 * `plazaView` wraps that in the entry. Nothing is stored, so a view shows the records as they are
 * at the call.
 */
import type { World } from '../world';
import type { Account } from './accounts';
import { type Activity, registrationCount } from './activities';
import { badgesOf } from './badges';
import { type Community, memberCount } from './communities';
import { type Course, type Lesson, lessonCount } from './courses';
import type { PlazaEntry } from './plaza';
import type { Post } from './posts';
import { reactionCount } from './reactions';

// What members see of a record, as the server sends it.

export function publisherView(world: World, accountId: string) {
  // The id stays even when the account is gone, and the name then says that the user has closed
  // it.
  return { id: accountId, nickname: world.accounts.byId(accountId)?.nickname ?? '已注销用户' };
}

/**
 * The status is fixed rather than read from the post, so this view is for published posts. The two
 * `ByMe` fields and the lock depend on the reader, so one reader's view can't be handed to
 * another.
 */
export function postView(world: World, post: Post, reader: Account) {
  const { id, communityId, authorId, title, body, contentColumn, featured, createdAt, likes, saves } = post;
  const { paid, attachments } = post;
  const isBought = world.postPurchases.some(
    (one) => one.postId === id && one.userId === reader.id && one.status === 'paid',
  );
  // Authors read their own paid part without buying it. A purchase counts only while its status is
  // `paid`. To others the price and the offer are still shown, with `protectedBody` null.
  const unlocked = authorId === reader.id || isBought;
  return {
    id,
    communityId,
    title,
    body,
    contentColumn,
    featured,
    createdAt,
    status: 'published',
    author: publisherView(world, authorId),
    likeCount: reactionCount(likes),
    likedByMe: likes.by.has(reader.id),
    saveCount: reactionCount(saves),
    savedByMe: saves.by.has(reader.id),
    commentCount: world.posts.commentsOf(id).length,
    attachments,
    paidContent: paid && {
      offerId: paid.offerId,
      priceMinor: paid.priceMinor,
      diamondAmount: paid.diamondAmount,
      unlocked,
      protectedBody: unlocked ? paid.protectedBody : null,
      attachments: [],
    },
    badges: badgesOf(world, authorId, communityId),
  };
}

/**
 * The fields are picked one by one, because the record holds its member list: only the number of
 * members goes out.
 */
export function communityView(world: World, community: Community) {
  const { id, numericId, name, description, status, planName, createdAt, contentColumns } = community;
  const { joinMode, joinFeeMinor, joinAgreement, members } = community;
  // The badges asked for are those of the owner, who is found by role among the members.
  const ownerId = members.find(({ role }) => role === 'owner')?.accountId ?? '';
  return {
    id,
    numericId,
    name,
    description,
    status,
    planName,
    createdAt,
    contentColumns,
    joinMode,
    joinFeeMinor,
    joinAgreement,
    memberCount: memberCount(community),
    badges: badgesOf(world, ownerId, id),
  };
}

/** Without the articles that the reader may not open. */
export function courseView(world: World, course: Course, mayOpen: (lesson: Lesson) => boolean = () => false) {
  // `articleBody` is taken out of a closed lesson altogether, not blanked. The check gets the
  // whole lesson, and without a check all lessons count as closed.
  const lessonView = ({ articleBody, ...lesson }: Lesson) =>
    mayOpen({ ...lesson, articleBody }) ? { ...lesson, articleBody } : lesson;
  // `chapters` has to come after the spread, or the course's own chapters would replace the
  // filtered ones and carry the articles along.
  return {
    ...course,
    chapters: course.chapters.map((chapter) => ({ ...chapter, lessons: chapter.lessons.map(lessonView) })),
    ownerNickname: publisherView(world, course.ownerUserId).nickname,
    lessonCount: lessonCount(course),
    badges: badgesOf(world, course.ownerUserId, course.communityId),
  };
}

/**
 * Here the whole activity is passed on, so a field added to it reaches the reader too.
 */
export function activityView(world: World, activity: Activity) {
  return {
    ...activity,
    registrationCount: registrationCount(activity),
    badges: badgesOf(world, activity.organizerUserId, activity.communityId),
  };
}

/** An entry of the plaza; null when what it showed is gone. */
export function plazaView(world: World, entry: PlazaEntry, reader: Account) {
  const subject = plazaSubject(world, entry, reader);
  // Entries outlive what they point to, so callers have to drop the nulls from a list.
  if (!subject) return null;
  const { publisherId, communityId, title, text, coverUrl, metadata } = subject;
  const community = world.communities.byId(communityId)!;
  const { nickname } = publisherView(world, publisherId);
  // The entry is spread first, so that the values below win. Line breaks in the excerpt are
  // removed without a space in their place, before the cut: two lines `早` and `安` become `早安`, and
  // the 200 count no breaks.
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
 * The keys are the subject types, so a new type needs its path here: an activity `a1` gets
 * `/activities/a1`.
 */
const PATHS = { post: 'posts', activity: 'activities', course: 'courses' };

function plazaSubject(world: World, { subjectType, subjectId }: PlazaEntry, reader: Account) {
  if (subjectType === 'post') {
    const post = world.posts.byId(subjectId);
    if (!post) return null;
    const { communityId, authorId, title, body, attachments, paid } = post;
    // Taken from the post's own view, so that the plaza and the post show the same counts. The
    // text below is the open `body`, never the paid part.
    const { likeCount, likedByMe, saveCount, savedByMe, commentCount } = postView(world, post, reader);
    // A free post gets no price fields at all, rather than `isPaid: false`.
    const price = paid
      ? { isPaid: true, diamondAmount: paid.diamondAmount, priceMinor: paid.priceMinor }
      : {};
    const metadata = { likeCount, likedByMe, saveCount, savedByMe, commentCount, ...price };
    return {
      publisherId: authorId,
      communityId,
      title,
      text: body,
      coverUrl: attachments[0]?.publicUrl,
      metadata,
    };
  }
  if (subjectType === 'activity') {
    const activity = world.activities.byId(subjectId);
    if (!activity) return null;
    const { communityId, organizerUserId, title, description, coverUrl, tickets } = activity;
    const prices = tickets.map(({ priceMinor }) => priceMinor);
    // Tickets at 3000 and 5000 give 3000 and 5000; a single ticket gives its price twice.
    const metadata = { minPriceMinor: Math.min(...prices), maxPriceMinor: Math.max(...prices) };
    return { publisherId: organizerUserId, communityId, title, text: description, coverUrl, metadata };
  }
  // Whatever is neither a post nor an activity is looked up as a course, so a new subject type
  // needs its own branch above.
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
