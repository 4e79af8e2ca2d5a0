/*
 * Fits the shared player frame to Android by supplying its nonce, document options, wording and
 * the one page error that merely pauses. The toggle event is left out of the props, as the
 * document is made with asksToToggle off.
 */
import { createAndroidSecureNonce } from '../../../core/secureIds';
import type { PlayerFrameEvents } from './createPlayerAttempt';
import { playerDocument } from './playerDocument';
import { PlayerFrame, type PlayerFrameKind } from './PlayerFrame';
import type { PrivatePlayerSession } from './playerSession';

const ANDROID: PlayerFrameKind = {
  createNonce: () => createAndroidSecureNonce(),
  createDocument: (session, nonce) =>
    playerDocument(session, nonce, { requiresServiceWorker: false, asksToToggle: false }),
  pausingCodes: ['command-failed'],
  label: '视频播放器',
  loadingText: '正在准备视频…',
  errorTitle: '视频暂时无法播放',
  errorText: () => '播放未能继续，请点击下方重新加载；仍有问题时请重新打开本课。',
  reloadTitle: '重新加载视频',
};

interface Props extends Omit<PlayerFrameEvents, 'onTogglePlayback'> {
  previewDocument: PrivatePlayerSession;
  previewKey: string;
}

export function AndroidAliyunPrivatePlayerFrame({ previewDocument, previewKey, ...events }: Props) {
  // A new previewKey mounts the frame afresh, so even the same session gets a new page and nonce.
  return <PlayerFrame key={previewKey} kind={ANDROID} session={previewDocument} {...events} />;
}
