/*
 * Keeps at most one checkout record per account and API host, and moves it through the phases
 * request, intent and submitted until it's removed. Each method goes through inTurn, which queues
 * by storage key, reads the record and hands it to the step with the means to write or remove it,
 * so a decision and its write share one turn. A purchase runs prepare, attach, submitted,
 * finished, while update may bring in a looked-up intent in between.
 */
import { isRequestKey } from '../../../core/ids';
import { queued } from '../../../core/journal/exclusive';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { accountScopedKey } from '../../../core/session/accountKeys';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { type Check, isStoreUuid, passes } from '../storeValues';
import {
  type ApplePurchaseV2Context,
  assertApplePurchaseV2Context,
  contextLike,
  ensure,
  unconfirmed,
} from './checkoutContext';
import {
  type ApplePurchaseV2Intent,
  assertApplePurchaseV2Transition,
  readApplePurchaseV2Intent,
} from './intent';

/**
 * An intent is present exactly when the phase is past request, and it must carry the record's own
 * key and pack. A record that breaks this doesn't match the shape.
 */
const recordOf = (context: ApplePurchaseV2Context) =>
  is
    .record({
      version: is.equal(2),
      context: contextLike(context),
      packId: isStoreUuid,
      idempotencyKey: isRequestKey,
      phase: is.oneOf(['request', 'intent', 'submitted']),
      intent: is.nullable(is.readBy((intent) => readApplePurchaseV2Intent(intent, context))),
    })
    .where((record) =>
      record.intent
        ? record.phase !== 'request' && isAbout(record, record.intent)
        : record.phase === 'request',
    );

export type ApplePurchaseV2Record = Checked<typeof recordOf>;
export type ApplePurchaseV2Journal = ReturnType<typeof createApplePurchaseV2Journal>;

export const isAbout = (record: { packId: string; idempotencyKey: string }, intent: ApplePurchaseV2Intent) =>
  record.idempotencyKey === intent.idempotencyKey && record.packId === intent.quote.packId;

/** An account's one checkout, from before the server hears of it until its transaction is finished. */
export function createApplePurchaseV2Journal(context: ApplePurchaseV2Context, storage: TextStorage) {
  assertApplePurchaseV2Context(context, context);
  // Drops the scheme and turns dots and colons into underscores, so api.example:8443 becomes
  // api_example_8443. Changing this changes the key, and records stored under the old one would no
  // longer be found.
  const host = context.apiOrigin.replace(/^.*\/\//, '').replace(/[.:]/g, '_');
  const key = accountScopedKey(`zentrova_apple_checkout_v2_${host}`, context.ownerUserId);
  const shape = recordOf(context);
  const open = (check?: Check) =>
    createTypedRecord({ storage, key, check, shape, damaged: unconfirmed, unsaved: unconfirmed });

  function inTurn<T>(
    check: Check | undefined,
    step: (found: ApplePurchaseV2Record | null, stored: ReturnType<typeof open>) => Promise<T>,
  ): Promise<T> {
    // The caller's check travels with the stored record, while the read itself waits for its turn,
    // so a step sees what the step before it wrote.
    const stored = open(check);
    return queued({ space: 'apple checkout', key }, async () => step(await stored.read(), stored));
  }

  function withIntent(
    found: ApplePurchaseV2Record | null,
    intent: ApplePurchaseV2Intent,
  ): ApplePurchaseV2Record {
    // Without a record any intent is taken and a record is built from it. With one, key and pack
    // must match, and a known intent may only move forward.
    ensure(!found || isAbout(found, intent));
    if (found?.intent) assertApplePurchaseV2Transition(found.intent, intent);
    const { idempotencyKey, quote } = intent;
    // Submitted is never lowered to intent, since that would let the submitted step pass a second
    // time for the same checkout.
    const phase = found?.phase === 'submitted' ? 'submitted' : 'intent';
    return { version: 2, context, packId: quote.packId, idempotencyKey, phase, intent };
  }

  return {
    key,
    read: () => inTurn(undefined, async (found) => found),

    prepare: (packId: string, idempotencyKey: string, check: Check) =>
      inTurn(check, (found, { write }) => {
        // Any existing record blocks a new checkout, even one for the same pack.
        ensure(!found);
        return write({ version: 2, context, packId, idempotencyKey, phase: 'request', intent: null });
      }),

    attach: (intent: ApplePurchaseV2Intent, check: Check) =>
      inTurn(check, (found, { write }) => write(withIntent(found, intent))),

    /** `attach` for a lookup, which a settlement may have overtaken: a record that is further, or gone, stays so. */
    update: (intent: ApplePurchaseV2Intent, check: Check) =>
      inTurn(check, async (found, { write }) => {
        const known = found?.intent;
        // The arguments are swapped on purpose: if the known intent is a valid successor of the
        // looked-up one, the record is as far or further. Known posted against a looked-up pending
        // gives 1 >= 0, so the record stays. An equal reading also counts as overtaken and saves a
        // write.
        const isOvertaken = known && passes(() => assertApplePurchaseV2Transition(intent, known));
        return found && !isOvertaken ? write(withIntent(found, intent)) : found;
      }),

    submitted: (intent: ApplePurchaseV2Intent, check: Check) =>
      inTurn(check, (found, { write }) => {
        // Passes once per checkout: a second call finds the phase submitted and throws. A bound
        // intent is refused because a transaction is already tied to it.
        ensure(
          found?.phase === 'intent' && found.intent?.id === intent.id && intent.bindingState === 'unbound',
        );
        return write({ ...withIntent(found, intent), phase: 'submitted' });
      }),

    finished: (intent: ApplePurchaseV2Intent, check: Check) =>
      inTurn(check, (found, { remove }) => {
        // finishAllowed holds only for a posted intent, so a pending or reversed checkout can't be
        // removed here.
        ensure(found?.intent && found.intent.id === intent.id && intent.finishAllowed);
        assertApplePurchaseV2Transition(found.intent, intent);
        return remove();
      }),
  };
}
