import { createViewState } from '../../core/createViewState';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { useViewState } from '../../core/useController';
import { shareSheet } from '../../platform/shareSheet';
import { resolvePlazaShareUrl } from '../../social/share/publicLinks';
import type { FeedItem } from './feedPage';

export interface PublicContentShareOptions {
  /** What a running share and a fallback link belong to. */
  scope: string;
  href: string;
  title: string;
  excerpt: string;
  onMessage: (text: string) => void;
}

/** Offers a public link in the system's share sheet. Where no sheet opens, `fallbackUrl` is there to be copied. */
export function usePublicContentShare({ scope, href, title, excerpt, onMessage }: PublicContentShareOptions) {
  // The sheet itself may take the app out of the foreground.
  const { isCurrent } = useLease([scope], { followsForeground: false });
  const state = useScoped([scope], () =>
    createViewState<{ sharing: boolean; fallbackUrl: string | null }>({ sharing: false, fallbackUrl: null }),
  );

  async function systemShare(): Promise<void> {
    if (state.getSnapshot().sharing) return;
    const url = resolvePlazaShareUrl(href, runtimeConfig.webUrl);
    state.change({ sharing: url !== null, fallbackUrl: null });
    if (url === null) return onMessage('分享链接暂不可用，请刷新后重试');
    onMessage('');
    try {
      const outcome = await shareSheet.share({ title, message: [title, excerpt, url].join('\n') });
      if (outcome === 'shared' && isCurrent()) onMessage('已打开系统分享');
    } catch {
      if (!isCurrent()) return;
      state.change({ fallbackUrl: url });
      onMessage('系统分享暂不可用，可长按卡片下方链接复制');
    } finally {
      state.change({ sharing: false });
    }
  }

  return { ...useViewState(state), share: () => void systemShare() };
}

export function useFeedItemShare(item: FeedItem, token: string, onMessage: (text: string) => void) {
  const { subjectType, subjectId, href, title, excerpt } = item;
  const scope = [token, subjectType, subjectId, href].join(':');
  return usePublicContentShare({ scope, href, title, excerpt, onMessage });
}
