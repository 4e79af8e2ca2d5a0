/*
 * Reads what an operator can choose for a redemption batch, and checks a finished intent against
 * the server. The choice lists and the check share the same paged readers, so a promoter or code
 * must still be listed to be accepted. The methods it returns authorize first and then read
 * through the link. `validate` has no effect on the server, and its lines are what the operator
 * confirms.
 */
import { androidDateTime } from '../../core/dateTime';
import { isOneOf, isSafeInteger } from '../../core/json';
import { percentText } from '../../core/money';
import { serverNow } from '../../core/serverClock';
import type { RedemptionLink } from './createRedemptionLink';
import {
  choiceId,
  type ChoicePage,
  type ChoiceReader,
  CHOICES_PER_PAGE,
  readChoicePage,
  readCodeChoice,
  readPromoterChoice,
  readTarget,
  readTicket,
  serverRecord,
  ticketsOf,
} from './redemptionChoices';
import {
  REDEMPTION_KINDS,
  type RedemptionBatchInput,
  type RedemptionIntent,
  type RedemptionKind,
} from './redemptionIntent';

const PATHS = { course: '/courses', activity: '/activities' };
/**
 * Bounds the search by id, even if the server keeps reporting that there is more.
 */
const MAX_PAGES = 1000;

type Pages = (page: number) => Promise<ChoicePage>;

/**
 * Reads pages in order and stops at the first match, so an item on page 3 costs three requests. An
 * id that isn't found is an error, which keeps a vanished choice from being submitted.
 */
async function findById(pages: Pages, id: string) {
  for (let page = 1; page <= MAX_PAGES; page += 1) {
    const { items, hasMore } = await pages(page);
    const found = items.find((item) => item.id === id);
    if (found) return found;
    if (!hasMore) break;
  }
  throw new Error('请重新选择可用内容，不会提交');
}

/** What an operator can choose from, and whether a choice still holds on the server. */
export function createRedemptionCatalogue({ communityId, base, get, authorize }: RedemptionLink) {
  const pagesOf =
    (path: string, read: ChoiceReader): Pages =>
    async (page) => {
      if (!isSafeInteger(page, 1)) throw new Error('分页信息无效');
      // A path may already have a query. The target list has `communityId` in its path and
      // continues with `&page=2`, while the promoter list starts its query with `?page=2`.
      const query = `${path.includes('?') ? '&' : '?'}page=${page}&pageSize=${CHOICES_PER_PAGE}`;
      return readChoicePage(await get(path + query), page, read);
    };
  const promoterPages = pagesOf(`${base}/promoter-options/page`, (item) =>
    readPromoterChoice(item, communityId),
  );
  const codePages = (batchId: string) =>
    pagesOf(`${base}/batches/${choiceId(batchId)}/codes/page`, (item) => readCodeChoice(item, batchId));

  // Keeps the raw record next to the title, because an activity's tickets are read from that same
  // record.
  async function fetchTarget(kind: keyof typeof PATHS, id: string) {
    const record = serverRecord(await get(`${PATHS[kind]}/${choiceId(id)}`));
    return { record, title: readTarget(record, communityId).title };
  }

  // A community needs no request of its own: its id must be the current one, and its name comes
  // from the access context. An activity also needs its ticket, since `targetOptionId` can be gone
  // while the activity remains.
  async function targetName({ kind, targetId, targetOptionId }: RedemptionBatchInput, communityName: string) {
    if (kind === 'community') {
      if (targetId !== communityId) throw new Error('只能选择当前社群');
      return communityName;
    }
    const { record, title } = await fetchTarget(kind, targetId);
    if (kind === 'course') return title;
    const ticket = ticketsOf(record).find(({ id }) => id === targetOptionId);
    if (!ticket) throw new Error('活动票种已变化，请重新选择');
    return `${title} · ${readTicket(ticket).title}`;
  }

  // A missing or empty id means that no promoter is bound, and costs no request.
  async function promoterName(userId: string | undefined) {
    if (!userId) return '不绑定推广员';
    await authorize();
    return (await findById(promoterPages, userId)).title;
  }

  /** Checks an intent against the server, and answers the lines that the operator confirms. */
  async function validate(intent: RedemptionIntent): Promise<string[]> {
    const { communityName } = await authorize();
    if (intent.action === 'disable') {
      // The search covers the codes of the named batch, so a code that belongs to another batch
      // counts as not found.
      const code = await findById(codePages(intent.batchId), intent.codeId);
      if (code.status !== 'active') throw new Error('仅可停用当前仍有效的兑换码');
      return [code.title, '停用后将不能使用此码'];
    }
    const { discountBps, quantity, validFrom, validUntil, promoterUserId } = intent.input;
    // Uses `serverNow()` instead of `Date.now()`. An end equal to the current time is refused too.
    if (Date.parse(validUntil) <= serverNow()) throw new Error('失效时间必须晚于当前时间');
    // The lines are built in order, so the target is checked before the promoter and a failure in
    // either gives no summary. A `discountBps` of 10,000 gets the extra note for a full
    // redemption.
    return [
      await targetName(intent.input, communityName),
      `优惠比例：${percentText(discountBps)}${discountBps === 10_000 ? '（全额兑换权益）' : ''}`,
      `生成数量：${quantity}`,
      `有效期：${androidDateTime(validFrom)} — ${androidDateTime(validUntil)}（本地时间）`,
      await promoterName(promoterUserId),
    ];
  }

  return {
    validate,
    targets: async (kind: RedemptionKind, page: number): Promise<ChoicePage> => {
      const { communityName } = await authorize();
      if (!isOneOf(REDEMPTION_KINDS, kind)) throw new Error('兑换对象类型无效');
      // The current community is the one possible choice, so the answer is the same single page
      // whatever `page` was asked for.
      if (kind === 'community')
        return { items: [{ id: communityId, title: communityName }], page: 1, total: 1, hasMore: false };
      return pagesOf(`${PATHS[kind]}/page?communityId=${communityId}`, (item) =>
        readTarget(item, communityId),
      )(page);
    },
    tickets: async (activityId: string) => {
      await authorize();
      return ticketsOf((await fetchTarget('activity', activityId)).record).map(readTicket);
    },
    promoters: (page: number) => authorize().then(() => promoterPages(page)),
    codes: (batchId: string, page: number) => authorize().then(() => codePages(batchId)(page)),
  };
}
