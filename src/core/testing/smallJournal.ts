// The smallest write that keeps a journal, with the mistakes that such code makes.
import { deviceCrypto } from '../../platform/deviceCrypto';
import { apiRequest } from '../api';
import { fieldsOf } from '../request/apiError';
import { securePostDraftStorage as storage } from '../session/sessionStorage';

export type Mistake =
  | 'sends before it writes'
  | 'does not wait for its record'
  | 'sends though its record failed'
  | 'forgets before it knows'
  | 'takes a lost reply for a refusal'
  | 'takes a gateway timeout for a refusal'
  | 'takes an unreadable record for none'
  | 'takes its record for a receipt'
  | 'sends again with a new key';

const RECORD = 'small_journal';

export async function order(token: string, mistake?: Mistake): Promise<void> {
  const unless = (excuse: Mistake) => (failure: unknown) => {
    if (mistake !== excuse) throw failure;
  };
  const earlier = await storage.read(RECORD).catch(unless('takes an unreadable record for none'));
  if (earlier && mistake !== 'sends again with a new key') throw new Error('An order is still pending.');

  const key = deviceCrypto.randomUuid();
  const body = JSON.stringify({ idempotencyKey: key });
  const send = () => apiRequest('/leaves', { method: 'POST', body, retryCount: 0 }, token);
  if (mistake === 'sends before it writes') await send();
  const writing = storage.write(RECORD, key).catch(unless('sends though its record failed'));
  if (mistake !== 'does not wait for its record') await writing;
  if (mistake === 'forgets before it knows') await storage.remove(RECORD);
  try {
    if (mistake !== 'sends before it writes') await send();
  } catch (failure) {
    const { status } = fieldsOf(failure);
    if (
      (mistake === 'takes a lost reply for a refusal' && !status) ||
      (mistake === 'takes a gateway timeout for a refusal' && status === 504)
    ) {
      await storage.remove(RECORD);
    }
    throw failure;
  }
  await settle(token);
}

export async function settle(token: string, mistake?: Mistake): Promise<'nothing' | 'pending' | 'done'> {
  const key = await storage.read(RECORD);
  if (!key) return 'nothing';
  if (mistake === 'takes its record for a receipt') return 'done';
  if (!(await apiRequest(`/leaves/${key}`, {}, token))) return 'pending';
  await storage.remove(RECORD);
  return 'done';
}
