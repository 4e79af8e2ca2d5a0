import { ensure, fault } from '../../../core/ensure';
import { isRecord, recordOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { ORDER_STATUSES } from '../../../wallet/orders/orderStatuses';

export interface CoursePurchaseReader {
  accountId?: string;
  current: () => boolean;
  request: (path: string) => Promise<unknown>;
}

const courseOf = (id: string) => is.record({ id: is.equal(id), priceMinor: is.integer(0) });

const entitlementOf = (courseId: string) =>
  is
    .record({ courseId: is.equal(courseId), active: is.boolean, accessAllowed: is.boolean })
    .where(({ active, accessAllowed }) => active || !accessAllowed);

const walletOf = (userId: string) =>
  is
    .record({ userId: is.equal(userId), availableDiamonds: is.integer(), accountRestricted: is.boolean })
    .where(({ availableDiamonds, accountRestricted }) => availableDiamonds >= 0 || accountRestricted);

const orderOf = (id: string, courseId: string) =>
  is.record({
    id: is.equal(id),
    subjectType: is.equal('course'),
    subjectId: is.equal(courseId),
    orderNo: is.string,
    status: is.oneOf(ORDER_STATUSES),
  });

/** The records keep the further fields that the server sent; only those of their types are checked. */
export interface CoursePurchaseContext {
  course: Checked<typeof courseOf>;
  entitlement: Checked<typeof entitlementOf> | null;
  wallet: Checked<typeof walletOf>;
  order: Checked<typeof orderOf> | null;
  canLearn: boolean;
  purchaseEnabled: false;
  unavailableReason: 'course_diamond_contract_missing';
}

/** Everything that a client must know before it may offer a course. */
export async function readCoursePurchase(
  context: CoursePurchaseReader,
  courseId: string,
  orderId?: string,
): Promise<CoursePurchaseContext> {
  function check(): void {
    ensure(context.current(), '账号或课程已变化，请重新打开课程');
  }
  async function read(path: string): Promise<unknown> {
    check();
    const reply = await context.request(path);
    check();
    return reply;
  }

  const member = is
    .record({ id: is.text(1, Infinity) })
    .where(({ id }) => !context.accountId || id === context.accountId)
    .require(await read('/auth/me'), fault('登录身份未能确认，请重新登录'));
  const [courseReply, courses, walletReply, orderReply] = await Promise.all([
    read(`/courses/${encodeURIComponent(courseId)}`),
    read('/me/courses'),
    read('/me/diamonds'),
    orderId ? read(`/orders/${encodeURIComponent(orderId)}`) : null,
  ]);
  const course = courseOf(courseId).require(courseReply, fault('课程价格尚未确认，请刷新后重试'));
  const entitlement = listedEntitlement(courses, courseId);
  const wallet = walletOf(member.id)
    .where(() => !isTestWallet(walletReply))
    .require(walletReply, fault('正式钻石余额尚未确认，请重新查询'));
  const foreignOrder = fault('原订单与当前课程不匹配，请从我的订单查看');
  return {
    course: withRest(courseReply, course),
    entitlement,
    wallet: withRest(walletReply, wallet),
    order: orderId
      ? withRest(orderReply, orderOf(orderId, courseId).require(orderReply, foreignOrder))
      : null,
    canLearn: entitlement?.accessAllowed ?? false,
    purchaseEnabled: false,
    unavailableReason: 'course_diamond_contract_missing',
  };
}

const withRest = <T extends object>(reply: unknown, checked: T): T => ({ ...recordOf(reply), ...checked });

const isTestWallet = (wallet: unknown) =>
  isRecord(wallet) && ('walletEnvironment' in wallet || 'testDiamonds' in wallet);

function listedEntitlement(courses: unknown, courseId: string): CoursePurchaseContext['entitlement'] {
  const unconfirmed = fault('课程权益尚未确认，请重新查询');
  if (!Array.isArray(courses)) throw unconfirmed();
  const [listed, another] = courses.map(recordOf).filter(({ course }) => recordOf(course).id === courseId);
  if (another) throw unconfirmed();
  if (!listed) return null;
  return withRest(listed.entitlement, entitlementOf(courseId).require(listed.entitlement, unconfirmed));
}
