import { unsavedEdits } from '../../../core/edits';
import type { InvoicePolicyInspection, InvoicePolicySnapshot } from './createManagedInvoicePolicyClient';
import { type InvoicePolicyChanges, knowsDelivery } from './invoicePolicy';

/** The policy that was read, with only what the member has chosen otherwise. */
export interface PolicyDraft {
  snapshot: InvoicePolicySnapshot;
  changes: InvoicePolicyChanges;
  /** An earlier save is undecided. The changes are then that save's. */
  pending: boolean;
}

/** Choices that aren't saved yet outlast a new read, unless an undecided save takes their place. */
export function draftOf(
  { snapshot, pending, confirmed }: InvoicePolicyInspection,
  typed: InvoicePolicyChanges = {},
): PolicyDraft {
  if (!pending) {
    return { snapshot, changes: confirmed ? {} : unsavedEdits(typed, snapshot.policy), pending: false };
  }
  const changes = pending.version === 2 ? pending.changes : { processingMode: pending.mode };
  return { snapshot, changes, pending: true };
}

export const withChoice = (draft: PolicyDraft, choice: InvoicePolicyChanges): PolicyDraft => ({
  ...draft,
  changes: unsavedEdits({ ...draft.changes, ...choice }, draft.snapshot.policy),
});

/** As on the web, each save also keeps delivery on the platform switched on. */
export const changesOf = ({ snapshot, changes }: PolicyDraft): InvoicePolicyChanges =>
  knowsDelivery(snapshot.policy) ? { ...changes, siteDeliveryEnabled: true } : changes;
