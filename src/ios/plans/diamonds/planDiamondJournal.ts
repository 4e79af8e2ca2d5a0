/*
 * Keeps a buyer's latest diamond purchase in text storage and moves it through its states: begun,
 * then either receipted or closed. Public operations queue on one lock, check the stored record
 * afresh and write through a common save that reads the result back. Whatever can't be read or
 * validated is an error and never counts as an empty journal, because an empty journal would allow
 * another purchase. The `active` check is repeated around the waits, so a retired page stops
 * before its next write.
 */
import { API_URL } from '../../../core/api';
import { isTransactionKey, isUuidText } from '../../../core/ids';
import { queued } from '../../../core/journal/exclusive';
import { hexFirstUnits } from '../../../core/journal/keySpellings';
import { isSameJsonText, recordOf } from '../../../core/json';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Check } from '../../store/storeValues';
import { same } from '../planValues';
import { demand, PlanDiamondError, refusal } from './PlanDiamondError';
import {
  closure,
  isPending,
  type PlanBuyer,
  type PlanDiamondQuote,
  type PlanDiamondRecord,
  type PlanDiamondResolution,
  validatePlanDiamondQuote,
  validatePlanDiamondReceipt,
} from './planDiamondValidators';

/**
 * Rebuilds the record from validated parts, always in the same field order, which the text
 * comparison in `save` relies on. The quote is checked without a time, so a record stays readable
 * long after its quote has expired.
 */
function readRecord(value: unknown, buyer: PlanBuyer): PlanDiamondRecord {
  const { version, api, quote, operationKey, receipt, closed } = recordOf(value);
  demand(version === 1 && api === API_URL && isTransactionKey(operationKey), 'stored');
  // Receipt and closure exclude each other. A record with both contradicts itself and is refused.
  demand(receipt === undefined || closed === undefined, 'stored');
  const record = {
    version,
    api: API_URL,
    quote: validatePlanDiamondQuote(quote, buyer),
    operationKey,
  } as const;
  // The receipt has to fit the quote and key stored beside it, so a receipt of another purchase
  // makes the whole record unreadable.
  if (receipt !== undefined) return { ...record, receipt: validatePlanDiamondReceipt(receipt, record) };
  return closed === undefined ? record : { ...record, closed: closure.require(closed, refusal('stored')) };
}

interface Beginning {
  quote: PlanDiamondQuote;
  uuid: () => string;
  active: Check;
  requireFreshQuote: Check;
  requireOpen: Check;
}

/** The latest purchase of an account for a community. Nothing is ever removed: an earlier one moves to a key of its own. */
export function planDiamondJournal(storage: TextStorage, buyer: PlanBuyer) {
  // Ids are lowercased, so different spellings of one account or community share a key. The JSON
  // array keeps the three parts apart.
  const owner = [API_URL, buyer.accountId.toLowerCase(), buyer.communityId.toLowerCase()];
  const key = `ztv_plan_diamond_v1_${hexFirstUnits(JSON.stringify(owner))}`;
  const historyKey = (operationKey: string) => `${key}_history_${operationKey}`;
  const lock = { space: 'plan diamonds', key };

  async function read(): Promise<PlanDiamondRecord | null> {
    try {
      const text = await storage.read(key);
      return text === null ? null : readRecord(JSON.parse(text), buyer);
    } catch {
      // Storage failures, broken JSON and failed validation all end as 'stored'. Returning null
      // instead would look like a buyer without an earlier purchase.
      throw new PlanDiamondError('stored');
    }
  }

  async function save(record: PlanDiamondRecord, active: Check): Promise<PlanDiamondRecord> {
    active();
    await storage.write(key, JSON.stringify(record));
    active();
    // Reading back proves that the write arrived and that the record passes validation, so a
    // caller never goes on with a key that couldn't be found again later.
    demand(isSameJsonText(await read(), record), 'stored');
    active();
    return record;
  }

  return {
    lock,
    // Outside callers wait in the queue. The methods below use the bare read, since they already
    // hold their place in it.
    read: () => queued(lock, read),

    begin: ({ quote, uuid, active, requireFreshQuote, requireOpen }: Beginning) =>
      queued(lock, async () => {
        const earlier = await read();
        active();
        // The caller checked for a pending purchase earlier, but the stored record decides here.
        // Reusing the quote of the latest record is refused too, even once that purchase is
        // settled.
        demand(!isPending(earlier) && !same(earlier?.quote.quoteId, quote.quoteId), 'existing');
        requireFreshQuote();
        const id = uuid();
        const operationKey = `ios-plan-diamond-${id}`;
        demand(isUuidText(id) && earlier?.operationKey !== operationKey, 'stored');
        // A key found in the history belongs to an earlier purchase. Using it again could bring
        // back that purchase's result in place of a new one.
        demand((await storage.read(historyKey(operationKey))) === null, 'stored');
        active();
        // The earlier record is copied before the main key is overwritten. If the process stops in
        // between, it is stored twice but not lost.
        if (earlier) await storage.write(historyKey(earlier.operationKey), JSON.stringify(earlier));
        active();
        requireOpen();
        return save({ version: 1, api: API_URL, quote, operationKey }, active);
      }),

    acknowledge: ({ operationKey }: PlanDiamondRecord, receipt: unknown, active: Check) =>
      queued(lock, async () => {
        const present = await read();
        // A record that already has a receipt is accepted, so a later refund can be noted. A
        // closed one isn't.
        demand(present?.operationKey === operationKey && !present.closed, 'stored');
        // The receipt is validated against what is stored now and not against the record passed
        // in, so the status can't fall back behind one saved meanwhile.
        return save(
          { ...present, receipt: validatePlanDiamondReceipt(receipt, present, present.receipt) },
          active,
        );
      }),

    close: ({ operationKey, terminalId, finalizedAt }: PlanDiamondResolution, active: Check) =>
      queued(lock, async () => {
        const present = await read();
        // Only a pending record can be closed, so a closure never lands beside a receipt.
        demand(present?.operationKey === operationKey && isPending(present), 'stored');
        return save({ ...present, closed: { terminalId, finalizedAt } }, active);
      }),
  };
}
