/*
 * Creates a batch or disables a code as a previewed and journaled write. The legacy client holds
 * the form's draft and plan, and the journal holds the intent, its fingerprint and its phase. A
 * preview prepares the record; a submit marks it dispatched before the request leaves, then
 * accepts the receipt or marks it unknown; a recovery asks the server about an unsettled record by
 * its operation id. New work starts only when neither store has something pending.
 */
import { checkedAfter } from '../../../core/currentness/checkedAfter';
import { ensure } from '../../../core/ensure';
import { isSameJsonText, recordOf } from '../../../core/json';
import {
  createRedemptionJournal,
  type RedemptionStorage,
} from '../../../growth/redemption/createRedemptionJournal';
import {
  redemptionFingerprintText,
  type RedemptionIntent,
  redemptionProtocolIntent,
  validateRedemptionIntent,
} from '../../../growth/redemption/redemptionIntent';
import { openLookupOf, parseRedemptionReceipt } from '../../../growth/redemption/redemptionReceipt';
import {
  digestForm,
  isBlocking,
  isUnsettled,
  type RedemptionJournalRecord,
  type StoredRedemption,
} from '../../../growth/redemption/redemptionRecord';
import type { DraftFields } from '../createDraftForm';
import {
  type ManagedClient,
  type ManagedDraft,
  type ManagedPlan,
  type ManagedPorts,
  NO_RECEIPT,
  NOT_OPEN,
  oneManagedWrite,
  PLAN_CHANGED,
  PREVIEW_FIRST,
  SCOPE_CHANGED,
  STILL_PENDING,
  UNCONFIRMED,
  UNREAD,
} from './managedDraft';

export interface RedemptionProtocol {
  apiUrl: string;
  storage: RedemptionStorage;
  digest: (text: string) => string | Promise<string>;
  requestKey: () => string;
  enabled: () => boolean;
}

interface OperationPorts extends ManagedPorts {
  communityId: string;
  operation: 'batch' | 'disable';
  /** Keeps the form's inputs and the previewed plan. */
  legacy: ManagedClient;
  protocol: RedemptionProtocol;
}

/**
 * Only the community id is encoded here. The rest is appended as it stands, so a caller encodes an
 * id in it that may hold reserved characters.
 */
export const redemptionCodesPath = (communityId: string, rest: string) =>
  `/communities/${encodeURIComponent(communityId)}/redemption-codes/${rest}`;

/**
 * Turns a journaled intent back into the form's inputs, which are all text: a discountBps of 1250
 * becomes the discount 12.5. An empty targetOptionId leaves its field out.
 */
function fieldsOf(intent: RedemptionIntent): DraftFields {
  if (intent.action === 'disable') return { batchId: intent.batchId, codeId: intent.codeId };
  const { kind, targetId, targetOptionId, quantity, discountBps, validFrom, validUntil } = intent.input;
  return {
    kind,
    targetId,
    ...(targetOptionId && { targetOptionId }),
    quantity: String(quantity),
    discount: String(discountBps / 100),
    validFrom,
    validUntil,
  };
}

/** Makes a batch or disables a code over the journal that Android has too: what is pending there blocks here. */
export function redemptionManagementOperation(ports: OperationPorts): ManagedClient {
  const { accountId, communityId, scope, operation, legacy, protocol } = ports;
  const { apiUrl } = protocol;
  const action = operation === 'batch' ? 'create' : 'disable';
  // It throws for ids that it doesn't take, which has to fail an operation and not the screen.
  const journal = () => createRedemptionJournal(protocol.storage, { apiUrl, accountId, communityId, action });
  const check = () => ensure(ports.current(), SCOPE_CHANGED);
  const step = checkedAfter(check);
  // The key names the operation but not the single code, so the forms for two codes of one
  // community share it, as they share one journal.
  const alone = oneManagedWrite([apiUrl, accountId, communityId, operation], check);

  function requireEnabled(): void {
    check();
    ensure(ports.enabled() && protocol.enabled(), NOT_OPEN);
  }

  // Preview and submit both build their intent here, so the two can be compared after the same
  // validation.
  const intentOf = ({ body, expected, originalId }: ManagedPlan) =>
    validateRedemptionIntent({ action, input: body, batchId: expected.batchId, codeId: originalId });

  // The text covers the account and the community as well as the intent, so equal inputs elsewhere
  // are not taken for the same request. A digest of the wrong form fails as UNREAD.
  async function fingerprint(intent: RedemptionIntent): Promise<string> {
    const digest = await step(protocol.digest(redemptionFingerprintText(accountId, communityId, intent)));
    return digestForm.require(digest, () => new Error(UNREAD));
  }

  // A pending legacy draft hides the journal: the record is then null without having been read.
  // Callers therefore have to look at draft.pending before they take null to mean that there is no
  // record.
  async function stored() {
    const draft = await step(legacy.read());
    return { draft, record: draft?.pending ? null : await step(journal().read()) };
  }

  async function idle() {
    const state = await stored();
    ensure(!state.draft?.pending && !isBlocking(state.record), STILL_PENDING);
    return state;
  }

  /** The journal itself has refused a record of another account, community or action. */
  async function checked(record: StoredRedemption): Promise<RedemptionJournalRecord> {
    // The fingerprint is computed again from the stored intent, so a record whose intent and
    // fingerprint no longer match is not used. Version 1 records stop here.
    ensure(record.version === 2, NO_RECEIPT);
    ensure(record.requestFingerprint === (await fingerprint(record.intent)), UNCONFIRMED);
    return record;
  }

  // A rejection is written to the journal first and thrown afterwards, so the record is settled
  // although the caller sees an error.
  async function accept(record: RedemptionJournalRecord, reply: unknown) {
    const receipt = parseRedemptionReceipt(reply, record);
    await step(journal().accept(record, receipt));
    ensure(receipt.result.outcome !== 'rejected', '原兑换请求已确认拒绝，请核对内容后重新预览');
    return receipt.result;
  }

  // The record's operation id travels as the requestKey, and recovery later looks the operation up
  // by that same id. With retryCount 0 an unclear result is left to that lookup instead of a
  // repeated POST.
  function send({ intent, operationId: requestKey }: RedemptionJournalRecord) {
    const wire = redemptionProtocolIntent(intent);
    const [path, input] =
      wire.action === 'create_batch'
        ? ['batch-operations', wire.input]
        : [`codes/${encodeURIComponent(wire.codeId)}/disable-operations`, {}];
    const body = JSON.stringify({ ...input, requestKey });
    return ports.request(redemptionCodesPath(communityId, path), { method: 'POST', body, retryCount: 0 });
  }

  return {
    async read(): Promise<ManagedDraft | null> {
      const { draft, record } = await stored();
      if (!record) return draft;
      const base = { version: 1, accountId, scope, plan: null, pending: isBlocking(record) } as const;
      // A version 1 record offers no receipt id, and recovery refuses it. The form can still show
      // the draft's own fields.
      if (record.version === 1) return { ...base, fields: draft?.fields ?? {}, receiptId: null };
      const { intent, phase, operationId: receiptId } = await checked(record);
      if (base.pending) return { ...base, receiptId, fields: fieldsOf(intent) };
      if (phase === 'prepared') {
        return { ...base, receiptId, fields: draft?.fields ?? fieldsOf(intent), plan: draft?.plan ?? null };
      }
      // The record is settled here. A draft that still carries a plan is not offered again, so the
      // form starts empty; a draft without a plan keeps its fields.
      return { ...base, receiptId, fields: draft && !draft.plan ? draft.fields : {} };
    },

    save: (fields) =>
      alone(async () => {
        await idle();
        await step(legacy.save(fields));
      }),

    preview: (fields) =>
      alone(async () => {
        await idle();
        requireEnabled();
        const plan = await step(legacy.preview(fields));
        const intent = intentOf(plan);
        const earlier = await step(journal().read());
        const digest = await fingerprint(intent);
        // The switches and the scope may have changed during the awaits above, so they are asked
        // again just before the journal is written.
        requireEnabled();
        await step(journal().prepare(intent, protocol.requestKey(), earlier?.revision ?? null, digest));
        return plan;
      }),

    submit: (fields) =>
      alone(async () => {
        const { draft, record } = await idle();
        requireEnabled();
        // Both stores have to agree that a preview took place: the draft with its plan, and the
        // journal with a prepared record.
        ensure(draft?.plan && record?.version === 2 && record.phase === 'prepared', PREVIEW_FIRST);
        await step(ports.authorize());
        const intent = intentOf(await step(ports.prepare(fields)));
        // The plan is made anew from the submitted fields, and both its wire form and its
        // fingerprint must equal the prepared record. Any difference ends in PLAN_CHANGED before
        // anything is dispatched.
        await checked(record);
        ensure(
          isSameJsonText(redemptionProtocolIntent(intent), redemptionProtocolIntent(record.intent)) &&
            (await fingerprint(intent)) === record.requestFingerprint,
          PLAN_CHANGED,
        );
        requireEnabled();
        // Written before the request, so that an interruption leaves a trace to recover from. The
        // next check runs inside the try, so a scope or switch that changes meanwhile also leads
        // to unknown.
        const dispatched = await journal().transition(record, 'dispatched');
        try {
          requireEnabled();
          return await accept(dispatched, await step(send(dispatched)));
        } catch (failure) {
          // After an accepted receipt the record has moved on, and this is refused.
          await journal()
            .transition(dispatched, 'unknown')
            .catch(() => {});
          throw failure;
        }
      }),

    // No switch is asked here, so that an interrupted write can be settled while writes are off.
    recover: () =>
      alone(async () => {
        const state = await stored();
        ensure(!state.draft?.pending && state.record?.version !== 1, NO_RECEIPT);
        if (!state.record || !isUnsettled(state.record)) return null;
        const record = await checked(state.record);
        await step(ports.authorize());
        const path = redemptionCodesPath(communityId, `operations/${record.operationId}`);
        const reply = await step(ports.request(path, { retryCount: 0 }));
        const { status } = recordOf(reply);
        // Any other status is read as a receipt. Pending and not_found both end in UNCONFIRMED, so
        // a missing operation is not reported as a failed one.
        if (status !== 'pending' && status !== 'not_found') return accept(record, reply);
        if (openLookupOf(record).read(reply)) await step(journal().recordLookup(record, status));
        throw new Error(UNCONFIRMED);
      }),
  };
}
