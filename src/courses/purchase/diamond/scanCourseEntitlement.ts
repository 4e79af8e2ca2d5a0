import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { withPageParams } from '../../../core/paging/pages';
import type { Send } from '../../../core/request/scopedRequest';
import {
  courseDiamondRecord,
  type CourseEntitlement,
  readCourseDiamondEntitlement,
} from '../../entitlement/courseEntitlement';
import { courseDiamondInteger } from './courseDiamondReaders';

const PAGE_SIZE = 50;
const LAST_PAGE = 20;

const incomplete = refusal('课程权益列表尚未核对完整，请稍后刷新。');

/** The learner's entitlement to one course. Null only when the whole list was seen, and it held still meanwhile. */
export async function scanCourseEntitlement(
  read: Send,
  { courseId, communityId }: { courseId: string; communityId: string },
): Promise<CourseEntitlement | null> {
  const seen = new Set<string>();
  let firstTotal: number | undefined;

  for (let page = 1; page <= LAST_PAGE; page += 1) {
    const { items, total } = readPage(await read(withPageParams('/me/courses/page', page, PAGE_SIZE)), page);
    firstTotal ??= total;
    if (total !== firstTotal || (items.length === 0 && seen.size < total)) throw incomplete();

    let entitlement: CourseEntitlement | null = null;
    for (const item of items.map(courseDiamondRecord)) {
      const course = courseDiamondRecord(item.course);
      if (typeof course.id !== 'string' || seen.has(course.id)) throw incomplete();
      seen.add(nativeEntityId(course.id));
      if (course.id !== courseId) continue;
      if (course.communityId !== communityId) {
        throw new NonpaymentInputError('课程所属社群已变化，请保留原支付记录。');
      }
      entitlement = readCourseDiamondEntitlement(item.entitlement, courseId);
    }
    if (entitlement || seen.size >= total) return entitlement;
  }
  throw new NonpaymentInputError('课程权益列表尚未核对完整，请前往我的课程核对。');
}

function readPage(reply: unknown, asked: number): { items: unknown[]; total: number } {
  const { items, total, page = asked, pageSize = PAGE_SIZE } = courseDiamondRecord(reply);
  if (!Array.isArray(items) || !courseDiamondInteger(total, items.length)) throw incomplete();
  if (page !== asked || pageSize !== PAGE_SIZE) throw incomplete();
  return { items, total };
}
