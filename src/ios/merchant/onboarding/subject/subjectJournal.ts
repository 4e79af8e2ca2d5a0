/*
 * Defines what a subject save looks like on the phone and keeps the latest one per account and
 * community. The client writes an intent here before sending and changes its stage afterwards, and
 * the panel reads the stage to learn whether a save is still open. Errors and the demand helper
 * live here too, and the rules and the client share them.
 */
import { type Checked, is } from '../../../../core/shape';
import { deviceRecord } from '../../../finance/deviceRecord';
import { communitySlug, headShape, type MerchantContext } from '../merchantAccess';
import { draftRevision, settlementAccountType, subjectType } from '../merchantForm';

/** Its message is shown as it is. */
export class MerchantSubjectError extends Error {}
/**
 * Being a subclass it keeps a message fit for the owner, yet the panel can tell it apart and
 * report lost access.
 */
export class MerchantSubjectAccessError extends MerchantSubjectError {}

export function demand(rule: unknown, sentence: string): asserts rule {
  if (!rule) throw new MerchantSubjectError(sentence);
}

/**
 * Sent with each save and required in each stored intent, so a record kept under another version
 * no longer passes the check below.
 */
export const AGREEMENT_VERSION = '2026-08-wechat-merchant-v1';

/** Only a sole proprietor may be paid into an account of their own. */
export const hasFittingAccount = (subject: { subjectType: string; settlementAccountType: string }): boolean =>
  subject.subjectType === 'sole_proprietor' || subject.settlementAccountType === 'corporate';

/**
 * A first save has neither a profile id nor an expected revision, and a later one has both. A
 * record with just one of them is refused.
 */
const intentOf = (context: MerchantContext) =>
  is
    .exact({
      ...headShape(context),
      source: is.text(0, 6000),
      profileId: is.nullable(is.text(1, 160)),
      payload: is
        .exact({
          expectedDraftRevision: is.nullable(draftRevision),
          subjectType,
          legalRepresentativeName: is.optional(is.text(2, 100)),
          businessAddress: is.text(1, 512),
          settlementAccountType,
          agreementVersion: is.equal(AGREEMENT_VERSION),
          agreementAccepted: is.equal(true),
        })
        .where(hasFittingAccount),
      stage: is.oneOf(['pending', 'confirmed', 'rejected']),
    })
    .where(({ profileId, payload }) => (profileId === null) === (payload.expectedDraftRevision === null));
export type MerchantSubjectIntent = Checked<typeof intentOf>;

/** The latest save of the subject. It's never removed, only replaced. */
export function merchantSubjectJournal(context: MerchantContext) {
  const { read, write } = deviceRecord(
    `ios_merchant_profile_${communitySlug(context)}`,
    context.accountId,
    (stored) =>
      intentOf(context).require(
        stored,
        () => new MerchantSubjectError('原主体保存记录无法核实，请保留记录并联系支持'),
      ),
  );
  return { read, write };
}
