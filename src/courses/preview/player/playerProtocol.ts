import { parseJsonRecord } from '../../../core/json';
import { scriptJson } from '../../../core/scriptJson';
import { is } from '../../../core/shape';
import type { PrivatePlayerSession } from './playerSession';
import {
  PLAIN_EVENTS,
  PLAYER_CHANNEL,
  type PrivatePlayerCommand,
  type PrivatePlayerEvent,
} from './playerTypes';

export const createPrivateVODCommandScript = (command: PrivatePlayerCommand, nonce: string): string =>
  `window.ztvPlayerCommand && window.ztvPlayerCommand(${scriptJson({ ...command, nonce })}); true;`;

const isSeconds = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && Number.isFinite(value);

const pageEvent = is.either(
  is.record({ type: is.oneOf(PLAIN_EVENTS) }),
  is.record({ type: is.equal('error'), code: is.text(1, 80) }),
  is.record({ type: is.equal('time'), positionSeconds: isSeconds, durationSeconds: isSeconds }),
);

/** Null for anything but a well-formed event of the page with this nonce. */
export function parsePrivateVODEvent(text: unknown, nonce: string): PrivatePlayerEvent | null {
  const message = parseJsonRecord(text);
  return message?.channel === PLAYER_CHANNEL && message.nonce === nonce ? pageEvent.read(message) : null;
}

export const isAllowedPrivateVODMessageSource = (url: unknown, session: PrivatePlayerSession): boolean =>
  url === session.baseUrl || url === session.baseOrigin;

/** Before iOS 17.1 the video service's player decrypts in a service worker. An odd version counts as old. */
export function requiresPrivateVODServiceWorker(platform: string, version: string | number): boolean {
  if (platform !== 'ios') return false;
  const match = /^(\d+)(?:\.(\d+))?(?:\.\d+)?$/.exec(String(version));
  if (!match) return true;
  const [major, minor] = [Number(match[1]), Number(match[2] ?? 0)];
  return major < 17 || (major === 17 && minor < 1);
}
