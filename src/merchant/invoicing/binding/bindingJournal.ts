/*
 * Keeps one unfinished write per API base, account and community in text storage, so that it can
 * be found again while its outcome is unknown. The client saves the record before it posts, and
 * removes it once a later read has confirmed the result. What comes back from storage is checked
 * as strictly as an answer from the server, and a storage call that fails becomes a `storage`
 * error.
 */
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { hexUnits } from '../../../core/journal/keySpellings';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { InvoiceSellerBindingError } from './bindingError';
import {
  bindingRecord,
  bindingText,
  bindingVersion,
  type InvoiceBindingSubmitInput,
  readInvoiceBindingSubmitInput,
} from './bindingState';

export interface BindingOwner {
  /** The whole API base, with its path. */
  origin: string;
  accountId: string;
  communityId: string;
}

/** What is asked of the server, and for which version of the entity. */
export type BindingWrite = { fingerprint: string } & (
  | { operation: 'submit'; body: InvoiceBindingSubmitInput }
  | { operation: 'invitation'; body: { expectedVersion: number } }
);

export type InvoiceBindingPendingRecord = { format: 1 } & BindingOwner & BindingWrite;

/**
 * Must match what `persist` writes: a field added to the record but not here makes a saved write
 * unreadable.
 */
const KEYS = ['format', 'origin', 'accountId', 'communityId', 'fingerprint', 'operation', 'body'];

const storageError = (message: string) => new InvoiceSellerBindingError('storage', message);

function refuseStorage(): never {
  throw storageError('原申请记录暂时无法安全读写，请先核对，不要重新提交');
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw storageError('原申请记录无法确认，请联系平台核对');
  }
}

export const readInvitationInput = (value: unknown) => ({
  expectedVersion: bindingVersion(bindingRecord(value, ['expectedVersion']).expectedVersion),
});

function readWrite(text: string, { origin, accountId, communityId }: BindingOwner): BindingWrite {
  const record = bindingRecord(parse(text), KEYS);
  const isOwn =
    record.origin === origin && record.accountId === accountId && record.communityId === communityId;
  // The owner is compared too, not just the key: account `a_b` with community `c` ends in the same
  // key text as `a` with `b_c`. A foreign record throws instead of giving null, because null means
  // that nothing is pending and would let a new write begin.
  if (record.format !== 1 || !isOwn) throw storageError('原申请记录与当前账号或社群不一致，未重新提交');
  const fingerprint = bindingText(record.fingerprint);
  const { operation, body } = record;
  // Each operation has its own body reader, so a submission without its request key is refused
  // here and never sent again.
  if (operation === 'submit') return { fingerprint, operation, body: readInvoiceBindingSubmitInput(body) };
  if (operation === 'invitation') return { fingerprint, operation, body: readInvitationInput(body) };
  throw storageError('原申请类型无法确认，请联系平台');
}

/** The one write of a binding whose outcome isn't proved yet. */
export function createBindingJournal(owner: BindingOwner, storage: TextStorage, check: () => void) {
  const key = `invoice_binding_v1_${hexUnits(owner.origin, 4)}_${owner.accountId}_${owner.communityId}`;
  const stored = createJournalRecord({
    key,
    check,
    storage: {
      read: (name) => storage.read(name).catch(refuseStorage),
      write: (name, text) => storage.write(name, text).catch(refuseStorage),
      remove: (name) => storage.remove(name).catch(refuseStorage),
    },
    unsaved: () => storageError('原申请记录尚未保存，未发起提交，请稍后核对'),
  });

  return {
    key,
    async readPending(): Promise<BindingWrite | null> {
      const text = await stored.read();
      return text === null ? null : readWrite(text, owner);
    },
    persist(write: BindingWrite): Promise<void> {
      const record: InvoiceBindingPendingRecord = { format: 1, ...owner, ...write };
      return stored.write(JSON.stringify(record));
    },
    remove: stored.remove,
  };
}
