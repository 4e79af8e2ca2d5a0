/*
 * Defines the contact and bank draft, the rule that turns it into a section ready to send, and its
 * storage on the phone. Storage accepts half-filled texts, while `contactBankSection` throws at
 * the first thing that isn't fit to send. The name and account type come from the profile and
 * can't be typed in.
 */
import { API_URL } from '../../../../core/api';
import { ensure, fault } from '../../../../core/ensure';
import { parseWechatOnboardingBankBranchId } from '../../../../core/finance/domainConstants';
import { keySlug } from '../../../../core/journal/keySpellings';
import { recordsIn } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { isEmailText, isFilledText } from '../../../../core/text';
import {
  isMaterialSize,
  type MerchantMaterialFile,
  merchantMaterialTypes,
} from '../../onboarding/material/inspectMerchantMaterial';
import { headOf, headShape, type MerchantContext } from '../../onboarding/merchantAccess';
import type { JourneyProfile } from '../../onboarding/merchantJourney';
import { areDistinctFiles, fileMembers } from '../section/boundFiles';
import { blankTexts, field, textsOf } from '../section/fieldTable';
import { checkedLater, sectionStore } from '../section/sectionStore';

/**
 * The blank draft, the stored shape and the form's inputs are all built from this table, so a key
 * changed here changes all three.
 */
export const contactBankFields = {
  contactEmail: field('超级管理员邮箱', 254, { keyboardType: 'email-address' }),
  accountBank: field('开户银行名称', 128),
  bankBranchId: field('联行号（如适用）', 128, { keyboardType: 'number-pad' }),
  bankName: field('开户支行（如适用）', 128),
};
export const emptyContactBankFields = () => blankTexts(contactBankFields);

/**
 * Enforced both when files are chosen in the form and when a stored draft is checked.
 */
export const MAX_SUPPLEMENTS = 5;

export function emptyContactBankDraft(context: MerchantContext, merchantProfileId: string) {
  const supplementaryMaterials: MerchantMaterialFile[] = [];
  return { ...headOf(context), merchantProfileId, fields: emptyContactBankFields(), supplementaryMaterials };
}
/**
 * Derived from the blank draft, so a new member has to be added there first and then to the stored
 * shape.
 */
export type ContactBankDraft = ReturnType<typeof emptyContactBankDraft>;

const isBankName = ({ length }: string) => length >= 2 && length <= 128;

export function contactBankSection(fields: ContactBankDraft['fields'], profile: JourneyProfile) {
  const email = fields.contactEmail.trim();
  const accountBank = fields.accountBank.trim();
  const bankName = fields.bankName.trim();
  const { legalRepresentativeName: name, settlementAccountType: accountType, subjectType } = profile;
  ensure(email.length <= 254 && isEmailText(email), '请填写有效的超级管理员邮箱');
  ensure(isBankName(accountBank), '开户银行名称为2至128字');
  // The branch is optional: blank passes, a single character fails.
  ensure(!bankName || isBankName(bankName), '开户支行名称为2至128字');
  // A corporate account suits any subject type here, but an operator's own account needs a sole
  // proprietor; an enterprise with `operator` is refused.
  ensure(
    isFilledText(name) &&
      (accountType === 'corporate' || (accountType === 'operator' && subjectType === 'sole_proprietor')),
    '原主体或结算账户需先核对，不能在本页改写',
  );
  const bankBranchId = parseWechatOnboardingBankBranchId(fields.bankBranchId);
  // Optional bank details that are blank are left out altogether, not sent as empty texts.
  return {
    contact: { name, email },
    settlement: {
      accountType,
      accountBank,
      ...(bankBranchId && { bankBranchId }),
      ...(bankName && { bankName }),
    },
  };
}

/**
 * The permitted size depends on the file type, so both are tested together once the members have
 * their right types.
 */
const supplement = is
  .record({ ...fileMembers, mimeType: is.oneOf(merchantMaterialTypes) })
  .where(({ uri, byteSize, mimeType }) => uri.length <= 2048 && isMaterialSize(byteSize, mimeType));

export function contactBankDraftStorage(context: MerchantContext, profileId: string) {
  ensure(context.accountId && context.communityId && profileId, '请先核对当前账号和原主体');
  // The files are checked in two steps. Here the list must hold at most five distinct entries;
  // `check` then tests them against `supplement`, so a faulty file gets a sentence of its own.
  const shape = is.record({
    ...headShape(context),
    merchantProfileId: is.equal(profileId),
    fields: textsOf(contactBankFields),
    supplementaryMaterials: is
      .list(checkedLater, 0, MAX_SUPPLEMENTS)
      .where((entries) => areDistinctFiles(recordsIn(entries))),
  });
  // The server's address is part of the key, so drafts made against different servers don't share
  // a record.
  const slug = keySlug(`${API_URL}:${context.communityId}:${profileId}`);
  return sectionStore<ContactBankDraft>(`ios_merchant_contact_bank_${slug}`, context, {
    check(value) {
      const draft = shape.require(value, fault('本机资料无法读取，原记录已保留'));
      const supplementaryMaterials = is
        .list(supplement)
        .require(draft.supplementaryMaterials, fault('本机补充材料记录无法读取，原记录已保留'));
      // Puts the fully checked files in place of the entries that were passed through for later.
      return { ...draft, supplementaryMaterials };
    },
    maxLength: 16_000,
    tooLargeToWrite: fault('本机资料过大，请减少补充材料后重试'),
  });
}
