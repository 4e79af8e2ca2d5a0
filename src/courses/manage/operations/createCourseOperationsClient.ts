/*
 * Runs sale, block, unblock and delivery operations on one course, one at a time. A change is
 * planned, checked against a fresh record, sent once, and then confirmed by the reply and another
 * read. Two flags shared by load and change guard this: one while work is under way, one while the
 * outcome of a write is unknown.
 */
import { nativeEntityId } from '../../../core/ids';
import { recordOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import { type CourseOperation, type OperationPlan, planOperation } from './courseOperation';
import { type CourseOperationsRecord, readCourseOperations } from './courseOperationsRecord';

const FRESH = { cache: 'no-store' } as const;

const rightLost = () => new NonpaymentInputError('当前账号或社群权限已变化，已停止课程操作');

/** The writes have no key. So after one whose outcome is unknown, none goes out until the course was read again. */
export function createCourseOperationsClient(
  context: NonpaymentScope,
  communityId: string,
  courseId: string,
  allowDeliverySubmission = false,
) {
  // A malformed community or course id throws here, while the client is being made, so no request
  // is built from it.
  const holder = { accountId: context.accountId, communityId: nativeEntityId(communityId) };
  const coursePath = `/courses/${nativeEntityId(courseId)}`;
  const send = scopedNonpaymentRequest(context);
  const authorise = () => requireRight(send, holder, holdsActively('course.manage'), rightLost, FRESH);
  let isBusy = false;
  let isUnconfirmed = false;

  // The right is proved on both sides of the fetch, so a record that arrives after the right was
  // lost is dropped.
  async function read(): Promise<CourseOperationsRecord> {
    await authorise();
    const record = readCourseOperations(await send(`${coursePath}/operations`, FRESH), courseId, communityId);
    await authorise();
    return record;
  }

  /** Null unless both the reply and a read after it show the operation as done. */
  async function write({ path, method, body, isDone }: OperationPlan, before: CourseOperationsRecord) {
    const reply = recordOf(await send(coursePath + path, { method, body: body && JSON.stringify(body) }));
    // The server may answer with a whole record or with the bare course. A bare course is
    // completed with the learners and counts of the record read before, so that isDone can judge
    // both forms.
    const answered = 'course' in reply ? reply : { ...before, course: reply };
    if (!isDone(readCourseOperations(answered, courseId, communityId))) return null;
    const after = await read();
    return isDone(after) ? after : null;
  }

  async function whileBusy(work: () => Promise<CourseOperationsRecord>) {
    // Set before the first await, so a second call in the same tick already finds the client busy.
    isBusy = true;
    try {
      return await work();
    } finally {
      isBusy = false;
    }
  }

  return {
    isUncertain: (): boolean => isUnconfirmed,

    async load(): Promise<CourseOperationsRecord> {
      if (isBusy) throw new NonpaymentInputError('操作尚未结束，请勿并行刷新');
      return whileBusy(async () => {
        const record = await read();
        // Cleared after the read succeeded; a load that throws leaves the doubt in place.
        isUnconfirmed = false;
        return record;
      });
    },

    async change(operation: CourseOperation): Promise<CourseOperationsRecord> {
      if (isBusy) throw new NonpaymentInputError('正在处理原操作，请勿重复提交');
      if (isUnconfirmed) throw new NonpaymentInputError('原操作结果未知，请先刷新核对后重新确认');
      return whileBusy(async () => {
        const plan = planOperation(operation, allowDeliverySubmission);
        const before = await read();
        // Errors up to this point, from the plan, the read or this check, come before the write
        // and therefore leave no doubt behind.
        if (!plan.isPossible(before)) throw new NonpaymentInputError(plan.refusal);
        // Any failure from here on counts as unknown, even a 409 or a failed read afterwards,
        // because the server may already have acted.
        const after = await write(plan, before).catch(() => null);
        if (after) return after;
        isUnconfirmed = true;
        throw new NonpaymentInputError('操作结果尚未确认，请刷新原记录；不会自动重复提交');
      });
    },
  };
}

export type CourseOperationsClient = ReturnType<typeof createCourseOperationsClient>;
