import type { InvoicePolicyInspection, InvoicePolicySnapshot } from './createManagedInvoicePolicyClient';
import {
  EDITABLE_FIELDS,
  holdsChanges,
  type InvoicePolicyChanges,
  knowsDelivery,
  type ProcessingMode,
} from './invoicePolicy';

type Switches = Omit<InvoicePolicyChanges, 'processingMode'>;
export type PolicySwitch = keyof Switches;

/** The policy that was read, with what the member has chosen since. */
export interface PolicyDraft {
  snapshot: InvoicePolicySnapshot;
  mode: ProcessingMode;
  switches: Switches;
  /** An earlier save is undecided. The choices are then that save's. */
  pending: boolean;
}

const chosen = ({ mode, switches }: PolicyDraft) => ({ ...switches, processingMode: mode });

export const isEdited = (draft: PolicyDraft): boolean => !holdsChanges(draft.snapshot.policy, chosen(draft));

/** Choices that aren't saved yet outlast a new read, unless an undecided save takes their place. */
export function draftOf(
  { snapshot, pending }: InvoicePolicyInspection,
  earlier?: PolicyDraft | null,
): PolicyDraft {
  if (pending) {
    const { processingMode: _mode, ...switches } = pending.version === 2 ? pending.changes : {};
    return { snapshot, mode: pending.mode, switches, pending: true };
  }
  if (earlier && isEdited(earlier)) return { ...earlier, snapshot, pending: false };
  return { snapshot, mode: snapshot.policy.processingMode, switches: {}, pending: false };
}

export function withSwitch(draft: PolicyDraft, field: PolicySwitch, value: boolean): PolicyDraft {
  const switches = { ...draft.switches, [field]: value };
  if (value === draft.snapshot.policy[field]) delete switches[field];
  return { ...draft, switches };
}

/** What differs from the policy. As on the web, each save also keeps delivery on the platform switched on. */
export function changesOf(draft: PolicyDraft): InvoicePolicyChanges {
  const { policy } = draft.snapshot;
  const changes: InvoicePolicyChanges = chosen(draft);
  for (const field of EDITABLE_FIELDS) if (changes[field] === policy[field]) delete changes[field];
  return knowsDelivery(policy) ? { ...changes, siteDeliveryEnabled: true } : changes;
}
