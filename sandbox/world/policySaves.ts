/*
 * Applies a change of invoicing mode at most once per request key. A request is first compared
 * with the receipt stored under its key, then checked against the current policy, and only then
 * applied to that policy in place. Rejections are stored like successes, so repeating a rejected
 * request gives the same rejection even if it would pass by now.
 */
import { createHash } from 'node:crypto';

import { refuse } from '../route';
import { addToWorld, type World } from '../world';
import type { Account } from './accounts';
import { type InvoiceSetup, policyView } from './invoiceSetup';

declare module '../world' {
  interface World {
    /** The receipts of keyed policy saves, by account, merchant and key. */
    policySaves: Map<string, { status: string; requestFingerprint: string }>;
  }
}

addToWorld('policySaves', () => new Map());

function obstacleTo({ policy, capability }: InvoiceSetup, body: Record<string, unknown>): string | null {
  // Strict comparison: a missing version, or the text '3' against the number 3, is a conflict too.
  if (body.expectedVersion !== policy.version) return 'POLICY_VERSION_CONFLICT';
  const isAllowed = body.processingMode === 'MANUAL_REVIEW' || capability?.status === 'ENABLED';
  return isAllowed ? null : 'POLICY_CONFIGURATION_INVALID';
}

/** Changes the invoicing mode under a key, which keeps its first receipt for good. */
export function savePolicyOnce(
  world: World,
  setup: InvoiceSetup,
  account: Account,
  requestKey: string,
  body: Record<string, unknown>,
) {
  const { merchant, policy } = setup;
  const fields = { processingMode: body.processingMode };
  const identity = {
    contractVersion: 'invoice-policy-save-v1',
    actorUserId: account.id,
    communityId: merchant.communityId,
    merchantProfileId: merchant.id,
    requestKey,
    expectedVersion: body.expectedVersion,
  };
  // JSON.stringify writes keys in the order they were added, so reordering `identity` changes
  // every fingerprint.
  const requestFingerprint = createHash('sha256')
    .update(JSON.stringify({ ...identity, fields }))
    .digest('hex');
  const name = `${account.id} ${merchant.id} ${requestKey}`;
  const earlier = world.policySaves.get(name);
  // Must come before the version check: a save made at version 3 leaves the policy at 4, so its
  // repeat would otherwise be a conflict.
  if (earlier?.requestFingerprint === requestFingerprint) return earlier;
  if (earlier) throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', '幂等键已用于其他内容');

  const rejectionCode = obstacleTo(setup, body);
  // Must precede the receipt, which reads the new version and view.
  if (!rejectionCode) Object.assign(policy, fields, { version: policy.version + 1 });
  const receipt = {
    ...identity,
    requestFingerprint,
    submittedFields: fields,
    completedAt: world.timestamp(),
    rejectionCode,
    ...(rejectionCode
      ? { status: 'rejected', provesNotApplied: true, appliedVersion: null, policy: null }
      : {
          status: 'completed',
          provesNotApplied: false,
          appliedVersion: policy.version,
          policy: policyView(setup),
        }),
  };
  world.policySaves.set(name, receipt);
  return receipt;
}
