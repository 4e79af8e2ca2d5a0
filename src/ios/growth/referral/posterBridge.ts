/*
 * Wraps the native module that draws posters and writes referral text to the clipboard. Operations
 * are looked up by name at the moment of use, and replies are checked before they are believed.
 * Posters and prepared copies are held by the module under an id and have to be released:
 * renderReferralPoster passes that duty to its caller, while performReferralCopy releases its own.
 * The referral flag is tested before the module is asked for anything outward.
 */
import { ensure } from '../../../core/ensure';
import { isUuidText } from '../../../core/ids';
import { isOneOf, recordOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { nativeModules } from '../../../platform/nativeModules';
import { personalReferralsEnabled } from './personalReferral';
import { personalReferralProfile, type PersonalReferralProfile } from './referralReplies';

const findModule = () => nativeModules.find('ZTVReferralPoster');

/**
 * Throws at once if the module or the operation is missing. Reflect.apply keeps the module as the
 * receiver, which a detached function would lose.
 */
function call(name: string, ...inputs: string[]): unknown {
  const module = findModule();
  const operation = module?.[name];
  ensure(typeof operation === 'function', '当前安装包暂不支持邀请海报');
  return Reflect.apply(operation, module, inputs);
}

/**
 * The await sits inside the try, so a missing operation and a rejected promise are both swallowed.
 * Callers can therefore drop the promise.
 */
async function release(name: 'release' | 'releaseCopy', id: string): Promise<void> {
  try {
    await call(name, id);
  } catch {
    // Nothing more can be done about what the module won't let go of.
  }
}

/**
 * Never throws, so components can call it while rendering. The strict comparison means the module
 * has to answer synchronously: a promise would count as unavailable.
 */
export function referralPosterAvailable(): boolean {
  try {
    return personalReferralsEnabled() && call('available') === true;
  } catch {
    return false;
  }
}

export const referralCopyAvailable = (): boolean =>
  referralPosterAvailable() &&
  ['prepareCopy', 'copyValue', 'releaseCopy'].every((name) => typeof findModule()?.[name] === 'function');

async function callForPoster(name: string, ...inputs: string[]) {
  ensure(referralPosterAvailable(), '当前安装包暂不支持邀请海报');
  return recordOf(await call(name, ...inputs));
}

/**
 * Builds the shape for one link: the address the module reports and the one it read back must both
 * equal it, so a picture for another referral is refused.
 */
const posterOf = (link: string) =>
  is.record({
    id: isUuidText,
    uri: is.text(1, 4_000_000).where((uri) => /^data:image\/png;base64,[A-Za-z0-9+/=]+$/.test(uri)),
    canonicalURL: is.equal(link),
    /** What the module has read back from the picture's QR code. */
    decodedURL: is.equal(link),
    width: is.equal(1080),
    height: is.equal(1440),
  });
export type ReferralPosterHandle = Checked<typeof posterOf>;

export const releaseReferralPoster = (id: string): void => void release('release', id);

/** Whoever gets the handle has to release it. */
export async function renderReferralPoster(profile: PersonalReferralProfile): Promise<ReferralPosterHandle> {
  // Checks the profile again before it reaches the module; a profile already read passes, as it
  // has just the four fields allowed.
  const { referralUrl, referralCode, displayName } = personalReferralProfile(profile);
  const rendered = await callForPoster('render', referralUrl, referralCode, displayName);
  const poster = posterOf(referralUrl).read(rendered);
  // The caller gets no handle for a refused poster, so it is released here, by whatever text id
  // came with it, even one that isn't a UUID.
  if (!poster && typeof rendered.id === 'string') releaseReferralPoster(rendered.id);
  ensure(poster, '海报内容未能核对，请重新生成');
  return poster;
}

/**
 * Statuses are tied to their action: 'shared' in reply to a save is refused as unconfirmed.
 */
const OUTCOMES = { save: ['saved', 'denied', 'cancelled'], share: ['shared', 'cancelled'] } as const;

export async function performReferralPosterAction(kind: 'save' | 'share', poster: ReferralPosterHandle) {
  const { status } = await callForPoster(kind, poster.id, poster.canonicalURL);
  ensure(isOneOf(OUTCOMES[kind], status), '操作结果尚未确认，请检查相册或分享记录');
  return status;
}

/**
 * Copies in two steps, prepareCopy and then copyValue, with validity tested before, between and
 * after. Invalid calls answer 'cancelled'; mismatched or unknown replies throw.
 */
export async function performReferralCopy(
  profile: PersonalReferralProfile,
  which: 'code' | 'link',
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<'copied' | 'cancelled'> {
  const isValid = () => personalReferralsEnabled() && !signal.aborted && isCurrent();
  if (!isValid()) return 'cancelled';
  ensure(referralCopyAvailable(), '当前安装包暂不支持一键复制');
  const { referralUrl, referralCode } = personalReferralProfile(profile);
  const prepared = recordOf(await call('prepareCopy', referralUrl, referralCode));
  const id = textOf(prepared.id);
  const forget = () => void release('releaseCopy', id);
  try {
    ensure(
      isUuidText(id) && prepared.canonicalURL === referralUrl && prepared.referralCode === referralCode,
      '复制内容未能核对，请重试',
    );
    // A listener added to a signal that has already aborted never fires. The check below covers an
    // abort during prepareCopy, and the finally block then releases.
    signal.addEventListener('abort', forget);
    if (!isValid()) return 'cancelled';
    const { status } = recordOf(await call('copyValue', id, referralUrl, which));
    // An abort during copyValue makes even a 'copied' reply count as cancelled.
    if (!isValid()) return 'cancelled';
    ensure(status === 'copied' || status === 'cancelled', '复制结果尚未确认，请重试');
    return status;
  } finally {
    signal.removeEventListener('abort', forget);
    // Runs on success, cancellation and failure alike. After an abort it asks a second time, and
    // release ignores a refusal.
    if (id) forget();
  }
}
