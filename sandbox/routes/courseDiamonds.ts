/*
 * Sells courses for diamonds in two steps: a quote fixes the price for a short time, and a
 * purchase under an operation key spends it. The quotes, purchases and closed keys live in
 * world.coursePurchases, and operationOf collects what they say about one request. A key ends in
 * one of two ways, with a purchase or closed. The resolve route tells a client which it was, and
 * closes the key if neither had happened yet.
 */
import { randomUUID } from 'node:crypto';

import { found, textOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type CourseDiamondPurchase, courseReceiptView, diamondPriceOf } from '../world/coursePurchases';
import { grantCourse } from '../world/learning';
import { timeText } from '../world/time';
import { courseForSale } from './coursePurchases';

/**
 * 300,000 milliseconds, or five minutes.
 */
const QUOTE_MS = 5 * 60_000;

/** The quote that a request names, and what has become of its operation key so far. */
function operationOf({ account, params, body }: SandboxRequest<'id', Account>, { coursePurchases }: World) {
  const operationKey = textOf(body.operationKey);
  if (!operationKey) throw refuse(400, 'VALIDATION_ERROR', 'operationKey 无效');
  // Quote, account and course must all match, so a quote made for another account or course counts
  // as not found.
  const quote = coursePurchases.quotes.find(
    (one) => one.quoteId === body.quoteId && one.userId === account.id && one.courseId === params.id,
  );
  // Keys belong to an account: two accounts may use the same one without meeting each other's
  // purchases.
  const isOfKey = (one: { userId: string; operationKey: string }) =>
    one.userId === account.id && one.operationKey === operationKey;
  return {
    operationKey,
    quote: found(quote, 'COURSE_QUOTE_NOT_FOUND', '课程报价不存在'),
    purchase: coursePurchases.all.find(isOfKey),
    closed: coursePurchases.closedKeys.find(isOfKey),
  };
}

/** Courses that are sold for diamonds. */
export const courseDiamondRoutes = routes({
  'POST /courses/{id}/diamond-quote': ({ account, params }, world) => {
    // Refuses free and already owned courses, so a quote always has a price above or below zero
    // but never zero itself.
    const course = courseForSale(world, account, params.id);
    const quote = {
      quoteId: randomUUID(),
      courseId: course.id,
      priceMinor: course.priceMinor,
      diamondAmount: diamondPriceOf(course),
      expiresAt: timeText(world.now() + QUOTE_MS),
    };
    // The owner is stored with the quote for operationOf to compare, but is left out of the
    // answer.
    world.coursePurchases.quotes.push({ ...quote, userId: account.id });
    return {
      ...quote,
      title: course.title,
      currency: 'CNY',
      validityDays: null,
      createdAt: world.timestamp(),
    };
  },

  'GET /courses/{id}/diamond-purchase': ({ account, params, query }, world) => {
    // Needs no quote, and answers null instead of refusing when the key has bought nothing for
    // this course.
    const purchase = world.coursePurchases
      .of(account.id)
      .find(({ courseId, operationKey }) => courseId === params.id && operationKey === query.operationKey);
    return purchase ? courseReceiptView(purchase) : null;
  },

  'POST /courses/{id}/diamond-purchase': (request, world) => {
    const { account, params } = request;
    const { operationKey, quote, purchase: earlier, closed } = operationOf(request, world);
    // Must come before the checks below. After a successful purchase the account owns the course,
    // so courseForSale would refuse a repeat that should get its receipt.
    if (earlier) return courseReceiptView(earlier);
    // Keeps the promise of the resolve route: a key reported as closed can't buy anything later.
    if (closed) throw refuse(409, 'OPERATION_KEY_CLOSED', '原请求已关闭');
    const course = courseForSale(world, account, params.id);
    // A quote is void from the very moment it expires, and also earlier if the course's price has
    // changed since.
    if (Date.parse(quote.expiresAt) <= world.now() || quote.priceMinor !== course.priceMinor) {
      throw refuse(409, 'COURSE_QUOTE_CHANGED', '课程报价已过期或变化');
    }
    const { availableDiamonds, accountRestricted } = world.diamonds.of(account.id);
    if (accountRestricted) throw refuse(403, 'DIAMOND_ACCOUNT_RESTRICTED', '钻石账户受限');
    // A balance equal to the price is enough: 100 diamonds buy a course quoted at 100.
    if (availableDiamonds < quote.diamondAmount) throw refuse(409, 'DIAMOND_INSUFFICIENT', '钻石不足');
    // The refusals all lie above, so a refused request grants no course, records no purchase and
    // takes no diamonds. From here on the three belong together.
    const purchase: CourseDiamondPurchase = {
      id: randomUUID(),
      userId: account.id,
      courseId: course.id,
      quoteId: quote.quoteId,
      operationKey,
      entitlementId: grantCourse(world, account.id, course).id,
      diamondAmount: quote.diamondAmount,
      refundedDiamonds: 0,
      paidAt: world.timestamp(),
    };
    world.coursePurchases.all.unshift(purchase);
    world.diamonds.move(account.id, 'course_purchase', -quote.diamondAmount, 'course', course.id);
    return courseReceiptView(purchase);
  },

  'POST /courses/{id}/diamond-purchase/resolve': (request, world) => {
    const { account, params, body } = request;
    // Has to be exactly true, because this request may close the key for good.
    if (body.confirmClose !== true) throw refuse(400, 'VALIDATION_ERROR', 'confirmClose 无效');
    const { operationKey, quote, purchase, closed } = operationOf(request, world);
    const common = {
      protocol: 'course-diamond-original-key-v1',
      buyerUserId: account.id,
      courseId: params.id,
      quoteId: quote.quoteId,
      operationKey,
    };
    // A purchase takes precedence, so a key that has bought something isn't closed here.
    if (purchase) return { ...common, outcome: 'receipt_found', receipt: courseReceiptView(purchase) };
    // A key closed earlier keeps its terminalId and time, so repeated requests get the same ones
    // and add no second entry.
    const { terminalId, finalizedAt } = closed ?? {
      terminalId: randomUUID(),
      finalizedAt: world.timestamp(),
    };
    if (!closed)
      world.coursePurchases.closedKeys.push({ userId: account.id, operationKey, terminalId, finalizedAt });
    // This key bought nothing, but another key of the account may have bought the same course; its
    // receipt tells the client so.
    const related = world.coursePurchases.of(account.id).find(({ courseId }) => courseId === params.id);
    const relatedReceipt = related ? courseReceiptView(related) : null;
    return { ...common, outcome: 'key_closed', terminalId, finalizedAt, relatedReceipt };
  },
});
