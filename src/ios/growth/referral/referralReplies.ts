/*
 * Turns untyped server replies about referrals into checked values, throwing a displayable
 * sentence when something doesn't fit. Each reader first refuses unknown fields, then checks the
 * known ones and builds a new object from them. The exported types are derived from the readers,
 * so a type changes with its checks. Two readers also take what was asked for, a page or a code,
 * and hold the reply against it.
 */
import { areDistinct } from '../../../core/areDistinct';
import { isIsoDateTime } from '../../../core/dateTime';
import { ensure } from '../../../core/ensure';
import { isRecord, isSafeInteger, type JsonRecord } from '../../../core/json';
import { pagesOf } from '../../../core/paging/checkedPage';
import { PRODUCTION_WEB_ORIGIN } from '../../../core/settings';
import { is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { referralCode as codeShape } from '../../../growth/referral/referralRecords';

const UNCLEAR = '个人邀请资料暂时无法确认，请稍后重试';
const UNCLEAR_LIST = '邀请注册记录暂时无法确认，请重试';

/** Refuses a field too many. One that is missing fails its own check, which has a sentence of its own. */
function onlyFields(reply: unknown, ...names: string[]): JsonRecord {
  // A missing field passes here and arrives as undefined at its own check: an overview without a
  // count fails with the sentence about the number of people.
  ensure(isRecord(reply) && Object.keys(reply).every((name) => names.includes(name)), UNCLEAR);
  return reply;
}

function boundedText(value: unknown, maxLength: number): string {
  // The pattern refuses control characters such as tabs and line breaks, so a name stays on one
  // line. Length is counted in UTF-16 units, so an emoji outside the basic plane takes two.
  ensure(isFilledText(value) && value.length <= maxLength && /^[ -~\u0080-\uffff]+$/.test(value), UNCLEAR);
  return value;
}

function time(value: unknown): string {
  // The date check comes first; the limit of 40 then bounds the text that is kept.
  ensure(isIsoDateTime(value), UNCLEAR);
  return boundedText(value, 40);
}

function count(value: unknown): number {
  ensure(isSafeInteger(value, 0), '邀请人数暂时无法确认，请稍后重试');
  return value;
}

/**
 * The result has the same four fields it accepts, so it can be read again, as posterBridge does
 * before using a profile.
 */
export function personalReferralProfile(reply: unknown) {
  const sent = onlyFields(reply, 'referralCode', 'referralUrl', 'displayName', 'createdAt');
  const referralCode = boundedText(sent.referralCode, 23);
  const referralUrl = boundedText(sent.referralUrl, 180);
  // The link must be exactly the origin, /r/ and the code. Two checked profiles with equal links
  // therefore have equal codes, on which confirmReferral relies.
  ensure(
    codeShape.read(referralCode) && referralUrl === `${PRODUCTION_WEB_ORIGIN}/r/${referralCode}`,
    '个人邀请链接暂时无法确认，请刷新后重试',
  );
  const displayName = boundedText(sent.displayName, 200);
  return { referralCode, referralUrl, displayName, createdAt: time(sent.createdAt) };
}
export type PersonalReferralProfile = ReturnType<typeof personalReferralProfile>;

export function personalReferralOverview(reply: unknown) {
  const { profile, invitedRegistrationCount: invited } = onlyFields(
    reply,
    'profile',
    'invitedRegistrationCount',
  );
  // Null is a valid answer for either field, but undefined is not. A null profile is what lets the
  // panel offer an opening.
  return {
    profile: profile === null ? null : personalReferralProfile(profile),
    invitedRegistrationCount: invited === null ? null : count(invited),
  };
}
export type PersonalReferralOverview = ReturnType<typeof personalReferralOverview>;

function invitedRegistration(entry: unknown) {
  const sent = onlyFields(entry, 'publicId', 'displayName', 'registeredAt');
  const publicId = boundedText(sent.publicId, 24);
  // Requires four to sixteen digits with no leading zero: ZTV1000 passes, ZTV0100 doesn't.
  ensure(/^ZTV[1-9]\d{3,15}$/.test(publicId), UNCLEAR_LIST);
  return { publicId, displayName: boundedText(sent.displayName, 200), registeredAt: time(sent.registeredAt) };
}
export type InvitedRegistration = ReturnType<typeof invitedRegistration>;

export function invitedRegistrations(reply: unknown, page: number, pageSize: number) {
  const sent = onlyFields(reply, 'items', 'page', 'pageSize', 'total', 'pageCount');
  const total = count(sent.total);
  // The most items this page can hold. With a total of 22 and a size of 10, page 3 has room for 2;
  // page 4 would give -8, which becomes 0. Fewer items are accepted, more are not.
  const room = Math.max(0, Math.min(pageSize, total - (page - 1) * pageSize));
  const { items } = is
    .record({
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      pageCount: is.equal(pagesOf(total, pageSize)),
      items: is.list(is.readBy(invitedRegistration), 0, room),
    })
    .require(sent, () => new Error(UNCLEAR_LIST));
  // The list identifies entries by publicId, so a repeated one would make two rows
  // indistinguishable.
  ensure(areDistinct(items.map(({ publicId }) => publicId)), UNCLEAR_LIST);
  return { items, page, pageSize, total };
}
export type InvitedRegistrationPage = ReturnType<typeof invitedRegistrations>;

export function personalReferralPreview(reply: unknown, referralCode: string) {
  const sent = onlyFields(reply, 'referralCode', 'inviterDisplayName', 'description');
  // Compared with the code asked for before the texts are read, so an answer about another
  // referral gets the sentence about changed content.
  ensure(sent.referralCode === referralCode, '邀请内容已变化，请刷新后重试');
  const inviterDisplayName = boundedText(sent.inviterDisplayName, 200);
  return { referralCode, inviterDisplayName, description: boundedText(sent.description, 500) };
}
export type PersonalReferralPreview = ReturnType<typeof personalReferralPreview>;
