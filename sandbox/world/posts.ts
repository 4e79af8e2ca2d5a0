import { idOf } from '../ids';
import { onFirstUse } from '../onFirstUse';
import { pictureUrl } from '../pictures/pictureUrl';
import type { createAccounts } from './accounts';
import { chance, pastTime, pick } from './chance';
import type { Communities, Community } from './communities';
import { createReactions, reactionCount, type Reactions } from './reactions';
import { type Piece, textLines } from './readText';

export interface Post {
  id: string;
  communityId: string;
  authorId: string;
  title: string;
  body: string;
  contentColumn: string;
  featured: boolean;
  createdAt: string;
  likes: Reactions;
  saves: Reactions;
  attachments: PublicAttachment[];
  paid: PaidPart | null;
}

export interface PublicAttachment {
  id: string;
  kind: 'image';
  fileName: string;
  mimeType: string;
  byteSize: number;
  status: 'ready';
  publicUrl: string;
  visibility: 'preview';
}

export interface PaidPart {
  offerId: string;
  diamondAmount: number;
  priceMinor: number;
  protectedBody: string;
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

type Accounts = ReturnType<typeof createAccounts>;

export function createPosts(accounts: Accounts, communities: Communities, now: number) {
  const all: Post[] = [];
  const comments = new Map<string, () => Comment[]>();
  for (const community of communities.all) {
    const { posts, replies } = communities.textOf(community);
    for (const piece of posts) {
      const post = createPost(piece, community, accounts, now);
      all.push(post);
      comments.set(
        post.id,
        onFirstUse(() => createComments(piece, post, community, replies, accounts, now)),
      );
    }
  }
  const byId = new Map(all.map((post) => [post.id, post]));
  return {
    /** In no particular order. */
    all,
    byId: (id: string) => byId.get(id) ?? null,
    titled: (title: string) => all.find((post) => post.title === title)!,
    /** Newest first. */
    of: (communityId: string) =>
      all
        .filter((post) => post.communityId === communityId)
        .sort((a, b) => b.createdAt.localeCompare(a.createdAt)),
    add(post: Post): void {
      all.push(post);
      byId.set(post.id, post);
      comments.set(
        post.id,
        onFirstUse(() => []),
      );
    },
    /** Oldest first; add to it in place. */
    commentsOf: (postId: string): Comment[] => comments.get(postId)?.() ?? [],
  };
}

function createPost(piece: Piece, community: Community, accounts: Accounts, now: number): Post {
  const { title, facts, body, protectedBody } = piece;
  const [author = '', ...more] = facts;
  const name = `post ${title}`;
  const diamonds = Number.parseInt(more.find((fact) => fact.endsWith('钻石')) ?? '0', 10);
  const [kind = '', pictures = '0'] = (more.find((fact) => fact.startsWith('图 ')) ?? '').slice(2).split(' ');
  const featured = more.includes('精华');
  // Few are read by everyone.
  const share = chance(`readers of ${name}`);
  const readers = Math.min(community.otherMembers, 5000) * (featured ? 0.3 + share / 2 : share ** 4);
  return {
    id: idOf(name),
    communityId: community.id,
    authorId: accounts.named(author).id,
    title,
    body,
    contentColumn: more.find((fact) => community.contentColumns.includes(fact)) ?? '',
    featured,
    createdAt: new Date(pastTime(name, now, 120)).toISOString(),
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
          priceMinor: diamonds * 10,
          protectedBody,
        }
      : null,
  };
}

/** Those written for this post, then some of what people here say under any. */
function createComments(
  piece: Piece,
  post: Post,
  community: Community,
  replies: readonly string[],
  accounts: Accounts,
  now: number,
): Comment[] {
  const interest = Math.log2(1 + reactionCount(post.likes)) * chance(`talk under ${post.title}`);
  const chosen = [...replies, ...textLines('replies')]
    .map((body) => ({ body, order: chance(`${body} under ${post.title}`) }))
    .sort((a, b) => a.order - b.order)
    .slice(0, piece.facts.includes('热议') ? 80 : Math.round(interest));
  const written = [
    ...piece.comments.map((comment) => ({ ...comment, authorId: accounts.named(comment.by).id })),
    ...chosen.map(({ body }) => ({
      body,
      isAnswer: false,
      authorId: pick(`who says ${body} under ${post.title}`, community.members).accountId,
    })),
  ];
  const age = now - Date.parse(post.createdAt);
  const comments: Comment[] = [];
  for (const [i, { body, isAnswer, authorId }] of written.entries()) {
    const question = comments.findLast(({ parentCommentId }) => !parentCommentId);
    comments.push({
      id: idOf(`comment ${i} of ${post.title}`),
      postId: post.id,
      parentCommentId: isAnswer && question ? question.id : null,
      authorId,
      body,
      createdAt: new Date(now - age * (1 - (i + 1) / (written.length + 1)) ** 2).toISOString(),
      pinned: false,
    });
  }
  return comments;
}
