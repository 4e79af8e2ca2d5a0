/*
 * Turns the raw text a page posts into one typed event, or into null. Channel, nonce and purpose
 * must match the running request before the type is looked at, and each type then has its own
 * exact set of keys and bounds. Failure codes pass through as bounded text here and are narrowed
 * to the known list separately.
 */
import { hasExactKeys, isOneOf, isSafeInteger, parseJsonRecord, type JsonRecord } from '../../core/json';
import { boundedString } from './boundedString';
import {
  PAGE_CHANNEL,
  PAGE_FAILURE_CODES,
  type PageFailureCode,
  type VerificationPageEvent,
} from './pageProtocol';
import type { HumanVerificationRequest } from './verificationRequest';

const COMMON_KEYS = ['channel', 'nonce', 'purpose', 'type'];

/** Null for anything that isn't exactly one of the page's messages. */
export function parseAndroidHumanVerificationEvent(
  data: string,
  request: HumanVerificationRequest,
): VerificationPageEvent | null {
  const message = parseJsonRecord(data);
  if (
    !message ||
    message.channel !== PAGE_CHANNEL ||
    message.nonce !== request.nonce ||
    message.purpose !== request.purpose
  ) {
    return null;
  }
  // One key too many spoils a message: a 'ready' that also carries extra: 1 comes out as null.
  const hasKeys = (...own: string[]) => hasExactKeys(message, [...COMMON_KEYS, ...own]);
  switch (message.type) {
    case 'ready':
      return hasKeys() ? { type: 'ready' } : null;
    case 'compute':
      return hasKeys('requestId', 'salt', 'target') ? readPuzzle(message) : null;
    case 'proof': {
      const ticket = hasKeys('ticket') && boundedString(message.ticket, 16, 4096);
      return ticket ? { type: 'proof', ticket } : null;
    }
    case 'error': {
      const code = hasKeys('code') && boundedString(message.code, 1, 80);
      return code ? { type: 'error', code } : null;
    }
    default:
      return null;
  }
}

/**
 * The target must be lower-case hex, so 'ab' passes and 'AB' does not. A requestId runs from 1 to
 * 4096, which is also the number of solutions a page can ask for.
 */
function readPuzzle({ salt, target, requestId }: JsonRecord): VerificationPageEvent | null {
  const saltText = boundedString(salt, 1, 512);
  const targetText = boundedString(target, 1, 64);
  if (!saltText || !targetText || !/^[0-9a-f]+$/.test(targetText)) return null;
  return isSafeInteger(requestId, 1, 4096)
    ? { type: 'compute', salt: saltText, target: targetText, requestId }
    : null;
}

/** Only known codes reach the screen. */
export function safeAndroidVerificationFailureCode(code: unknown): PageFailureCode | 'unknown' {
  return isOneOf(PAGE_FAILURE_CODES, code) ? code : 'unknown';
}
