import { createViewState } from '../../core/createViewState';
import { createPersonalReferralClient, type PersonalReferralOptions } from './createPersonalReferralClient';
import {
  PersonalReferralError,
  personalReferralMessage,
  PersonalReferralRetiredError,
} from './personalReferralError';
import type { InvitedUsersPage, PersonalReferralOverview, PersonalReferralProfile } from './referralRecords';

interface PromotionState {
  overview: PersonalReferralOverview | null;
  invited: InvitedUsersPage | null;
  refreshing: boolean;
  message: string;
}

type Member = Pick<
  PersonalReferralOptions,
  'accountId' | 'token' | 'request' | 'isCurrent' | 'onSessionExpired'
>;

const NOTHING = { overview: null, invited: null };

/** The promotion page for one stay in the foreground. */
export function createPromotionPage(member: Member) {
  const state = createViewState<PromotionState>({ ...NOTHING, refreshing: false, message: '' });
  let running: object | null = null;

  function show(next: Partial<PromotionState>): void {
    if (member.isCurrent()) state.change(next);
  }
  const showFailure = (failure: unknown) => show({ ...NOTHING, message: personalReferralMessage(failure) });

  const client = createPersonalReferralClient({
    ...member,
    enabled: () => true,
    onReadFailure: showFailure,
    onAccessDenied(status) {
      running = null;
      showFailure({ status });
      show({ refreshing: false });
    },
  });

  async function run(operation: () => Promise<void>): Promise<void> {
    if (running || !member.isCurrent()) return;
    const own = (running = {});
    show({ refreshing: true, message: '' });
    try {
      await operation();
    } catch (failure) {
      if (!(failure instanceof PersonalReferralRetiredError)) showFailure(failure);
    }
    if (running !== own) return;
    running = null;
    show({ refreshing: false });
  }

  const showInvited = async (page: number) => show({ invited: await client.invited(page) });

  const refresh = () =>
    run(async () => {
      show(NOTHING);
      const overview = await client.overview();
      show({ overview });
      if (overview.profile) await showInvited(1);
    });

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    open() {
      void refresh();
      return () => void (running = null);
    },
    refresh,
    turnTo: (page: number) => run(() => showInvited(page)),

    openProfile: () =>
      run(async () => {
        const { referralCode } = await client.ensure();
        const overview = await client.overview();
        if (overview.profile?.referralCode !== referralCode) {
          throw new PersonalReferralError('开通结果尚未确认，请重新查询');
        }
        show({ overview });
        await showInvited(1);
      }),

    /** Fails unless the server still has the profile that is about to be passed on. */
    async verify(shown: PersonalReferralProfile): Promise<void> {
      const { profile } = await client.overview();
      // The reader has seen to it that the same code has the same link.
      if (profile?.referralCode !== shown.referralCode || profile.displayName !== shown.displayName) {
        throw new PersonalReferralError('推广资料已变化，请重新查询');
      }
    },
  };
}
