// Who is told of what happens in the world, and where each notification leads.
import { yuanText } from '../../src/core/money';
import type { World } from '../world';
import { publisherView } from './accounts';
import { courseRefundDecided } from './courseRefunds';
import { feedbackAnswered } from './feedback';
import { courseGranted } from './learning';
import { joinApplicationReviewed, joinApplicationSubmitted } from './membership';
import type { News } from './news';
import { type BusinessOrder, orderPaid } from './payments';
import { commentAdded, postPurchased } from './posts';
import { refundChanged, type RefundStatus } from './refunds';
import { registrationChanged, type RegistrationStatus } from './registrations';
import { hasBlockBetween } from './safety';

// A comment can concern two people: the author of the comment it answers, and the author of the
// post.
commentAdded.on(({ postId, parentCommentId, authorId, body }, world) => {
  const post = world.posts.byId(postId);
  const answered = world.posts.commentsOf(postId).find(({ id }) => id === parentCommentId);
  const { nickname } = publisherView(world, authorId);
  // The set merges the two when they are the same person, who then gets a single notification,
  // worded as a reply. A missing comment or post leaves undefined here, which the next check
  // drops.
  for (const readerId of new Set([answered?.authorId, post?.authorId])) {
    // Nobody is told of their own comment, nor of one by somebody with whom there is a block.
    if (!readerId || readerId === authorId || hasBlockBetween(world, readerId, authorId)) continue;
    // Array.from splits by code points, so the cut at 80 can't halve an emoji that takes two
    // UTF-16 units, as a slice of the string itself could.
    world.notifications.tell(readerId, {
      category: 'content',
      title: readerId === answered?.authorId ? `${nickname} 回复了你的评论` : `${nickname} 评论了你的内容`,
      body: Array.from(body).slice(0, 80).join(''),
      action: { screen: 'post', entityId: postId },
    });
  }
});

// Goes to each member who may manage members, not just to the owner, since any of them can deal
// with the application.
joinApplicationSubmitted.on(({ communityId, applicantId }, world) => {
  const community = world.communities.byId(communityId);
  if (!community) return;
  const reviewers = community.members.filter(({ capabilities }) => capabilities.includes('members.manage'));
  for (const { accountId } of reviewers) {
    world.notifications.tell(accountId, {
      category: 'community',
      title: '有新的加入申请',
      body: `${publisherView(world, applicantId).nickname} 申请加入「${community.name}」。`,
      // No notification can name the management itself, but this tab leads there.
      action: { screen: 'account' },
    });
  }
});

// Only the applicant hears of the decision. A rejection without a reason ends after the fixed
// sentence, because the fallback keeps the word null out of the text.
joinApplicationReviewed.on(({ communityId, applicantId, status, reviewReason }, world) => {
  const name = world.communities.byId(communityId)?.name;
  world.notifications.tell(applicantId, {
    category: 'community',
    ...(status === 'approved'
      ? { title: '加入申请已通过', body: `欢迎加入「${name}」。` }
      : { title: '加入申请未通过', body: `「${name}」没有通过你的申请。${reviewReason ?? ''}` }),
    action: { screen: 'community', entityId: communityId },
  });
});

/**
 * The second text continues a sentence that starts with the activity's title in brackets, which is
 * why some of them begin with 的: a cancelled one reads 「title」的报名已取消。 The Record type demands an
 * entry for each status, so no change goes untold.
 */
const REGISTRATION_NEWS: Record<RegistrationStatus, [title: string, rest: string]> = {
  pending_payment: ['报名待支付', '已为你保留名额，请在 30 分钟内完成支付。'],
  confirmed: ['报名成功', '已报名成功，到场请出示签到码。'],
  waitlisted: ['已进入候补', '名额已满，有人退出时会按顺序递补。'],
  cancelled: ['报名已取消', '的报名已取消。'],
  checked_in: ['签到成功', '已签到，祝你玩得开心。'],
  attended: ['感谢参加', '已经结束，谢谢你来。'],
  refunding: ['退款处理中', '的报名费正在退回。'],
  refunded: ['退款已到账', '的报名费已原路退回。'],
};

registrationChanged.on(({ accountId, activityId, status }, world) => {
  const [title, rest] = REGISTRATION_NEWS[status];
  world.notifications.tell(accountId, {
    category: 'activity',
    title,
    body: `「${world.activities.byId(activityId)?.title}」${rest}`,
    action: { screen: 'activity', entityId: activityId },
  });
});

courseGranted.on(({ accountId, courseId }, world) =>
  world.notifications.tell(accountId, {
    category: 'course',
    title: '课程已开通',
    body: `「${world.courses.byId(courseId)?.title}」可以开始学习了。`,
    action: { screen: 'course', entityId: courseId },
  }),
);

/** The page of what was bought. Diamonds have none that a notification can name, and lie behind the account's tab. */
function pageOfPurchase(world: World, { subjectId, communityId }: BusinessOrder): News['action'] {
  // The subject's id is tried against each kind in turn. For an activity the order is about the
  // registration, so the activity has to be found through it. What matches nothing leads to the
  // community, or to the account tab if there is none.
  const activityId = world.registrations.byId(subjectId)?.activityId;
  if (activityId) return { screen: 'activity', entityId: activityId };
  if (world.courses.byId(subjectId)) return { screen: 'course', entityId: subjectId };
  if (world.posts.byId(subjectId)) return { screen: 'post', entityId: subjectId };
  return communityId ? { screen: 'community', entityId: communityId } : { screen: 'account' };
}

// The buyer's receipt, whoever the payee is. The notice to the seller is a separate listener, so
// its early return can't suppress this one.
orderPaid.on(({ order }, world) =>
  world.notifications.tell(order.buyerUserId, {
    category: 'transaction',
    title: '支付成功',
    body: `「${order.subjectTitle}」已支付 ${yuanText(order.money.paidMinor)}。`,
    action: pageOfPurchase(world, order),
  }),
);

orderPaid.on(({ order: { communityId, payee, buyerUserId, subjectTitle, money } }, world) => {
  // Only money that a community's own merchant account collects is news for its finance managers;
  // when the platform is the payee, nobody is told of earnings.
  const community = communityId && payee.type === 'merchant' ? world.communities.byId(communityId) : null;
  if (!community) return;
  const keepers = community.members.filter(({ capabilities }) => capabilities.includes('finance.manage'));
  for (const { accountId } of keepers) {
    world.notifications.tell(accountId, {
      category: 'earnings',
      title: '社群有新的收款',
      body: `${publisherView(world, buyerUserId).nickname} 为「${subjectTitle}」支付了 ${yuanText(money.paidMinor)}。`,
      action: { screen: 'community', entityId: community.id },
    });
  }
});

// One purchase gives two notifications with the same page: a payment for the buyer and earnings
// for the author. If the post can't be found, neither is sent.
postPurchased.on(({ userId, postId, diamondAmount }, world) => {
  const post = world.posts.byId(postId);
  if (!post) return;
  // An empty title gets the generic label too, which `??` would let through.
  const title = post.title || '付费图文';
  const action = { screen: 'post', entityId: postId };
  world.notifications.tell(userId, {
    category: 'transaction',
    title: '支付成功',
    body: `「${title}」已支付 ${diamondAmount} 钻。`,
    action,
  });
  world.notifications.tell(post.authorId, {
    category: 'earnings',
    title: '付费图文有新的收益',
    body: `${publisherView(world, userId).nickname} 为「${title}」支付了 ${diamondAmount} 钻。`,
    action,
  });
});

/**
 * Statuses that are absent here are steps on the way, and the listener below stays silent about
 * them.
 */
const REFUND_NEWS: Partial<Record<RefundStatus, string>> = {
  owner_rejected: '退款申请未通过',
  platform_rejected: '退款申诉未通过',
  succeeded: '退款已完成',
};

refundChanged.on(({ order, status, decisionReason }, world) => {
  const title = REFUND_NEWS[status];
  if (!title) return;
  world.notifications.tell(order.buyerUserId, {
    category: 'transaction',
    title,
    body: `「${order.subjectTitle}」：${decisionReason}`,
    action: { screen: 'account' },
  });
});

// The presence of a refund in the decision tells the two outcomes apart: with one, the title names
// the diamonds returned; without one, it says that the request failed.
courseRefundDecided.on(({ purchase, decision }, world) =>
  world.notifications.tell(purchase.userId, {
    category: 'transaction',
    title: decision?.refund ? `已退回 ${decision.refund.diamonds} 钻` : '退钻申请未通过',
    body: `「${world.courses.byId(purchase.courseId)?.title}」：${decision?.reason}`,
    action: { screen: 'course', entityId: purchase.courseId },
  }),
);

// There is no action, so this notification leads to no page.
feedbackAnswered.on(({ userId, title, adminReply }, world) =>
  world.notifications.tell(userId, {
    category: 'system',
    title: '你的反馈有了回复',
    body: `「${title}」：${adminReply}`,
  }),
);
