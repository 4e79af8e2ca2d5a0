import { isSafeInteger } from '../core/json';

/** How long a video is; it isn't known before the server has looked into the file. */
export function formatAndroidVideoDuration(seconds: unknown, ready = true, enabled = true): string {
  const whole = typeof seconds === 'number' ? Math.ceil(seconds) : 0;
  if (enabled !== true || !ready || !isSafeInteger(whole, 1)) return '时长识别中';
  return `${Math.floor(whole / 60)}分${whole % 60}秒`;
}
