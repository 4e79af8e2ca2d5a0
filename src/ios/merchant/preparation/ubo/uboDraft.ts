/*
 * Defines the draft of a subject's beneficial owners and keeps it on the phone. A draft has
 * exactly four slots, filled or not, and a linked image carries the number of its slot, so the
 * order of `people` matters. `checkedUboDraft` compares the stored record with the current subject
 * and hands each image to `checkedUboMaterial`. While an image is reserved, the storage refuses to
 * replace or clear the record.
 */
import { isSameJsonText } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { isFilledText } from '../../../../core/text';
import { headOf, headShape } from '../../onboarding/merchantAccess';
import { blankTexts, dateField, field, idNumberField, textsOf } from '../section/fieldTable';
import { broken, demand } from '../section/sectionRules';
import { checkedLater, sectionStore, type Subject, subjectShape, subjectSlug } from '../section/sectionStore';
import { checkedUboMaterial, SIDES, type UboMaterialBinding } from './uboMaterial';

/**
 * These keys shape `UboPerson`, the blank texts, the check of stored texts and the inputs of the
 * form, so a new field reaches all but the form's own list of keys from here.
 */
export const uboFields = {
  idDocType: field('证件类型', 64),
  name: field('姓名', 100),
  idNumber: idNumberField('证件号码'),
  idCardAddress: field('证件住址', 512),
  idCardPeriodBegin: dateField('证件起始日'),
  idCardPeriodEnd: dateField('证件截止日'),
};

export interface UboPerson {
  fields: Record<keyof typeof uboFields, string>;
  front: UboMaterialBinding | null;
  back: UboMaterialBinding | null;
}

export interface UboDraft extends ReturnType<typeof headOf> {
  profileId: string;
  subjectType: string;
  /** Whether the legal representative is the only beneficial owner; null until that is declared. */
  sole: boolean | null;
  people: UboPerson[];
}

export const uboApplicable = (subjectType: string): boolean =>
  ['enterprise', 'social_organization'].includes(subjectType);

export const emptyUboPerson = (): UboPerson => ({ fields: blankTexts(uboFields), front: null, back: null });

export const emptyUboDraft = (...[context, profileId, subjectType]: Subject): UboDraft => ({
  ...headOf(context),
  profileId,
  subjectType,
  sole: null,
  people: Array.from({ length: 4 }, emptyUboPerson),
});

/** A document type alone doesn't fill a slot. */
export const isPopulated = ({ fields, front, back }: UboPerson): boolean =>
  !!(front ?? back) || Object.values({ ...fields, idDocType: '' }).some(isFilledText);

/**
 * One reserved side of one person is enough, and the whole section is then locked.
 */
export const hasReservedUboMaterial = ({ people }: UboDraft): boolean =>
  people.some((person) => SIDES.some((side) => person[side]?.state === 'reserved'));

export function checkedUboDraft(value: unknown, ...[context, profileId, subjectType]: Subject): UboDraft {
  const draft = is
    .exact({
      ...headShape(context),
      profileId: is.equal(profileId),
      subjectType: subjectShape(subjectType),
      sole: is.nullable(is.boolean),
      people: is.list(checkedLater, 4, 4),
    })
    .require(value, broken('本机受益人资料不匹配，原记录已保留'));
  // The index is the slot that both images must name. A binding saved for slot 1 and found at
  // index 0 is refused, so people can't be reordered or closed up without making their bindings
  // anew.
  const people = draft.people.map((person, slot) => {
    const { fields, front, back } = is
      .exact({ fields: textsOf(uboFields), front: checkedLater, back: checkedLater })
      .require(person, broken('本机受益人资料不完整或超出长度限制'));
    return {
      fields: { ...fields },
      front: checkedUboMaterial(front, context, profileId, slot, 'front'),
      back: checkedUboMaterial(back, context, profileId, slot, 'back'),
    };
  });
  // For a subject type without beneficial owners just an empty draft passes: `sole` undeclared and
  // no slot populated. A document type on its own is tolerated, as `isPopulated` ignores it.
  demand(
    uboApplicable(subjectType) || (draft.sole === null && !people.some(isPopulated)),
    '当前主体不适用最终受益人填报，请保留原记录核对',
  );
  return { ...draft, people };
}

export const uboDraftStorage = (...subject: Subject) =>
  sectionStore<UboDraft>(`ios_merchant_ubo_${subjectSlug(...subject)}`, subject[0], {
    check: (value) => checkedUboDraft(value, ...subject),
    maxLength: 40_000,
    tooLargeToRead: broken('本机受益人记录过大，请保留原记录核对'),
    tooLargeToWrite: broken('本机受益人资料过大，请检查'),
    // With a reserved image in the stored record, the one write let through is the same content
    // again. Clearing is refused too, as no `next` can match the record; this keeps the reference
    // at hand for finding out how the upload ended.
    protect: (stored, next) =>
      demand(
        !stored || !hasReservedUboMaterial(stored) || isSameJsonText(stored, next),
        next ? '原材料上传结果未确认，不能覆盖原受益人记录' : '原材料上传结果未确认，不能清除原受益人记录',
      ),
  });
