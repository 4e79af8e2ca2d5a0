import { nativeEntityId } from '../../core/ids';
import { isKeyOf, isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import { isAccessRefusal } from '../../core/request/apiError';
import { type NonpaymentScope, scopedNonpaymentRequest, type Send } from '../../core/request/scopedRequest';
import { requireRight } from '../../core/session/requireRight';
import {
  androidPersonalContributionReadEnabled,
  GROWTH_RIGHTS,
  GrowthAccessError,
  type GrowthReadLevel,
} from '../growthReadAccess';
import { GROWTH_LISTS, type GrowthListKind } from './growthLists';
import { incomplete } from './growthRecord';
import { readGrowthConfig, readGrowthPage } from './growthReplies';

const accessChanged = () => new GrowthAccessError('查看权限已变化，请重新进入社群后再试');
const refused = (level: GrowthReadLevel) =>
  new GrowthAccessError(
    level === 'owner' ? '此记录仅向当前社群主开放' : '未获得查看权限，请联系管理员或社群主',
  );

export type GrowthReadClient = ReturnType<typeof createGrowthReadClient>;

/** Reads a community's growth programme. Each read first proves its right on a fresh access context. */
export function createGrowthReadClient(scope: NonpaymentScope, communityId: string) {
  const base = `/communities/${nativeEntityId(communityId)}`;
  const holder = { accountId: scope.accountId, communityId };
  const send = scopedNonpaymentRequest(scope);

  async function read(path: string, level: GrowthReadLevel, signal?: AbortSignal, isPersonal = false) {
    function check(): void {
      if (!scope.isCurrent() || signal?.aborted) throw new UserInputError('账号或页面已变化，请重新进入');
      if (isPersonal && !androidPersonalContributionReadEnabled) {
        throw new GrowthAccessError('本人贡献记录查询暂未开放，请稍后再试');
      }
    }
    const options: ApiRequestOptions = {
      method: 'GET',
      signal,
      ...(isPersonal && { cache: 'no-store', suppressSessionExpiry: true }),
    };
    const get: Send = async (address) => {
      const reply = await send(address, options);
      check();
      return reply;
    };

    check();
    try {
      const access = await requireRight(get, holder, GROWTH_RIGHTS[level], () => refused(level));
      const reply = await get(path);
      if (isPersonal) await requireRight(get, holder, GROWTH_RIGHTS[level], accessChanged);
      return { reply, owner: GROWTH_RIGHTS.owner(access) };
    } catch (failure) {
      check();
      throw isAccessRefusal(failure) ? accessChanged() : failure;
    }
  }

  return {
    async config(signal?: AbortSignal) {
      const { reply } = await read(`${base}/growth/config`, 'community', signal);
      return readGrowthConfig(reply, communityId);
    },

    async list(
      kind: GrowthListKind,
      page: number,
      pageSize: number,
      parentId?: string,
      signal?: AbortSignal,
    ) {
      if (
        !isKeyOf(GROWTH_LISTS, kind) ||
        !isSafeInteger(page, 1, 100_000) ||
        !isSafeInteger(pageSize, 1, 100)
      )
        throw incomplete();
      const { level, path } = GROWTH_LISTS[kind];
      if (path.includes('{parent}') && !parentId) throw incomplete();
      const address = path.replace('{c}', base).replace('{parent}', () => nativeEntityId(parentId));
      const { reply, owner } = await read(
        `${address}?page=${page}&pageSize=${pageSize}`,
        level,
        signal,
        kind === 'personalEvents',
      );
      return readGrowthPage(reply, { kind, page, pageSize }, { ...holder, owner, parentId });
    },
  };
}
