import { Platform } from 'react-native';

import { createAndroidSecureNonce } from '../../../core/secureIds';
import type { PlayerFrameEvents } from '../../../courses/preview/player/createPlayerAttempt';
import { createPrivateVODDocument } from '../../../courses/preview/player/playerDocument';
import { PlayerFrame, type PlayerFrameKind } from '../../../courses/preview/player/PlayerFrame';
import { requiresPrivateVODServiceWorker } from '../../../courses/preview/player/playerProtocol';
import type { PrivatePlayerSession } from '../../../courses/preview/player/playerSession';
import { shutPaths } from '../../../platform/shutPaths';

/** A browser has no system version, and would count as an old iPhone. */
const needsServiceWorker = () =>
  Platform.OS !== 'web' && requiresPrivateVODServiceWorker(shutPaths.modes().platform, Platform.Version);

const IOS: PlayerFrameKind = {
  createNonce: () => createAndroidSecureNonce(),
  createDocument: (session, nonce) => createPrivateVODDocument(session, nonce, needsServiceWorker()),
  label: 'ZTV 私有加密播放器',
  loadingText: '正在启动 ZTV 私有加密播放器…',
  errorTitle: '私有加密播放器暂时不可用',
  errorText: (code) =>
    code === 'service-worker-unavailable'
      ? '当前设备的安全播放组件尚未就绪，请联系平台处理。'
      : '请检查网络后重新建立播放连接。',
  reloadTitle: '重新加载播放器',
};

export function PrivateVODPlayerFrame(props: PlayerFrameEvents & { session: PrivatePlayerSession }) {
  return <PlayerFrame kind={IOS} {...props} />;
}
