import { whilePicking } from '../../../core/currentness/whilePicking';
import { createKeyedTurns } from '../../../platform/keyedTurns';
import type { Clipboard, Files, PhotoAlbum, ShareSheet } from '../../../platform/ports';
import { referralCode } from '../referralRecords';
import { posterImage, posterNonce } from './personalReferralPoster';

interface PosterPorts {
  clipboard: Clipboard;
  photoAlbum: PhotoAlbum;
  shareSheet: ShareSheet;
  files: Files;
}

const malformed = () => new Error('The poster is malformed.');

const bytesOf = (image: string) =>
  Uint8Array.from(atob(posterImage.require(image, malformed)), (byte) => byte.charCodeAt(0));

const nameFor = (code: string) => `zentrova-${referralCode.require(code, malformed)}`;

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  );

/** The poster calls of the module `ZtvWechatAppPay`. None of them needs WeChat. */
export function createPosterCalls({ clipboard, photoAlbum, shareSheet, files }: PosterPorts) {
  /** The file in the cache that is staged under each nonce. */
  const staged = new Map<string, string>();
  // A release waits for the staging before it, or it would leave that file behind.
  const inTurn = createKeyedTurns();

  async function saveReferralPoster(image: string, code: string): Promise<boolean> {
    const picture = { name: `${nameFor(code)}.png`, bytes: bytesOf(image) };
    // Android's question for the permission takes the app to the background.
    return whilePicking(() => photoAlbum.savePng(picture)).catch(() => false);
  }

  return {
    copyReferralText: (text: string) => succeeds(clipboard.write(text)),
    ...(photoAlbum.isAvailable() && { saveReferralPoster }),

    prepareReferralPosterShare: (image: string, code: string, nonce: string) =>
      inTurn(nonce, async () => {
        const cache = files.cacheDirectory();
        if (!cache) return false;
        const uri = `${cache}${nameFor(code)}-${posterNonce.require(nonce, malformed)}.png`;
        staged.set(nonce, uri);
        return succeeds(files.writeBytes(uri, bytesOf(image)));
      }),

    async openReferralPosterShare(nonce: string): Promise<'opened' | 'cancelled'> {
      const fileUri = staged.get(nonce);
      if (!fileUri) throw new Error('No poster is staged.');
      const outcome = await shareSheet.share({ title: '分享海报', fileUri, mimeType: 'image/png' });
      return outcome === 'dismissed' ? 'cancelled' : 'opened';
    },

    cancelReferralPosterShare: (nonce: string) =>
      inTurn(nonce, async () => {
        const uri = staged.get(nonce);
        staged.delete(nonce);
        if (uri) await files.remove(uri);
      }),
  };
}
