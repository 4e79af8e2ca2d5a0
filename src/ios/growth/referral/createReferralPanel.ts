/*
 * Holds the state behind one member's referral page and runs its requests: reading the overview,
 * opening a referral, passing it on and paging through invited users. Each request carries a call
 * whose isCurrent joins the caller's stay with an abort signal, and results are written to the
 * shared state only while that holds. Reads and actions have separate signals, and stop ends both.
 * A refusal by the server empties the panel through deny, and an opening with an uncertain outcome
 * leaves createPending set until a read finds the profile.
 */
import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { ensure } from '../../../core/ensure';
import { userFacingError } from '../../../core/messages/userFacing';
import { withPageParams } from '../../../core/paging/pages';
import { passReferralOn, type WayOut } from './passReferralOn';
import {
  PersonalReferralAccessError,
  personalReferralsEnabled,
  readReferralOverview,
  REFERRAL_PATH,
  type ReferralCall,
  requestPersonalReferral,
} from './personalReferral';
import { referralCopyAvailable } from './posterBridge';
import {
  invitedRegistrations,
  type PersonalReferralOverview,
  personalReferralProfile,
  type PersonalReferralProfile,
} from './referralReplies';

export type ReferralAction = 'create' | WayOut;

interface PanelState {
  overview: PersonalReferralOverview | null;
  /** Outlasts the overview while the app is merely inactive. */
  posterSource: PersonalReferralProfile | null;
  loading: boolean;
  /**
   * Null when idle. While set it blocks further actions, and stop reads it to learn whether an
   * opening was cut short.
   */
  acting: ReferralAction | null;
  /** An opening may have reached the server. It has no key, so from then on the panel only reads. */
  createPending: boolean;
  message: string;
  failed: boolean;
  /**
   * True after a refusal with 401 or 403. Other failures of reading, copying or sharing set failed
   * alone.
   */
  denied: boolean;
}

const isRefusal = (failure: unknown) => failure instanceof PersonalReferralAccessError;

/** One member's referral, with one read and one action at a time. `isCurrent` is that of the present stay. */
export function createReferralPanel(token: string) {
  // What load and deny clear together. stop clears the overview but leaves posterSource, so a
  // poster can survive a pause.
  const blank = { overview: null, posterSource: null };
  const { getSnapshot, subscribe, change } = createViewState<PanelState>({
    ...blank,
    loading: false,
    acting: null,
    createPending: false,
    message: '',
    failed: false,
    denied: false,
  });
  const reading = createLatestRequest();
  const action = createLatestRequest();

  // Both conditions are needed: a newer request or stop aborts the signal while the stay goes on,
  // and a stay can end before anything is aborted.
  const callOf = (signal: AbortSignal, holds: () => boolean): ReferralCall => ({
    token,
    signal,
    isCurrent: () => holds() && !signal.aborted,
  });

  // An opening cut short here may still have been carried out by the server, so it turns into
  // createPending instead of being forgotten.
  function stop(): void {
    reading.abort();
    action.abort();
    const { acting, createPending } = getSnapshot();
    change({
      overview: null,
      loading: false,
      acting: null,
      createPending: createPending || acting === 'create',
    });
  }

  // stop comes first because it ends the running calls; their late results then fail isCurrent and
  // can't refill the emptied state.
  function deny(denied: boolean): void {
    stop();
    change({ ...blank, denied, failed: true });
  }

  function fail(failure: unknown, label: string): void {
    deny(isRefusal(failure));
    change({ message: userFacingError(failure, label) });
  }

  // Reads the overview afresh. With expectedCode, given after an opening, the read must show that
  // very code, or the opening counts as unconfirmed.
  async function load(isCurrent: () => boolean, expectedCode?: string): Promise<void> {
    if (!isCurrent()) return;
    const call = callOf(reading.begin(), isCurrent);
    change({ ...blank, message: '', failed: false, loading: true });
    try {
      const overview = await readReferralOverview(call);
      if (!call.isCurrent()) return;
      const { profile } = overview;
      ensure(!expectedCode || profile?.referralCode === expectedCode, '开通结果尚未确认，请查询原结果');
      // Only a profile settles a pending opening. A read that still finds none keeps the flag, so
      // act goes on refusing a second create.
      const createPending = getSnapshot().createPending && !profile;
      change({ overview, posterSource: profile, createPending, denied: false, loading: false });
    } catch (failure) {
      if (!call.isCurrent()) return;
      if (isRefusal(failure)) deny(true);
      change({
        loading: false,
        failed: true,
        message: userFacingError(failure, '个人邀请资料读取失败，请重试'),
      });
    }
  }

  // Posts the opening, then confirms it by reading back. Any failure while current, even an
  // unreadable reply, sets createPending, since the server may have acted already.
  async function create({ signal, isCurrent }: ReferralCall): Promise<void> {
    try {
      const reply = await requestPersonalReferral(
        REFERRAL_PATH,
        { method: 'POST', signal },
        token,
        isCurrent,
      );
      const { referralCode } = personalReferralProfile(reply);
      // Nothing is lost by leaving here: a stop during the request has already set createPending,
      // because acting was 'create'.
      if (!isCurrent()) return;
      change({ createPending: true });
      await load(isCurrent, referralCode);
    } catch (failure) {
      if (!isCurrent()) return;
      if (isRefusal(failure)) deny(true);
      change({ createPending: true, message: '开通结果尚未确认，请查询原结果，勿重复提交。' });
    }
  }

  // Joins the flag to the stay, so switching referrals off midway also silences the result.
  async function passOn(way: WayOut, profile: PersonalReferralProfile, stay: ReferralCall): Promise<void> {
    const call = callOf(stay.signal, () => stay.isCurrent() && personalReferralsEnabled());
    try {
      const message = await passReferralOn(way, profile, call);
      if (call.isCurrent()) change({ message });
    } catch (failure) {
      // fail drops the overview and the poster source too, so after a failed copy or share the
      // profile must be read again.
      if (call.isCurrent())
        fail(failure, way === 'share' ? '分享未完成，请稍后重试' : '复制未完成，请稍后重试');
    }
  }

  async function act(kind: ReferralAction, isCurrent: () => boolean): Promise<void> {
    const { overview, loading, acting, createPending } = getSnapshot();
    if (!isCurrent() || loading || acting || !overview) return;
    const { profile } = overview;
    const isOpen = kind === 'share' ? personalReferralsEnabled() : referralCopyAvailable();
    // Creating needs no profile and no pending opening; the other kinds need a profile and their
    // own switch. Past this line a kind other than 'create' therefore has a profile.
    if (kind === 'create' ? profile || createPending : !profile || !isOpen) return;
    const call = callOf(action.begin(), isCurrent);
    change({ acting: kind, message: '' });
    await (kind !== 'create' && profile ? passOn(kind, profile, call) : create(call));
    // Whoever stopped the action has cleared it already, and another may have begun since.
    if (call.isCurrent()) change({ acting: null });
  }

  // Checks the stay before the try, so a stale call throws without touching the panel. Later
  // failures are recorded in the panel and thrown again, so the list learns of them as well.
  async function loadInvited(page: number, pageSize: number, signal: AbortSignal, isCurrent: () => boolean) {
    ensure(isCurrent(), '请重新打开个人邀请页面');
    try {
      const path = withPageParams('/growth/me/invited-users/page', page, pageSize);
      return invitedRegistrations(
        await requestPersonalReferral(path, { signal }, token, isCurrent),
        page,
        pageSize,
      );
    } catch (failure) {
      if (isCurrent() && !signal.aborted) fail(failure, '邀请记录读取失败，请重新查询');
      throw failure;
    }
  }

  const dropPoster = () => change({ posterSource: null });
  return { getSnapshot, subscribe, load, act, loadInvited, stop, dropPoster };
}
