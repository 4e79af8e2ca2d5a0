/*
 * Reads join applications from the server, as filtered pages or one by its id. A page reply must
 * match what was asked before its items are returned, and the scan for a single application goes
 * through the same page reader. A lookup uses either the exact endpoint or that scan, then
 * compares the result with the wanted id and time.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { nativeEntityId } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { validateAndroidListPage } from '../../core/paging/listReply';
import { type Page, withPageParams } from '../../core/paging/pages';
import { fieldsOf } from '../../core/request/apiError';
import type { Send } from '../../core/request/scopedRequest';
import {
  isJoinApplicationStatus,
  type JoinApplication,
  readJoinApplication,
} from '../membership/joinApplication';
import { refusedAs } from './joinReviewAccessError';

export type ApplicationFilter = JoinApplication['status'] | 'all';

const MAX_PAGE_SIZE = 100;
/**
 * With the page size this bounds a scan to 20 × 100 = 2,000 applications. One further down the
 * list counts as not found.
 */
const MAX_SCANNED_PAGES = 20;

export function readApplicationPage(
  reply: unknown,
  asked: { communityId: string; filter: ApplicationFilter; page: number; pageSize: number },
): Page<JoinApplication> {
  const { communityId, filter, page, pageSize } = asked;
  const listed = validateAndroidListPage(reply, page);
  // A bare array carries no page numbers, and a reply for another page or size would mislead the
  // caller's paging, so both are refused.
  if (Array.isArray(listed) || listed.page !== page || listed.pageSize !== pageSize) {
    throw new UserInputError('申请分页信息暂不完整，请重新加载');
  }
  const items = listed.items.map((item) => readJoinApplication(item, communityId));
  // One item of another status, or a repeated id, rejects the whole page. An empty page passes the
  // status test.
  const isFiltered = filter === 'all' || items.every(({ status }) => status === filter);
  if (!isFiltered || !haveDistinctIds(items)) {
    throw new UserInputError('申请筛选结果不一致，请重新加载');
  }
  return { items, total: listed.total, page, pageSize };
}

/** A community's applications, for a caller who has proved the right to read them. */
export function createApplicationReads(send: Send, communityId: string, exactReadEnabled: boolean) {
  const path = `/communities/${communityId}/join-applications`;

  async function readPage(filter: ApplicationFilter, page: number, pageSize: number, signal?: AbortSignal) {
    const isFilter = filter === 'all' || isJoinApplicationStatus(filter);
    if (!isFilter || !isSafeInteger(page, 1) || !isSafeInteger(pageSize, 1, MAX_PAGE_SIZE)) {
      throw new UserInputError('申请筛选参数无效');
    }
    const reply = await send(withPageParams(`${path}/page?status=${filter}`, page, pageSize), {
      signal,
    }).catch(refusedAs('查看权限已变化，请重新进入社群'));
    return readApplicationPage(reply, { communityId, filter, page, pageSize });
  }

  async function scanFor(id: string): Promise<JoinApplication | null> {
    for (let page = 1; page <= MAX_SCANNED_PAGES; page += 1) {
      const { items, total } = await readPage('all', page, MAX_PAGE_SIZE);
      const found = items.find((application) => application.id === id);
      if (found) return found;
      // With a total of 250, page 3 covers 300 places, so the scan stops there instead of going on
      // to page 20.
      if (page * MAX_PAGE_SIZE >= total) break;
    }
    return null;
  }

  async function readExactly(id: string): Promise<JoinApplication | null> {
    try {
      return readJoinApplication(await send(`${path}/${id}`), communityId);
    } catch (failure) {
      // A 404 is an answer and becomes null. `refusedAs` throws in every other case, so no failure
      // is returned as a value.
      return fieldsOf(failure).status === 404 ? null : refusedAs('查看权限已变化；原申请记录已保留')(failure);
    }
  }

  /** The same id with another `createdAt` is another application. */
  async function lookUp(id: string, createdAt?: string): Promise<JoinApplication | null> {
    const found = await (exactReadEnabled ? readExactly : scanFor)(nativeEntityId(id));
    // The found id is compared with the caller's own text, so a reply about another application
    // also becomes null.
    return found?.id === id && (createdAt === undefined || found.createdAt === createdAt) ? found : null;
  }

  return { readPage, lookUp };
}
