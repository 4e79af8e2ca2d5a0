// The smallest write that keeps a journal, with the mistakes that such code makes.
import { deviceCrypto } from '../../platform/deviceCrypto';
import { apiRequest } from '../api';
import { securePostDraftStorage as storage } from '../session/sessionStorage';

export type Mistake = 'sends before it writes' | 'forgets before it knows' | 'sends again with a new key';

const RECORD = 'small_journal';

export async function order(token: string, mistake?: Mistake): Promise<void> {
  if (mistake !== 'sends again with a new key' && (await storage.read(RECORD))) {
    throw new Error('An order is still pending.');
  }
  const key = deviceCrypto.randomUuid();
  const send = () =>
    apiRequest('/leaves', { method: 'POST', body: JSON.stringify({ idempotencyKey: key }) }, token);
  if (mistake === 'sends before it writes') await send();
  await storage.write(RECORD, key);
  if (mistake === 'forgets before it knows') await storage.remove(RECORD);
  if (mistake !== 'sends before it writes') await send();
  await settle(token);
}

export async function settle(token: string): Promise<'nothing' | 'pending' | 'done'> {
  const key = await storage.read(RECORD);
  if (!key) return 'nothing';
  if (!(await apiRequest(`/leaves/${key}`, {}, token))) return 'pending';
  await storage.remove(RECORD);
  return 'done';
}
