import { useEffect, useMemo, useState } from 'react';

import type { Operation } from '../../core/currentness/createOperations';
import { useOperation } from '../../core/currentness/useOperation';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJsonText } from '../../core/json';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { createMemberReportTarget } from '../../navigation/memberReportTarget';
import type { AppScreen, Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useAskedExit } from '../../navigation/useAskedExit';
import { useLatest } from '../../navigation/useLatest';
import { dialogs } from '../../platform/dialogs';
import { useCutShortSave } from '../useCutShortSave';
import { isDemotion, memberDraft, type MemberDraft } from './change/memberUpdate';
import { type CommunityMember, MEMBER_STATUSES } from './communityMember';
import type { MemberPage, MemberView } from './createCommunityMembersClient';
import type { MemberFilters } from './memberQuery';
import { openCommunityMembersClient } from './openCommunityMembersClient';

const PAGE_SIZE = 20;

export interface MembersScope {
  token: string;
  communityId: string;
  navigate: Navigate;
  onBack: () => void;
  /** The route that shows the screen. The shell heeds only its unsaved edits and steps back. */
  route?: AppScreen;
}

interface ShownPage extends MemberPage {
  filters: MemberFilters;
  /**
   * How many other searches have begun since. These members stay on show until the first of them ends, as nobody may take
   * them for what it has found.
   */
  searchesSince: number;
}

export interface OpenProfile extends MemberView {
  draft: MemberDraft;
}

const mayChange = ({ state, mutationAvailable, currentMemberMissing, member, owner }: MemberView) =>
  state !== 'pending' &&
  mutationAvailable !== false &&
  !currentMemberMissing &&
  member.role !== 'owner' &&
  (owner || member.role !== 'admin');

const mayDiscard = () =>
  isConfirmed(
    '放弃未保存的成员设置？',
    '已提交但未确认的操作记录不会删除。',
    { text: '放弃修改', style: 'destructive' },
    '继续编辑',
  );

function maySave({ member, draft }: OpenProfile): Promise<boolean> {
  const effect = isDemotion(member, draft) ? '降为非管理员后会清空原管理权限。' : '请确认角色和权限设置。';
  return isConfirmed('保存成员设置？', `${effect}解除移除或黑名单不会延长会员有效期。`, { text: '确认保存' });
}

function savedSentence({ state, receipt, member }: MemberView): string {
  if (state === 'pending') return '操作结果尚未确认，请核对这位成员，不要重复提交。';
  if (receipt) return '本次成员修改已核实，继续修改前请重新加载成员资料。';
  return `已核对成员设置，当前状态：${MEMBER_STATUSES[member.status]}。`;
}

/** A save that finds an earlier change open only settles that one. */
const saveSentence = (view: MemberView) =>
  view.state === 'recovered'
    ? '上次成员修改已核实，本次修改没有提交。请重新加载成员资料后再修改。'
    : savedSentence(view);

export function useMembers({
  token,
  communityId,
  navigate,
  onBack,
  route = 'communitySettings',
}: MembersScope) {
  const [filters, setFilters] = useState<MemberFilters>({});
  const [page, setPage] = useState<ShownPage | null>(null);
  const [opened, setProfile] = useState<OpenProfile | null>(null);
  const { isCurrent, busy, message, failed, run, askAndRun, say } = useOperation([token, communityId], {
    sentenceFor: nonpaymentError,
  });

  const client = useMemo(() => {
    function onPermissionDenied(): void {
      setPage(null);
      setProfile(null);
    }
    return openCommunityMembersClient({ token, communityId, isCurrent, onPermissionDenied });
  }, [token, communityId, isCurrent]);

  /** The old page stays until the new one is there, and with it the button under the finger. */
  const loadPage = (wanted: MemberFilters, number: number, onShow?: () => void) =>
    run(async (running) => {
      if (!isSameJsonText(wanted, page?.filters))
        setPage((now) => now && { ...now, searchesSince: now.searchesSince + 1 });
      const loaded = await client.page({ ...wanted, page: number, pageSize: PAGE_SIZE });
      if (!running.isCurrent()) return;
      setPage({ ...loaded, filters: wanted, searchesSince: 0 });
      onShow?.();
    });

  const showing =
    (read: () => Promise<MemberView>, sentenceOf?: (view: MemberView) => string): Operation =>
    async (running) => {
      const view = await read();
      const { member, state, currentMemberMissing } = view;
      if (running.isCurrent()) {
        setProfile({ ...view, draft: memberDraft(member) });
        // The list behind the profile has them as they were. An open change has them as they were before it.
        const current = (one: CommunityMember) => (one.userId === member.userId ? member : one);
        if (state !== 'pending' && !currentMemberMissing)
          setPage((now) => now && { ...now, items: now.items.map(current) });
      }
      return sentenceOf?.(view);
    };
  const loading = ({ userId }: CommunityMember) => showing(() => client.load(userId));

  const { isCutShort, look, follow } = useCutShortSave(run, opened, async ({ member, history }, running) => {
    const view = await client.load(member.userId);
    // Whatever never left can be saved as it stands.
    if (view.state === 'ready' && isSameJsonText(view.history, history)) return;
    return showing(async () => view, savedSentence)(running);
  });
  const profile: OpenProfile | null = opened && isCutShort ? { ...opened, state: 'pending' } : opened;

  const latest = useLatest({ page, profile, loadPage });
  useEffect(() => void latest.current.loadPage({}, 1), [latest]);

  const editable = profile !== null && mayChange(profile) && !busy;
  const dirty =
    profile !== null &&
    profile.state !== 'pending' &&
    !isSameJsonText(profile.draft, memberDraft(profile.member));
  const discard = () => setProfile((now) => now && { ...now, draft: memberDraft(now.member) });
  const exit = useAskedExit(route, dirty, discard, busy);
  const mayLeave = async () => !dirty || ((await mayDiscard()) && isCurrent());

  async function back(): Promise<void> {
    if (busy) return;
    if (!profile) onBack();
    else if (await mayLeave()) setProfile(null);
  }
  useAndroidLocalBack(route, true, () => void back());

  async function showRecords({ userId }: CommunityMember): Promise<void> {
    const target = createMemberReportTarget(communityId, userId);
    if (target && (await mayLeave())) exit(() => navigate('memberEvents', target));
  }

  async function openMenu(member: CommunityMember): Promise<void> {
    const choice = await dialogs.show({
      title: member.nickname,
      message: '成员操作',
      dismissible: true,
      buttons: [{ text: '查看成员资料' }, { text: '查看操作记录' }, { text: '取消', style: 'cancel' }],
    });
    if (!isCurrent() || latest.current.page !== page) return;
    if (choice === 0) await run(loading(member));
    if (choice === 1) await showRecords(member);
  }

  async function save(): Promise<void> {
    if (!editable || !dirty) return;
    await askAndRun(
      async () => (await maySave(profile)) && latest.current.profile === profile,
      (running) => {
        const { member, draft, memberVersion } = profile;
        return showing(
          () => follow(client.save(member, draft, memberVersion), running),
          saveSentence,
        )(running);
      },
    );
  }

  return {
    filters,
    actorId: page?.actorId,
    page: page && page.searchesSince <= (busy ? 1 : 0) ? page : null,
    profile,
    busy,
    message,
    failed,
    editable,
    dirty,
    filter: (change: MemberFilters) => setFilters((now) => ({ ...now, ...change })),
    search: () => loadPage(filters, 1),
    turnPage: (step: 1 | -1, onShow: () => void) => page && loadPage(page.filters, page.page + step, onShow),
    open(member: CommunityMember) {
      if (isCutShort) return look();
      return dirty ? askAndRun(mayDiscard, loading(member)) : run(loading(member));
    },
    edit(change: Partial<MemberDraft>): void {
      if (editable) setProfile((now) => now && { ...now, draft: { ...now.draft, ...change } });
    },
    loseAccess(status: 401 | 403): void {
      setPage(null);
      setProfile(null);
      say(nonpaymentError({ status }), { failed: true });
    },
    openMenu,
    showRecords,
    save,
    back,
  };
}

export type Members = ReturnType<typeof useMembers>;
