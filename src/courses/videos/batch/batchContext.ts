import { nativeEntityId } from '../../../core/ids';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import { parseUrl } from '../../../core/url';
import type { CourseVideoScope } from '../videoRequests';

/** Whose batches they are, and on which server. Its ids and its address make the keys of their records. */
export interface VideoBatchContext extends CourseVideoScope {
  apiUrl: string;
}

/** Checks the context, and answers the API base as a parser writes it; null for one that isn't HTTPS. */
export function secureApiUrl({ accountId, communityId, courseId, apiUrl }: VideoBatchContext): string | null {
  for (const id of [accountId, communityId, courseId]) nativeEntityId(id);
  publishApiOrigin(apiUrl);
  const url = parseUrl(apiUrl);
  return url?.protocol === 'https:' ? url.href : null;
}
