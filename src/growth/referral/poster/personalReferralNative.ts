import { clipboard } from '../../../platform/clipboard';
import { files } from '../../../platform/files';
import { ownModule } from '../../../platform/ownModule';
import { photoAlbum } from '../../../platform/photoAlbum';
import { shareSheet } from '../../../platform/shareSheet';
import { PersonalReferralError } from '../personalReferralError';
import { createPosterCalls } from './createPosterCalls';

export type ShareAnswer = 'opened' | 'cancelled';

type Call = keyof ReturnType<typeof createPosterCalls>;

const SHARE_CALLS = [
  'prepareReferralPosterShare',
  'openReferralPosterShare',
  'cancelReferralPosterShare',
] as const;

const findPosterCalls = ownModule('ZtvWechatAppPay', () =>
  createPosterCalls({ clipboard, photoAlbum, shareSheet, files }),
);

const unconfirmedShare = () => new PersonalReferralError('系统分享结果尚未确认');

/** Copying, saving and sharing. What the module lacks can't be done. */
export function personalReferralNative() {
  const module = findPosterCalls();
  const has = (name: Call) => typeof module?.[name] === 'function';
  const call = async (name: Call, ...input: string[]): Promise<unknown> =>
    typeof module?.[name] === 'function' ? module[name](...input) : undefined;
  const canShareImage = SHARE_CALLS.every(has);

  async function cancelImage(nonce: string): Promise<void> {
    if (canShareImage) await call('cancelReferralPosterShare', nonce);
  }

  return {
    canCopy: has('copyReferralText'),
    canSave: has('saveReferralPoster'),
    canShareImage,
    cancelImage,

    async copy(text: string): Promise<void> {
      if ((await call('copyReferralText', text)) !== true)
        throw new PersonalReferralError('复制未完成，请重试');
    },

    async save(image: string, code: string): Promise<void> {
      if ((await call('saveReferralPoster', image, code)) !== true) {
        throw new PersonalReferralError('相册保存未完成，请重试');
      }
    },

    async share(title: string, link: string): Promise<ShareAnswer> {
      const outcome = await shareSheet.share({ title, message: `${title}\n${link}` });
      if (outcome === 'unknown') throw unconfirmedShare();
      return outcome === 'shared' ? 'opened' : 'cancelled';
    },

    /** After "opened" the image stays staged, since the other app may still be reading it. */
    async shareImage(
      image: string,
      code: string,
      nonce: string,
      isActive: () => boolean,
      mayContinue = isActive,
    ): Promise<ShareAnswer> {
      if (!canShareImage) throw new PersonalReferralError('当前版本暂不支持分享海报');
      let isInUse = false;
      try {
        if (!isActive() || !mayContinue()) return 'cancelled';
        if ((await call('prepareReferralPosterShare', image, code, nonce)) !== true) {
          throw new PersonalReferralError('海报准备未完成，请重试');
        }
        if (!isActive() || !mayContinue()) return 'cancelled';
        const answer = await call('openReferralPosterShare', nonce);
        if (!isActive() || answer === 'cancelled') return 'cancelled';
        if (answer !== 'opened') throw unconfirmedShare();
        isInUse = true;
        return answer;
      } finally {
        if (!isInUse) await cancelImage(nonce).catch(() => {});
      }
    },
  };
}
