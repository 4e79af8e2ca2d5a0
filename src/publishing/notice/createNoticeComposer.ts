import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { androidPublishNotice, mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { ApiRequest } from '../../core/request/apiClient';
import { assertServerPermission, type Publisher } from '../publishPermission';
import { type NoticeRecipientCandidate, readCandidatePage, readNoticeReceipt } from './noticeReplies';

export const NOTICE_AUDIENCES = ['all', 'admin', 'promoter', 'creator'] as const;
export type NoticeAudience = (typeof NOTICE_AUDIENCES)[number];
export const MAX_CHOSEN_MEMBERS = 100;

export interface NoticeState {
  title: string;
  body: string;
  audiences: NoticeAudience[];
  members: NoticeRecipientCandidate[];
  confirmed: boolean;
  query: string;
  results: NoticeRecipientCandidate[];
  /** The last page of results that was loaded. */
  page: number;
  more: boolean;
  searching: boolean;
  publishing: boolean;
  message: string;
}

const noSearch = { results: [], page: 0, more: false, searching: false };
const noInput = { title: '', body: '', members: [], confirmed: false };
const EMPTY: NoticeState = {
  ...noInput,
  ...noSearch,
  audiences: ['all'],
  query: '',
  publishing: false,
  message: '',
};

export const hasMember = (
  members: readonly NoticeRecipientCandidate[],
  { userId }: NoticeRecipientCandidate,
) => members.some((member) => member.userId === userId);

export function maySendNotice(state: NoticeState): boolean {
  const { title, body, audiences, members, confirmed, searching, publishing } = state;
  const fits = (text: string, max: number) => text.trim().length >= 2 && text.trim().length <= max;
  const isReady = fits(title, 160) && fits(body, 4000) && audiences.length + members.length > 0;
  return isReady && confirmed && !searching && !publishing;
}

const sentenceFor = (error: unknown, label: string) => androidPublishNotice(mobileErrorMessage(error, label));

export type NoticeComposer = ReturnType<typeof createNoticeComposer>;

/** A notice has no journal and no key. Every change and every failure takes the confirmation away instead. */
export function createNoticeComposer(options: Publisher & { token: string; request: ApiRequest }) {
  const { token, request } = options;
  const base = `/communities/${encodeURIComponent(options.communityId)}`;
  const { getSnapshot, subscribe, change } = createViewState(EMPTY);
  const searches = createLatestRequest();
  let isOpen = false;

  function edit(changes: Partial<Pick<NoticeState, 'title' | 'body' | 'audiences' | 'members'>>): void {
    if (!getSnapshot().publishing) change({ ...changes, confirmed: false });
  }

  function toggleAudience(audience: NoticeAudience): void {
    const { audiences } = getSnapshot();
    const others = audience === 'all' ? [] : audiences.filter((one) => one !== 'all' && one !== audience);
    edit({ audiences: audiences.includes(audience) ? others : [...others, audience] });
  }

  function toggleMember(member: NoticeRecipientCandidate): void {
    const { members } = getSnapshot();
    const others = members.filter(({ userId }) => userId !== member.userId);
    edit({ members: hasMember(members, member) ? others : [...others, member].slice(0, MAX_CHOSEN_MEMBERS) });
  }

  function setQuery(query: string): void {
    searches.abort();
    change({ ...noSearch, query });
  }

  async function search(page = 1): Promise<void> {
    const { query, searching, publishing, results } = getSnapshot();
    if (query.trim() === '' || searching || publishing) return;
    const signal = searches.begin();
    change({ searching: true, message: '' });
    try {
      await assertServerPermission(options, 'notice');
      if (signal.aborted) return;
      const path = `${base}/notice-recipient-candidates?q=${encodeURIComponent(query.trim())}&page=${page}&pageSize=20`;
      const { items, total, pageSize } = readCandidatePage(await request(path, { signal }, token));
      if (signal.aborted) return;
      change({
        results: page === 1 ? items : [...results, ...items.filter((item) => !hasMember(results, item))],
        page,
        more: page * pageSize < total,
        searching: false,
        message: items.length === 0 ? '没有找到当前社群的有效成员' : '',
      });
    } catch (error) {
      if (!signal.aborted) change({ searching: false, message: sentenceFor(error, '成员搜索失败') });
    }
  }

  async function send(): Promise<void> {
    const state = getSnapshot();
    if (!maySendNotice(state)) return;
    change({ publishing: true, message: '' });
    try {
      await assertServerPermission(options, 'notice');
      if (!isOpen) return;
      const body = JSON.stringify({
        title: state.title.trim(),
        body: state.body.trim(),
        confirmed: true,
        audiences: state.audiences,
        recipientUserIds: state.members.map(({ userId }) => userId),
      });
      const reply = await request(`${base}/notices`, { method: 'POST', body, retryCount: 0 }, token);
      change({ ...EMPTY, message: `通知已发送给 ${readNoticeReceipt(reply).recipientCount} 位当前有效成员` });
    } catch (error) {
      const message = sentenceFor(error, '通知发布失败，请核对发送结果后再重试');
      change({ publishing: false, confirmed: false, message });
    }
  }

  function open(): () => void {
    isOpen = true;
    return () => {
      isOpen = false;
      searches.abort();
    };
  }

  const confirm = (confirmed: boolean) => change({ confirmed });
  const discard = () => change(noInput);
  return {
    getSnapshot,
    subscribe,
    open,
    edit,
    toggleAudience,
    toggleMember,
    setQuery,
    search,
    confirm,
    send,
    discard,
  };
}
