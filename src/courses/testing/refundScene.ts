/*
 * Signs `lin` in to a sandbox with a fresh secure store and returns a refund port for the member's
 * first course purchase. `stored` is the map behind that store, so a test can look at or prepare
 * what the phone keeps.
 */
import { addCourseRefundRequest } from '../../../sandbox/world/courseRefunds';
import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import type { CourseRefundPort } from '../refund/refundPort';

export const POST_REQUEST = 'POST /me/course-diamond-purchases/{id}/refund-requests';
export const GET_REQUESTS = 'GET /me/course-diamond-purchases/{id}/refund-requests';

/** A member who paid 5900 diamonds for a course. One request brought 1280 back, another was rejected. */
export async function refundScene() {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const sandbox = connectSandbox();
  const { world } = sandbox;
  const purchase = world.coursePurchases.of(world.accounts.lin.id)[0]!;
  const scope = { accountId: purchase.userId, courseId: purchase.courseId, token: await sandbox.signIn() };
  const port: CourseRefundPort = {
    scope,
    current: () => true,
    // `retryCount` comes after `init` and so overrides it: a failed request isn't repeated behind
    // the test's back.
    request: (path, init) => apiRequest(path, { ...init, retryCount: 0 }, scope.token),
  };
  // Writes to the sandbox's world directly, so neither the port nor this phone's store learns of
  // the request.
  const askFromAnotherPhone = (requestedDiamonds: number) =>
    addCourseRefundRequest(world, {
      purchase,
      requestKey: 'from-another-phone',
      requestedDiamonds,
      reason: '买重了',
    });
  return { ...sandbox, stored, purchase, scope, port, askFromAnotherPhone };
}
