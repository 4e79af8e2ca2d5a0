import { apiRequest } from '../../../core/api';
import { recordOf } from '../../../core/json';
import { textOf } from '../../../core/text';

/** Sends the report once. Answers the id of its receipt, or "" when the reply has none. */
export async function sendPostReport(token: string, postId: string, detail: string): Promise<string> {
  const body = JSON.stringify({ targetType: 'post', targetId: postId, reason: 'other', detail });
  return textOf(recordOf(await apiRequest('/reports', { method: 'POST', body }, token)).id);
}
