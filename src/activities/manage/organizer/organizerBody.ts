import { isIsoDateTime } from '../../../core/dateTime';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';

export type OrganizerAction = 'postpone' | 'cancel';

export interface OrganizerDraft {
  startsAt: string;
  endsAt: string;
  registrationEndsAt: string;
  location: string;
  reason: string;
}

export type OrganizerBody = { reason: string } | (Omit<OrganizerDraft, 'reason'> & { message: string });

export const EMPTY_DRAFT: OrganizerDraft = {
  startsAt: '',
  endsAt: '',
  registrationEndsAt: '',
  location: '',
  reason: '',
};

/** The request's body. It's stored and compared as text, so the order of its keys is fixed. */
export function organizerBody(action: OrganizerAction, form: OrganizerDraft): OrganizerBody {
  const reason = form.reason.trim();
  if (!reason || reason.length > 1000) throw new NonpaymentInputError('请填写1至1000字的变更说明');
  if (action === 'cancel') return { reason };

  const { startsAt, endsAt, registrationEndsAt } = form;
  const location = form.location.trim();
  const isSound =
    [startsAt, endsAt, registrationEndsAt].every(isIsoDateTime) &&
    Date.parse(endsAt) > Date.parse(startsAt) &&
    Date.parse(registrationEndsAt) <= Date.parse(startsAt) &&
    location.length <= 500;
  if (!isSound) throw new NonpaymentInputError('请核对开始、结束、报名截止时间与地点');
  return {
    startsAt: new Date(startsAt).toISOString(),
    endsAt: new Date(endsAt).toISOString(),
    registrationEndsAt: new Date(registrationEndsAt).toISOString(),
    location,
    message: reason,
  };
}

export const explanationOf = (body: OrganizerBody): string => ('reason' in body ? body.reason : body.message);

/** Holds a body that was made earlier to the rules again. */
export const rebuiltBody = (action: OrganizerAction, body: OrganizerBody): OrganizerBody =>
  organizerBody(action, { ...EMPTY_DRAFT, ...body, reason: explanationOf(body) });
