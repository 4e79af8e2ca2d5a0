/*
 * Turns scanned text into a credential, verifies it and performs the check-in. prepareCheckin
 * makes a preview for the organiser; submitCheckin takes it back, prepares everything again and
 * compares the fingerprints before it sends its one write. Doubt at any step throws. The signal
 * and isCurrent are tested again after the awaits, because the screen may have been left
 * meanwhile.
 */
import { haveDistinctIds } from '../../../core/areDistinct';
import { ensure } from '../../../core/ensure';
import { isUuidText } from '../../../core/ids';
import type { Send } from '../../../core/request/scopedRequest';
import { is } from '../../../core/shape';
import { systemClock } from '../../../platform/clock';
import { operationRequests } from '../../operationRequests';
import {
  type ActivityRegistration,
  checkinPath,
  checkinRequest,
  registrationOf,
} from '../activityRegistration';
import {
  type ActivityContext,
  activityPath,
  type ManagedActivityRecord,
  requireManagedActivity,
} from '../managedActivity';
import { assertCheckedIn } from '../operationRules';
import { requireActivityManager } from '../verifyActivityWrite';

const PREVIEW_MS = 90_000;

/**
 * useTicketScan compares error messages with this text to show it unchanged, while other scan
 * failures get a general sentence.
 */
export const NOT_A_TICKET = '请扫描Zentrova活动票券二维码';
const RIGHT_LOST = '当前账号或活动管理权限已变化，请重新进入';
const SCAN_ENDED = '本次扫码已结束，请重新扫码';

export interface TicketCredential {
  registrationId: string;
  code: string;
}

export interface CheckinPreview {
  credential: TicketCredential;
  activity: ManagedActivityRecord;
  registration: ActivityRegistration;
  ticketName: string;
  /** All that the organiser's confirmation is about. */
  fingerprint: string;
  expiresAt: number;
}

export function parseTicketCredential(scanned: unknown): TicketCredential {
  const text = is.text(0, 100).read(scanned)?.trim() ?? '';
  // A code 0a1b2c3d comes out as 0A1B2C3D and the id in lower case, so the casing of the QR text
  // makes no difference. Without a match both are undefined and the next line throws.
  const [, id, code] = /^ztv-ticket:v1:(.{36}):([\da-f]{8})$/i.exec(text) ?? [];
  ensure(isUuidText(id) && code, NOT_A_TICKET);
  return { registrationId: id.toLowerCase(), code: code.toUpperCase() };
}

/**
 * The whole list is checked before the search, so one malformed or foreign row fails the lookup of
 * any ticket. Undefined means that the list is sound but lacks this id.
 */
async function findRegistration(send: Send, activityId: string, registrationId: string) {
  const reply = await send(activityPath(activityId, 'registrations'));
  return is
    .list(registrationOf(activityId))
    .where(haveDistinctIds)
    .require(reply, () => new Error('报名记录与当前活动不匹配，请刷新核对'))
    .find(({ id }) => id === registrationId);
}

/** Verifies a ticket against the server, and changes nothing. */
export async function prepareCheckin(
  context: ActivityContext,
  activityId: string,
  credential: TicketCredential,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<CheckinPreview> {
  const send = operationRequests(context, signal, isCurrent);
  await requireActivityManager(context, signal, isCurrent, RIGHT_LOST);
  const activity = requireManagedActivity(
    await send(activityPath(activityId, 'manage')),
    context,
    activityId,
  );
  ensure(
    !['cancelled', 'draft', 'pending_review', 'rejected'].includes(activity.status),
    '当前活动不能签到，请核对活动状态',
  );
  const registration = await findRegistration(send, activityId, credential.registrationId);
  ensure(registration, '这张票券不属于当前活动');
  const { id, ticketTypeId, attendeeName, attendeePhoneMasked, amountMinor, status, createdAt } =
    registration;
  const ticket = activity.tickets.find((one) => one.id === ticketTypeId);
  // The check-in time is tested besides the status, so a row that still says confirmed but already
  // has a time is refused.
  ensure(
    ticket && status === 'confirmed' && registration.checkedInAt === null,
    '票券已使用或状态已变化，不能再次核销',
  );
  // The scanned code is in upper case already, so only the server's needs converting. A null code
  // becomes undefined and matches nothing.
  ensure(registration.checkinCode?.toUpperCase() === credential.code, '票券凭证已变化，请出示最新票券');
  // Asked a second time because the right can be lost while the activity and the list are being
  // read.
  await requireActivityManager(context, signal, isCurrent, RIGHT_LOST);
  ensure(!signal.aborted && isCurrent(), SCAN_ENDED);

  // A fixed order of 13 values makes two previews comparable as plain text. A renamed ticket or a
  // new updatedAt is enough to make them differ.
  const fingerprint = JSON.stringify(
    [
      [activity.id, activity.communityId, activity.updatedAt, activity.status, ticket.id, ticket.name],
      [id, ticketTypeId, attendeeName, attendeePhoneMasked, amountMinor, status, createdAt],
    ].flat(),
  );
  // Counted from the end of the checks, not from the scan: a preview ready at 10,000 ms ends at
  // 100,000, and that very instant counts as expired.
  const expiresAt = systemClock.now() + PREVIEW_MS;
  return { credential, activity, registration, ticketName: ticket.name, fingerprint, expiresAt };
}

/** Verifies the ticket again, checks it in once, and ends only when the server's list shows that. */
export async function submitCheckin(
  context: ActivityContext,
  activityId: string,
  preview: CheckinPreview,
  signal: AbortSignal,
  isCurrent: () => boolean,
  onDispatch: () => void,
): Promise<void> {
  const send = operationRequests(context, signal, isCurrent);
  const hasExpired = () => systemClock.now() >= preview.expiresAt;
  ensure(!hasExpired(), '票券预览已过期，请重新扫码核对');
  const fresh = await prepareCheckin(context, activityId, preview.credential, signal, isCurrent);
  // The time is tested again because the fresh checks take time too. The limit is that of the
  // preview the organiser saw, not the later one in fresh.
  ensure(fresh.fingerprint === preview.fingerprint && !hasExpired(), '活动或票券资料已变化，请重新扫码确认');
  ensure(!signal.aborted && isCurrent(), SCAN_ENDED);

  const before = fresh.registration;
  // Has to come before the send: from here on a failure no longer means that nothing happened, and
  // the caller must know that even if no reply arrives.
  onDispatch();
  // Sends the code as the fresh row spells it, not the scanned one in upper case.
  assertCheckedIn(await send(checkinPath(before.id), checkinRequest(before.checkinCode)), before);
  const after = await findRegistration(send, activityId, before.id);
  ensure(after, '原报名记录尚未确认，请刷新核对');
  assertCheckedIn(after, before);
  await requireActivityManager(context, signal, isCurrent, RIGHT_LOST);
  ensure(!signal.aborted && isCurrent(), '请刷新原报名记录核对签到结果');
}
