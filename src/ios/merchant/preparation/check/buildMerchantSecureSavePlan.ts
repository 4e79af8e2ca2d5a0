/*
 * Turns the findings of a preparation into a decision about saving. It runs the builder, drops the
 * issues that don't stop a save, adds one if the scene isn't supported, and reads the payload only
 * when nothing is left. `validationPayload` says that the data is whole; `maySend` also needs a
 * draft context.
 */
import { isRecord } from '../../../../core/json';
import { type Checked, is } from '../../../../core/shape';
import { isFilledText } from '../../../../core/text';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import { businessScope, draftRevision, type MerchantBaseFields } from '../../onboarding/merchantForm';
import type { MerchantJourney } from '../../onboarding/merchantJourney';
import { checkedMerchantDraftContextV1 } from '../save/draftContext';
import {
  buildMerchantSecurePreparation,
  CLOSING_ISSUE,
  salesScenesOf,
} from './buildMerchantSecurePreparation';
import type { MerchantSecurePreparation, PreparationIssue } from './findings';
import type { MerchantPreparationDrafts } from './preparationDrafts';

/**
 * The last gate before a save: the collected values have to fit this shape too, with both a
 * contact and a settlement in the secure application.
 */
const payload = is.record({
  expectedDraftRevision: draftRevision,
  merchantShortName: isFilledText,
  businessScope,
  contactType: is.equal('legal_representative'),
  openingIntentConfirmed: is.equal(true),
  secureApplication: is.either(isRecord).where(({ contact, settlement }) => !!contact && !!settlement),
});
export type ValidationPayload = Checked<typeof payload>;

export interface MerchantSecureSavePlan {
  preparation: MerchantSecurePreparation;
  issues: PreparationIssue[];
  validationPayload: ValidationPayload | null;
  maySend: boolean;
}

/** A draft can be saved without references, as long as the platform has every document that it needs. */
export function buildMerchantSecureSavePlan(
  context: MerchantContext,
  journey: MerchantJourney,
  fields: MerchantBaseFields,
  drafts: MerchantPreparationDrafts,
  today?: string,
  rawDraftContext?: unknown,
): MerchantSecureSavePlan {
  const draftContext =
    rawDraftContext === undefined
      ? undefined
      : checkedMerchantDraftContextV1(rawDraftContext, context, journey);
  const preparation = buildMerchantSecurePreparation(context, journey, fields, drafts, today, draftContext);
  // An `unverified` issue is dropped only if the platform already has that document. One about a
  // file on the phone stays, so a single bound supplement blocks the save.
  const isReused = (name: string) =>
    preparation.materials.some(({ field, state }) => field === name && state === 'server_reuse_unverified');
  const issues = preparation.issues.filter(
    ({ field, kind }) => field !== CLOSING_ISSUE && !(kind === 'unverified' && isReused(field)),
  );
  // Joining makes this a test for exactly one scene: ['web'] gives 'web' and passes, while ['web',
  // 'app'] gives 'web,app' and [] gives '', which both fail.
  if (!['web', 'mini_program'].includes(salesScenesOf(journey, draftContext).join())) {
    issues.push({
      group: 'source',
      field: 'platformSalesScene',
      kind: 'contract',
      message: '当前经营场景尚未确认或不受支持，请刷新原申请；不会在本机改选收款场景。',
    });
  }
  // Both halves are needed: an empty list of issues doesn't by itself show that each section
  // reached `prepare`.
  const isWhole = issues.length === 0 && preparation.sections.every(({ prepared }) => prepared);
  const validationPayload = isWhole ? payload.read(preparation.partial) : null;
  return { preparation, issues, validationPayload, maySend: !!validationPayload && !!draftContext };
}
