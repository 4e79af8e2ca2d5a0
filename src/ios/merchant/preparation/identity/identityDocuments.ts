/*
 * Holds the identity documents and certificates a subject can choose, with the rules for their
 * numbers and validity periods. The form takes its choices from here and `identitySceneSection`
 * its checks, so what is offered and what is accepted stay together. The validators trim what was
 * typed, throw through `demand` and answer the tidied values.
 */
import { readInstant } from '../../../../core/dateTime';
import { certificateLabels } from '../../../../merchant/onboarding/application/choiceLabels';
import { demand } from '../section/sectionRules';

export interface Option {
  code: string;
  label: string;
}

export const ID_CARD = 'IDENTIFICATION_TYPE_IDCARD';
export const FOREIGN_PASSPORT = 'IDENTIFICATION_TYPE_OVERSEA_PASSPORT';
/**
 * Both the caption and the stored value: the form writes this text as the last day and
 * `identityValidityPeriod` compares with it.
 */
export const NO_END = '长期';

/**
 * Takes a capital X alone, which works because numbers are upper-cased before the test.
 */
const RESIDENT_NUMBER = /^\d{17}[\dX]$/;
const documentType = (name: string, label: string, format: RegExp) => ({
  code: `IDENTIFICATION_TYPE_${name}`,
  label,
  format,
});

/**
 * The patterns are anchored, so the whole number must fit. For Hong Kong, H and 4 or 5 pairs are
 * needed: `H12345678` passes, `H123456789` has an odd character left and fails.
 */
export const identityDocumentOptions = [
  documentType('IDCARD', '中国大陆居民身份证', RESIDENT_NUMBER),
  documentType('OVERSEA_PASSPORT', '外国护照', /^[A-Z\d-]{4,15}$/),
  documentType('HONGKONG_PASSPORT', '香港居民来往内地通行证', /^H([A-Z\d]{2}){4,5}$/),
  documentType('MACAO_PASSPORT', '澳门居民来往内地通行证', /^M([A-Z\d]{2}){4,5}$/),
  documentType('TAIWAN_PASSPORT', '台湾居民来往大陆通行证', /^(\d{8}|\d{10})$/),
  documentType('FOREIGN_RESIDENT', '外国人居留证', /^[A-Z\d]{15}$/),
  documentType('HONGKONG_MACAO_RESIDENT', '港澳居民居住证', RESIDENT_NUMBER),
  documentType('TAIWAN_RESIDENT', '台湾居民居住证', RESIDENT_NUMBER),
];

export function certificateOptions(subjectType: string): Option[] {
  // The slices below go by position, so the order of `certificateLabels` matters: the first entry
  // is for institutions, the second for government bodies, and social organizations get all but
  // the first.
  const labels = { ...certificateLabels, CERTIFICATE_TYPE_2520: '执业许可证 / 执业证' };
  const all = Object.entries(labels).map(([code, label]) => ({ code, label }));
  if (subjectType === 'institution') return all.slice(0, 1);
  if (subjectType === 'government') return all.slice(1, 2);
  return subjectType === 'social_organization' ? all.slice(1) : [];
}

/** No check digit is worked out for any type. */
export function validateIdentityNumber(idDocType: string, number: string, label = '负责人') {
  const type = identityDocumentOptions.find(({ code }) => code === idDocType);
  demand(type, `请选择${label}证件类型`);
  // The tidied number is both tested and returned, so a typed `x` at the end passes and is sent as
  // `X`.
  const idNumber = number.trim().toUpperCase();
  demand(type.format.test(idNumber), `${label}证件号码格式不正确`);
  return { idDocType, idNumber };
}

function demandDate(text: string, label: string): void {
  // The pattern alone would let `2024-13-45` through, so the text is then read as a real instant.
  demand(/^\d{4}-\d{2}-\d{2}$/.test(text), `${label}请填写YYYY-MM-DD日期`);
  demand(readInstant(`${text}T00:00:00Z`), `${label}不是有效日期`);
}

/** An end in the past passes. */
export function identityValidityPeriod(typedBegin: string, typedEnd: string, label: string, today: string) {
  const begin = typedBegin.trim();
  const end = typedEnd.trim();
  demandDate(begin, `${label}起始日`);
  // Dates in this form have a fixed width, so comparing them as text orders them by day. A
  // document that begins today is refused.
  demand(begin >= '1900-01-01' && begin < today, `${label}起始日须早于今天且不早于1900年`);
  if (end !== NO_END) {
    demandDate(end, `${label}截止日`);
    // An end on the first day itself fails too.
    demand(end > begin, `${label}截止日必须晚于起始日`);
  }
  return [begin, end] as const;
}
