import { API_URL } from '../core/api';

/** Where a member's own picture is loaded from. The server may name a path on its own origin. */
export function avatarAddress(avatarUrl: string): string {
  return avatarUrl.startsWith('/') ? API_URL.replace(/\/api\/v1\/?$/, '') + avatarUrl : avatarUrl;
}
