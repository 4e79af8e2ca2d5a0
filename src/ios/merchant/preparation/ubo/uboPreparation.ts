/*
 * Turns a beneficial owner draft into the people and image destinations of an application, or
 * stops at the first rule it breaks. The draft is checked against its subject, then the
 * declaration against the filled slots, and then each filled person. Empty slots are left out, so
 * a person has both a slot, used for labels and bindings, and a position in the result. Missing
 * images are reported as a state and aren't an error.
 */
import type { MerchantContext } from '../../onboarding/merchantAccess';
import {
  FOREIGN_PASSPORT,
  identityValidityPeriod,
  validateIdentityNumber,
} from '../identity/identityDocuments';
import { demand, todayInUtc } from '../section/sectionRules';
import { checkedUboDraft, isPopulated, uboApplicable, type UboDraft, type UboPerson } from './uboDraft';
import { type Side, SIDES, uboMaterialDestination, type UboMaterialBinding } from './uboMaterial';

export interface UboPreparationResult {
  applicable: boolean;
  legalRepresentativeIsSoleUbo?: boolean;
  people: (UboPerson['fields'] & { slot: number })[];
  materials: {
    destination: string;
    /** The owner's place in `people`. */
    position: number;
    side: Side;
    binding: UboMaterialBinding | null;
    state: UboMaterialBinding['state'] | 'missing';
  }[];
  readyForSubmission: false;
}

export const ownerLabel = (slot: number): string => `受益人${slot + 1}`;

/**
 * Name and address are trimmed before they are judged, so a name of one letter and spaces is
 * refused. The result holds the trimmed texts.
 */
function preparedPerson({ fields, back }: UboPerson, slot: number, today: string) {
  const label = ownerLabel(slot);
  const name = fields.name.trim();
  const idCardAddress = fields.idCardAddress.trim();
  demand(name.length >= 2 && idCardAddress, `${label}请填写完整姓名和证件住址`);
  const document = validateIdentityNumber(fields.idDocType, fields.idNumber, label);
  const [idCardPeriodBegin, idCardPeriodEnd] = identityValidityPeriod(
    fields.idCardPeriodBegin,
    fields.idCardPeriodEnd,
    `${label}证件`,
    today,
  );
  // A back image left with a foreign passport is refused and not skipped in silence, since
  // `uboPreparation` lists just the front for that type.
  demand(fields.idDocType !== FOREIGN_PASSPORT || !back, `${label}使用外国护照时不要关联证件反面`);
  return { slot, ...document, name, idCardAddress, idCardPeriodBegin, idCardPeriodEnd };
}

export function uboPreparation(
  draft: UboDraft,
  context: MerchantContext,
  profileId: string,
  subjectType: string,
  today = todayInUtc(),
): UboPreparationResult {
  const { sole, people } = checkedUboDraft(draft, context, profileId, subjectType);
  const applicable = uboApplicable(subjectType);
  const result: UboPreparationResult = { applicable, people: [], materials: [], readyForSubmission: false };
  if (!applicable) return result;

  demand(sole !== null, '请明确负责人是否为唯一最终受益人');
  // The entries are taken before filtering, so the slots survive. With slots 0 and 2 filled, the
  // second person keeps slot 2 and the label 受益人3, but gets position 1 and the destination
  // `uboList[1]`.
  const filled = [...people.entries()].filter(([, person]) => isPopulated(person));
  if (sole) demand(filled.length === 0, '唯一受益人声明不能与其他受益人资料同时填写');
  else demand(filled.length > 0, '请至少完整填写一名最终受益人');

  // A foreign passport yields one material and other types yield two, so one owner with a passport
  // and one with a two-sided document make three.
  return {
    ...result,
    legalRepresentativeIsSoleUbo: sole,
    people: filled.map(([slot, person]) => preparedPerson(person, slot, today)),
    materials: filled.flatMap(([, person], position) =>
      SIDES.slice(0, person.fields.idDocType === FOREIGN_PASSPORT ? 1 : 2).map((side) => ({
        destination: uboMaterialDestination(position, side),
        position,
        side,
        binding: person[side],
        state: person[side]?.state ?? 'missing',
      })),
    ),
  };
}
