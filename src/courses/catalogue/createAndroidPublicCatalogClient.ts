import { nativeEntityId } from '../../core/ids';
import { isRecord, isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { type Page, withPageParams } from '../../core/paging/pages';
import {
  type NonpaymentScope,
  scopedNonpaymentRequest,
  scopedRequest,
} from '../../core/request/scopedRequest';
import { isFilledText } from '../../core/text';
import {
  type AndroidCatalogItem,
  type AndroidCatalogKind,
  isCatalogKind,
  readAndroidCatalogItem,
} from './catalogueItem';
import { createCourseListPages } from './courseListPages';

export interface AndroidCatalogCommunity {
  id: string;
  name: string;
}

export type AndroidPublicCatalogClient = ReturnType<typeof createAndroidPublicCatalogClient>;

/** Reads the public courses and activities, and the communities to narrow them to. */
export function createAndroidPublicCatalogClient(scope: NonpaymentScope) {
  const check = (signal?: AbortSignal) => {
    if (signal?.aborted || !scope.isCurrent()) throw new UserInputError('本次目录加载已取消，请重试');
  };
  const read = scopedRequest({ request: scopedNonpaymentRequest(scope), check });
  const lists = new Map<string, ReturnType<typeof createCourseListPages<AndroidCatalogItem>>>();
  const checkCommunities = createCourseListPages<AndroidCatalogCommunity>();

  const listOf = (key: string) => {
    const list = lists.get(key) ?? createCourseListPages<AndroidCatalogItem>();
    lists.set(key, list);
    return list;
  };

  return {
    async page(
      kind: AndroidCatalogKind,
      page: number,
      pageSize: number,
      signal?: AbortSignal,
      communityId: string | null = null,
    ): Promise<Page<AndroidCatalogItem>> {
      checkPlace(page, pageSize, isCatalogKind(kind));
      const filter =
        communityId === null ? '' : `&communityId=${encodeURIComponent(nativeEntityId(communityId))}`;
      const reply = await read(`/${kind}/page?page=${page}&pageSize=${pageSize}${filter}`, { signal });
      return listOf(kind + filter)(reply, page, pageSize, (value) => {
        const item = readAndroidCatalogItem(value, kind);
        if (communityId === null || item.communityId === communityId) return item;
        throw new UserInputError('筛选结果与所选社群不一致，请重新加载');
      });
    },

    async communities(
      page: number,
      pageSize: number,
      signal?: AbortSignal,
    ): Promise<Page<AndroidCatalogCommunity>> {
      checkPlace(page, pageSize);
      const reply = await read(withPageParams('/me/communities/page', page, pageSize), { signal });
      return checkCommunities(reply, page, pageSize, readCommunity);
    },
  };
}

function checkPlace(page: number, pageSize: number, isKindKnown = true): void {
  if (!isKindKnown || !isSafeInteger(page, 1, 100_000) || !isSafeInteger(pageSize, 1, 50)) {
    throw new UserInputError('目录参数无效，请重新进入');
  }
}

function readCommunity(value: unknown): AndroidCatalogCommunity {
  if (!isRecord(value) || !isFilledText(value.name)) {
    throw new UserInputError('目录信息暂不完整，请重新加载');
  }
  return { id: nativeEntityId(value.id), name: value.name.trim() };
}
