import { API_URL } from '../../core/api';
import { ensure } from '../../core/ensure';
import { hexFirstUnits } from '../../core/journal/keySpellings';
import { recordOf } from '../../core/json';

/** Whose refunds these are. Without `api`, those on the app's own server. */
export interface CourseRefundScope {
  api?: string;
  accountId: string;
  courseId: string;
}

export type CourseRefundOwner = Required<CourseRefundScope>;

export interface CourseRefundInit {
  method: 'GET' | 'POST';
  body?: string;
}

/** The line to the server for one attempt of the member. */
export interface CourseRefundPort {
  scope: CourseRefundScope & { token: string };
  current: () => boolean;
  request: (path: string, init: CourseRefundInit) => Promise<unknown>;
}

export const ownerOf = ({ api = API_URL, accountId, courseId }: CourseRefundScope): CourseRefundOwner => ({
  api,
  accountId,
  courseId,
});

export const isSameOwner = (a: CourseRefundOwner, b: CourseRefundOwner): boolean =>
  a.api === b.api && a.accountId === b.accountId && a.courseId === b.courseId;

/** The owner as a part of a storage key. */
export const ownerKey = ({ api, accountId, courseId }: CourseRefundOwner): string =>
  hexFirstUnits(JSON.stringify([api, accountId, courseId]));

export const coursePurchasePath = (purchaseId: string): string =>
  `/me/course-diamond-purchases/${encodeURIComponent(purchaseId)}`;

export const courseRefundPath = (purchaseId: string): string =>
  `${coursePurchasePath(purchaseId)}/refund-requests`;

export function requireCurrent(port: CourseRefundPort): void {
  ensure(port.current(), '账号或课程页面已变化，请重新进入后查询');
}

/** An answer that comes after the attempt has ended is dropped. */
export async function ask(
  port: CourseRefundPort,
  path: string,
  init: CourseRefundInit = { method: 'GET' },
): Promise<unknown> {
  requireCurrent(port);
  const reply = await port.request(path, init);
  requireCurrent(port);
  return reply;
}

export async function verifyCourseRefundIdentity(port: CourseRefundPort): Promise<void> {
  const { id } = recordOf(await ask(port, '/auth/me'));
  ensure(id === port.scope.accountId, '当前登录身份未能确认，请重新登录后查询');
}
