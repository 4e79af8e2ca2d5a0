import { ensure } from '../../core/ensure';
import { isFilledText } from '../../core/text';
import { parseUrl } from '../../core/url';
import type { PlayerSource } from '../../platform/mediaPlayerPort';

interface MediaSource {
  type: string;
  url?: string | null;
  mimeType?: string | null;
}

/** Tells the phone's player what kind of media an address holds. */
export function resolveNativeContentType(
  { type, url, mimeType }: MediaSource,
  platform: 'android' | 'ios',
): PlayerSource['contentType'] {
  ensure(type !== 'aliyun_vod', 'ZTVPLAYER_PROTECTED_SOURCE_UNSUPPORTED');
  ensure(isFilledText(url), '播放源暂不可用，请返回课程目录后重试');
  const mime = mimeType?.toLowerCase() ?? '';
  const path = parseUrl(url)?.pathname.toLowerCase() ?? '';

  if (type === 'dash' || mime.includes('dash+xml') || path.endsWith('.mpd')) {
    ensure(platform !== 'ios', '当前媒体仅提供 DASH；iOS 需要服务器返回 HLS 或 MP4 播放源');
    return 'dash';
  }
  if (type === 'hls' || mime.includes('mpegurl') || path.endsWith('.m3u8')) return 'hls';
  return mime === 'video/mp4' || mime === 'audio/mp4' || /\.(mp4|m4a)$/.test(path) ? 'progressive' : 'auto';
}
