/*
 * Builds the posts of a world from the communities' texts and shapes posts and comments for a
 * reader. Each text piece becomes a post at once, while its comments are only prepared as a
 * function and made when `commentsOf` first asks for them. Views are computed afresh from the
 * world, so reactions, purchases and comments changed in place show up in the next one. What a
 * buyer pays for leaves `postView` only after `isUnlocked` has agreed.
 */
import { createEvent } from '../events';
import { idOf } from '../ids';
import { onFirstUse } from '../onFirstUse';
import { pictureUrl } from '../pictures/pictureUrl';
import { addToWorld, type World } from '../world';
import { type Account, type Accounts, publisherView } from './accounts';
import { badgesOf } from './badges';
import { chance, pick } from './chance';
import type { Communities, Community } from './communities';
import { paidFileView } from './paidFiles';
import { createReactions, reactionCount, type Reactions } from './reactions';
import { type Piece, textLines } from './readText';
import { recordsOf } from './records';
import { pastTime, timeText } from './time';
import { mayEditPost } from './unpublishedPosts';

export interface Post {
  id: string;
  communityId: string;
  authorId: string;
  title: string;
  body: string;
  contentColumn: string;
  featured: boolean;
  /** Stands first in the managers' list. */
  pinned?: boolean;
  createdAt: string;
  /** Absent until the post is edited. */
  updatedAt?: string;
  /** Only a post of `world.unpublishedPosts` has one. */
  status?: 'draft' | 'hidden';
  likes: Reactions;
  saves: Reactions;
  /**
   * Holds previews only; the files that buyers get are in `world.paidFiles`, so they can't slip
   * out with this list.
   */
  attachments: PublicAttachment[];
  paid: PaidPart | null;
}

export interface PublicAttachment {
  id: string;
  kind: 'image' | 'file';
  fileName: string;
  mimeType: string;
  byteSize: number;
  status: 'ready';
  publicUrl: string;
  visibility: 'preview';
}

/**
 * The offer's id changes with the price. Access doesn't depend on it, since `isUnlocked` compares
 * the post's id, so earlier buyers keep their access when the price changes.
 */
export interface PaidPart {
  offerId: string;
  diamondAmount: number;
  priceMinor: number;
  protectedBody: string;
}

/** A post that someone bought with diamonds. */
export interface PostPurchase {
  id: string;
  userId: string;
  postId: string;
  offerId: string;
  diamondAmount: number;
  status: 'paid' | 'revoked';
  paidAt: string;
}

export interface Comment {
  id: string;
  postId: string;
  parentCommentId: string | null;
  authorId: string;
  body: string;
  createdAt: string;
  pinned: boolean;
}

/** A member has paid diamonds for a post. */
export const postPurchased = createEvent<PostPurchase>();
export const commentAdded = createEvent<Comment>();

function createPosts(accounts: Accounts, communities: Communities, now: number) {
  // By post id. A post doesn't keep its text piece, so the function stored here holds on to what
  // its comments are made from.
  const talks = new Map<string, () => Comment[]>();
  const posts = recordsOf(
    communities.fromTexts('posts', (piece, community) => {
      const post = createPost(piece, community, accounts, now);
      const replies = communities.repliesIn(community);
      const talk = () => createComments(piece, post, community, replies, accounts, now);
      talks.set(post.id, onFirstUse(talk));
      return post;
    }),
  );
  // The methods are added to the records object itself. `newestOf` may sort in place because `of`
  // filters into a new array, which leaves the order of `all` alone.
  return Object.assign(posts, {
    /** A community's posts, newest first. */
    newestOf: (communityId: string) =>
      posts.of(communityId).sort((a, b) => b.createdAt.localeCompare(a.createdAt)),
    /** A post's comments, oldest first. Routes add to this list in place. */
    commentsOf(postId: string): Comment[] {
      // An unknown post gets a new array each time, so a comment pushed to it would be lost.
      if (!posts.byId(postId)) return [];
      // A post added while the world runs has no entry yet. Its empty list is stored under its id
      // so that the next call finds the comments added since.
      const talk = talks.get(postId) ?? onFirstUse((): Comment[] => []);
      talks.set(postId, talk);
      return talk();
    },
  });
}

export type Posts = ReturnType<typeof createPosts>;

function createPost(piece: Piece, community: Community, accounts: Accounts, now: number): Post {
  const { title, facts, body, protectedBody } = piece;
  // Only the author has a fixed place, the first. The other facts are recognised by their wording
  // and may stand in any order.
  const [author = '', ...more] = facts;
  const name = `post ${title}`;
  // '30钻石' parses to 30. Without such a fact the result is 0, which makes the post free.
  const diamonds = Number.parseInt(more.find((fact) => fact.endsWith('钻石')) ?? '0', 10);
  // '图 book 3' gives the kind 'book' and three pictures; without such a fact the count stays '0'
  // and the post has none.
  const [kind = '', pictures = '0'] = (more.find((fact) => fact.startsWith('图 ')) ?? '').slice(2).split(' ');
  const featured = more.includes('精华');
  // Only a few posts are read by everyone.
  const share = chance(`readers of ${name}`);
  // With 1000 other members and a share of 0.5, a featured post has 1000 × 0.55 = 550 readers and
  // another one 1000 × 0.0625 = 62.5. Of those, 30% become likes and 10% saves, rounded in
  // `createReactions`.
  const readers = Math.min(community.otherMembers, 5000) * (featured ? 0.3 + share / 2 : share ** 4);
  return {
    id: idOf(name),
    communityId: community.id,
    authorId: accounts.named(author).id,
    title,
    body,
    contentColumn: more.find((fact) => community.contentColumns.includes(fact)) ?? '',
    featured,
    pinned: more.includes('置顶'),
    createdAt: pastTime(name, now, 120),
    likes: createReactions(`likes of ${name}`, community, readers * 0.3),
    saves: createReactions(`saves of ${name}`, community, readers * 0.1),
    attachments: Array.from({ length: Number(pictures) }, (_, i) => ({
      id: idOf(`picture ${i} of ${name}`),
      kind: 'image',
      fileName: `${i + 1}.png`,
      mimeType: 'image/png',
      byteSize: 180_000 + Math.round(chance(`size ${i} of ${name}`) * 900_000),
      status: 'ready',
      publicUrl: pictureUrl(kind, `${title}${i + 1}`),
      visibility: 'preview',
    })),
    paid: diamonds
      ? {
          offerId: idOf(`offer of ${name}`),
          diamondAmount: diamonds,
          // A diamond costs one fen.
          priceMinor: diamonds,
          protectedBody,
        }
      : null,
  };
}

/** The comments written for this post, then some that the community's members write under any post. */
function createComments(
  piece: Piece,
  post: Post,
  community: Community,
  replies: readonly string[],
  accounts: Accounts,
  now: number,
): Comment[] {
  // Grows slowly with the likes: 63 likes give 6, times a chance of 0.5 makes 3 comments. A post
  // without likes gets none of the general replies, unless it is marked '热议', which takes up to 80
  // whatever its likes.
  const interest = Math.log2(1 + reactionCount(post.likes)) * chance(`talk under ${post.title}`);
  const chosen = [...replies, ...textLines('replies')]
    .map((body) => ({ body, order: chance(`${body} under ${post.title}`) }))
    .sort((a, b) => a.order - b.order)
    .slice(0, piece.facts.includes('热议') ? 80 : Math.round(interest));
  // The post's own comments come first and in their written order, because an answer finds its
  // question by position.
  const written = [
    ...piece.comments.map((comment) => ({ ...comment, authorId: accounts.named(comment.by).id })),
    ...chosen.map(({ body }) => ({
      body,
      isAnswer: false,
      authorId: pick(`who says ${body} under ${post.title}`, community.firstMembers).accountId,
    })),
  ];
  // The squared share puts comments closer together towards the present. With three comments under
  // a post 16 hours old, they are 9, 4 and 1 hours old. Dividing by one more than their number
  // keeps each later than the post and earlier than now, so the list is already oldest first.
  const age = now - Date.parse(post.createdAt);
  const comments: Comment[] = [];
  for (const [i, { body, isAnswer, authorId }] of written.entries()) {
    // Looks for the last comment that is no answer itself, so several answers in a row share one
    // parent and threads stay one level deep. An answer with no question before it becomes a
    // top-level comment.
    const question = comments.findLast(({ parentCommentId }) => !parentCommentId);
    comments.push({
      id: idOf(`comment ${i} of ${post.title}`),
      postId: post.id,
      parentCommentId: isAnswer && question ? question.id : null,
      authorId,
      body,
      createdAt: timeText(now - age * (1 - (i + 1) / (written.length + 1)) ** 2),
      pinned: false,
    });
  }
  return comments;
}

/** Whether the reader may edit the post, or has paid for it with diamonds or with money. */
export function isUnlocked(world: World, post: Post, reader: Account): boolean {
  // Only 'paid' counts in either list. A revoked purchase, or an order that a refund has marked as
  // refunded even in part, no longer unlocks the post.
  const { id } = post;
  return (
    mayEditPost(world, post, reader) ||
    world.postPurchases.some(
      (one) => one.postId === id && one.userId === reader.id && one.status === 'paid',
    ) ||
    world.payments.sales.some(
      ({ order }) => order.subjectId === id && order.buyerUserId === reader.id && order.status === 'paid',
    )
  );
}

/** A post as a reader sees it. */
export function postView(world: World, post: Post, reader: Account) {
  const { id, communityId, authorId, title, body, contentColumn, featured, createdAt, likes, saves } = post;
  const { paid, attachments } = post;
  // One result decides on both the text and the files. A locked post still shows its offer and
  // price, with null for the text and an empty file list.
  const unlocked = isUnlocked(world, post, reader);
  return {
    id,
    communityId,
    title,
    body,
    contentColumn,
    featured,
    createdAt,
    updatedAt: post.updatedAt ?? createdAt,
    publishedAt: post.status === 'draft' ? null : createdAt,
    status: post.status ?? 'published',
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
      attachments: unlocked ? world.paidFiles.filter(({ postId }) => postId === id).map(paidFileView) : [],
    },
    badges: badgesOf(world, authorId, communityId),
  };
}

/**
 * The author's id is taken out and replaced by the publisher's view; the stored comment stays as
 * it is.
 */
export function commentView(world: World, { authorId, ...comment }: Comment) {
  return { ...comment, author: publisherView(world, authorId) };
}

declare module '../world' {
  interface World {
    posts: Posts;
    postPurchases: PostPurchase[];
  }
}

addToWorld('posts', ({ accounts, communities, startedAt }) => createPosts(accounts, communities, startedAt));
addToWorld('postPurchases', () => []);
