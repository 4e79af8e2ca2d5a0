import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { NonpaymentInputError, UserInputError } from '../../../core/messages/inputErrors';
import { PAGE_SIZE } from '../../../core/paging/pages';
import { requireSandboxAcceptance } from '../../../core/release/useOptionalFullSandboxAcceptance';
import { fieldsOf } from '../../../core/request/apiError';
import {
  appendActivityRegistrationPage,
  isCheckedIn,
  type ManagedRegistration,
  readActivityRegistrationPage,
  readManagedRegistration,
  type RegistrationPage,
} from './managedRegistrations';
import {
  ActivityManagementAccessError,
  failure,
  liveActivity,
  NO_LIST,
  NO_REGISTRATIONS,
  NO_SELECTION,
  told,
  warned,
  type WorkspaceCore,
} from './workspaceState';

const ONCE = { retryCount: 0, suppressSessionExpiry: true } as const;

const statusOf = (error: unknown) => Number(fieldsOf(error).status);
const isLostAccess = (error: unknown) =>
  error instanceof ActivityManagementAccessError || [401, 403].includes(statusOf(error));
const isRefusal = (error: unknown) => statusOf(error) >= 400 && statusOf(error) <= 499;
const unconfirmed = () => new UserInputError('签到结果尚需核对');

/** Who has registered for the open activity, and their check-in. */
export function createRegistrationList(core: WorkspaceCore) {
  const { send, authorizeManagement, getSnapshot, change } = core;
  const reading = createLatestRequest();
  const checking = createLatestRequest();

  function isOpenFor(activityId: string): boolean {
    const state = getSnapshot();
    return core.isShown() && state.registrationsOpen && liveActivity(state)?.id === activityId;
  }

  const heldRow = ({ id, activityId }: ManagedRegistration) =>
    getSnapshot().registrations[activityId]?.items.find((row) => row.id === id);

  function cancel(): void {
    reading.abort();
    checking.abort();
    change({ registrationRead: null });
  }

  function loseAccess(): void {
    cancel();
    change({ ...NO_LIST, ...NO_REGISTRATIONS, ...NO_SELECTION, codes: {}, lastViewedId: null });
  }

  async function readPage(activityId: string, page: number, signal: AbortSignal) {
    await authorizeManagement(signal);
    const path = `/activities/${activityId}/registrations/page?page=${page}&pageSize=${PAGE_SIZE}`;
    const reply = await send(path, { ...ONCE, cache: 'no-store', signal });
    const read = readActivityRegistrationPage(reply, activityId, page);
    await authorizeManagement(signal);
    return read;
  }

  /** Without `from`, it reads as many pages as were held. */
  async function read(activityId: string, from?: RegistrationPage): Promise<void> {
    const signal = reading.begin();
    const last = from ? from.page + 1 : (getSnapshot().registrations[activityId]?.page ?? 1);
    change({ registrationRead: from ? 'more' : 'all', registrationError: '', moreRegistrationsError: '' });
    try {
      let pages = from ?? (await readPage(activityId, 1, signal));
      while (pages.page < Math.min(last, pages.pageCount)) {
        pages = appendActivityRegistrationPage(pages, await readPage(activityId, pages.page + 1, signal));
      }
      if (signal.aborted) return;
      const { registrations, codes } = getSnapshot();
      const isUsed = (id: string) => pages.items.some((row) => row.id === id && row.status !== 'confirmed');
      change({
        registrations: { ...registrations, [activityId]: pages },
        codes: Object.fromEntries(Object.entries(codes).filter(([id]) => !isUsed(id))),
        registrationRead: null,
      });
    } catch (error) {
      if (signal.aborted) return;
      const said = failure(error, '报名名单读取失败，请下拉重试');
      if (isLostAccess(error)) {
        loseAccess();
        change(said);
      } else if (from && !(error instanceof NonpaymentInputError)) {
        change({ moreRegistrationsError: said.message, registrationRead: null });
      } else {
        change({ ...NO_REGISTRATIONS, registrationError: said.message, registrationRead: null });
      }
    }
  }

  async function loadRegistrations(activityId: string, more = false): Promise<void> {
    const { registrationRead, registrations } = getSnapshot();
    if (!isOpenFor(activityId) || registrationRead) return;
    if (core.acceptanceSandbox) {
      return change({ ...NO_REGISTRATIONS, registrationError: '沙箱报名名单已隔离，未读取生产报名或订单。' });
    }
    const held = registrations[activityId];
    if (!more) await read(activityId);
    else if (held && held.page < held.pageCount) await read(activityId, held);
  }

  /** Sent once, and believed only when both the answer and a new read of the list show it. */
  async function checkin(registration: ManagedRegistration): Promise<void> {
    const { id, activityId, ticketTypeId } = registration;
    const { checkingIn, registrationError, codes } = getSnapshot();
    if (checkingIn || registrationError || !isOpenFor(activityId)) return;
    if (registration.status !== 'confirmed' || heldRow(registration)?.status !== 'confirmed') return;
    const checkinCode = (codes[id] ?? '').trim();
    if (checkinCode.length < 8 || checkinCode.length > 64)
      return change({ ...warned('请输入有效的8至64位签到码'), refusedId: id });

    const signal = checking.begin();
    let isSent = false;
    change({ checkingIn: true, ...told('') });
    try {
      if (core.acceptanceSandbox) {
        const acceptance = requireSandboxAcceptance(core.acceptance);
        return change(told(acceptance.simulateAction(`活动报名 ${id} 签到核销`)));
      }
      await authorizeManagement();
      if (signal.aborted) return;
      isSent = true;
      const body = JSON.stringify({ checkinCode });
      const reply = await send(`/activity-registrations/${id}/checkin`, { ...ONCE, method: 'POST', body });
      if (signal.aborted) return;
      const answer = readManagedRegistration(reply, activityId);
      if (answer.id !== id || answer.ticketTypeId !== ticketTypeId || !isCheckedIn(answer))
        throw unconfirmed();
      // This read takes the place of one that began before the check-in and can't show it.
      await read(activityId);
      if (signal.aborted) return;
      const row = heldRow(registration);
      if (!row || !isCheckedIn(row)) throw unconfirmed();
      change(told('签到核销成功，已重新读取报名状态'));
    } catch (error) {
      if (signal.aborted) return;
      let refusedId: string | null = null;
      if (isLostAccess(error)) loseAccess();
      else if (isSent && !isRefusal(error)) {
        change({ registrationError: '签到结果暂未确认，请重新读取报名状态后核对' });
      } else refusedId = id;
      change({ ...failure(error, '签到失败，请核对报名状态后重试'), refusedId });
    } finally {
      change({ checkingIn: false });
    }
  }

  return { loadRegistrations, checkin, cancel };
}
