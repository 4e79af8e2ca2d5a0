import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { createViewState } from '../../core/createViewState';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { type ActivityPageRecord, ticketOf } from '../free/activityPageRecord';
import {
  androidFreeActivityOriginalRecoveryEnabled,
  androidFreeActivityRegistrationEnabled,
  createAndroidFreeActivityRegistrationClient,
} from '../free/createAndroidFreeActivityRegistrationClient';
import { createFreeActivityClient } from '../free/createFreeActivityClient';
import type { FreeRegistrationResult } from '../free/ownRegistration';
import { paidActivityJournalKey } from '../registration/olderRecords';
import { type ActivityPageState, areTaken, BLANK_DETAILS, type RegistrationDraft } from './activityPageState';

export interface ActivityVisitor {
  accountId: string;
  token: string;
  /** In lower case. */
  activityId: string;
}

const UNREAD = { activity: null, registrations: [], lookup: null, hasPaidJournal: false };

function registeredMessage({ outcome, proof }: FreeRegistrationResult): string {
  if (outcome === 'waitlisted') return '已进入候补，请关注报名状态';
  if (outcome !== 'already_registered') return '免费报名成功';
  return proof === 'current_record' ? '当前已有本人报名；尚未确认原提交回执' : '已有报名，已读取本人当前记录';
}

/** What the page of one activity knows, and what a member can do there. */
export function createActivityPage({ accountId, token, activityId }: ActivityVisitor) {
  const { getSnapshot, subscribe, change } = createViewState<ActivityPageState>({
    ...UNREAD,
    hasStored: false,
    draft: { ticketId: '', ...BLANK_DETAILS },
  });
  const clear = () => change({ ...UNREAD, hasStored: areTaken(getSnapshot()) });
  const noteStored = () => change({ hasStored: true });
  const edit = (changes: Partial<RegistrationDraft>) =>
    change({ draft: { ...getSnapshot().draft, ...changes } });

  /** The operations of one stay in the foreground. Each write answers the sentence for its outcome. */
  function during(isCurrent: () => boolean) {
    const options = {
      accountId,
      token,
      isCurrent,
      request: apiRequest,
      apiUrl: API_URL,
      storage: securePaymentStorage,
      freeOnlyEnabled: androidFreeActivityRegistrationEnabled(),
      onSessionExpired: () => notifySessionExpiredFromExternal(),
    };
    const reading = createFreeActivityClient(options);
    const registering = ({ communityId }: ActivityPageRecord) =>
      createAndroidFreeActivityRegistrationClient({ ...options, communityId });

    async function load(): Promise<void> {
      if (!isCurrent()) return;
      clear();
      const [activity, mine] = await Promise.all([reading.detail(activityId), reading.mine()]);
      if (!isCurrent()) return;
      // The status and the check-in code must show even if the original can't be looked up.
      change({ activity, registrations: mine.filter((one) => one.activityId === activityId) });
      if (!ticketOf(activity, getSnapshot().draft.ticketId)) edit({ ticketId: '' });
      if (androidFreeActivityOriginalRecoveryEnabled()) await lookUpOriginal(activity);
      if (isCurrent()) change({ hasStored: false });
    }

    async function lookUpOriginal(activity: ActivityPageRecord): Promise<void> {
      // The lookup refuses beside this journal, which would keep the member from paying for the seat.
      const paidJournal = await securePaymentStorage.read(paidActivityJournalKey(accountId, activityId));
      if (!isCurrent()) return;
      if (paidJournal !== null) return change({ hasPaidJournal: true });

      const lookup = await registering(activity).lookupOriginalRegistration(activityId);
      if (!isCurrent()) return;
      const { registrations } = getSnapshot();
      const { registration } = lookup;
      const isNew = registration && !registrations.some(({ id }) => id === registration.id);
      change({ lookup, registrations: isNew ? [...registrations, registration] : registrations });
      const ticket = ticketOf(activity, lookup.ticketId);
      if (ticket) edit({ ticketId: ticket.id });
    }

    return {
      load,

      async register(activity: ActivityPageRecord): Promise<string> {
        const { ticketId, name, phone, answers } = getSnapshot().draft;
        let result: FreeRegistrationResult;
        try {
          result = await registering(activity).register(activityId, ticketId, name, phone, answers);
        } catch (failure) {
          await load().catch(() => undefined);
          throw failure;
        }
        noteStored();
        await load();
        return registeredMessage(result);
      },

      async retryOriginal(activity: ActivityPageRecord): Promise<string> {
        await registering(activity).retryOriginalRegistration(activityId);
        await load();
        return '原报名已核对，请查看报名状态';
      },

      async cancel(registrationId: string): Promise<string> {
        await reading.cancel(registrationId, activityId);
        // A registration that was made on another phone has no original here, which the reading refuses.
        await load().catch(() => undefined);
        return '免费报名已取消';
      },
    };
  }

  return { getSnapshot, subscribe, clear, noteStored, edit, during };
}
