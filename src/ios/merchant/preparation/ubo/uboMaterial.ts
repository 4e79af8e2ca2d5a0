/*
 * Links an identity image on the phone to one side of one owner's slot, and checks such a link
 * when it is read back. A binding starts as 'local' in `localUboMaterial` and becomes 'reserved'
 * in `captureUboUploadReservation` once the server's grant fits. Both end in `checkedBinding`, as
 * does a stored binding, so the same rules hold however it came about. `scope`, `slot` and `side`
 * tie it to its place and make it unusable elsewhere.
 */
import { API_URL } from '../../../../core/api';
import { isDateTime } from '../../../../core/dateTime';
import { isSafeInteger, recordOf } from '../../../../core/json';
import { serverNow } from '../../../../core/serverClock';
import { is } from '../../../../core/shape';
import { textOf } from '../../../../core/text';
import type { MerchantMaterialFile } from '../../onboarding/material/inspectMerchantMaterial';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import { inspectAgain, isImage, wholeFile } from '../section/boundFiles';
import { broken, demand } from '../section/sectionRules';
import { checkedLater } from '../section/sectionStore';

export type Side = 'front' | 'back';
export const SIDES: readonly Side[] = ['front', 'back'];

export interface UboMaterialBinding {
  /** For a reserved image the server has granted an upload, and nobody knows how that ended. */
  state: 'local' | 'reserved';
  scope: string;
  slot: number;
  side: Side;
  document: MerchantMaterialFile;
  reference?: string;
  expiresAt?: string;
}

type Place = [context: MerchantContext, profileId: string, slot: number, side: Side];

/**
 * The server address is part of the scope, so a binding made against one server doesn't pass at
 * another, even for the same account and profile. As a JSON list the parts keep their borders:
 * "a", "bc" and "ab", "c" give different texts.
 */
export const uboMaterialScope = ({ accountId, communityId }: MerchantContext, profileId: string): string =>
  JSON.stringify([API_URL, accountId, communityId, profileId]);

export function assertUboImage(file: unknown): asserts file is MerchantMaterialFile {
  const whole = wholeFile.require(file, broken('受益人证件请选择完整的本机图片，每张不超过5MB'));
  demand(isImage(whole), '受益人证件只支持JPG、PNG或BMP图片');
}

/**
 * Just the four keys are fixed here, with none missing and none extra. Their values are judged by
 * `assertUboImage`, which must therefore follow.
 */
const documentMembers = is.exact({
  uri: checkedLater,
  fileName: checkedLater,
  mimeType: checkedLater,
  byteSize: checkedLater,
});
/**
 * A stored reference may begin with either `mdoc1.` or `kdoc1.`, while a new grant has to bring
 * `mdoc1.`. The expiry is checked as a time but not against the clock, so a reservation that has
 * run out can still be read.
 */
const reservation = is.record({
  reference: is.matching(/^[mk]doc1\.[\w-]+\.[\w-]+$/).where(({ length }) => length <= 2000),
  expiresAt: isDateTime,
});

export function checkedUboMaterial(value: unknown, ...place: Place): UboMaterialBinding | null {
  return value === null ? null : checkedBinding(value, ...place);
}

function checkedBinding(value: unknown, ...[context, profileId, slot, side]: Place): UboMaterialBinding {
  const members = {
    scope: is.equal(uboMaterialScope(context, profileId)),
    slot: is.integer(0, 3).where((stored) => stored === slot),
    side: is.oneOf(SIDES).where((stored) => stored === side),
    document: checkedLater,
  };
  // The two shapes are exact: a local binding with a reference is refused, and so is a reserved
  // one without it. The reference and expiry are taken over unread here and checked last, so that
  // a bad one gets its own message.
  const { state, scope, document } = is
    .either(
      is.exact({ ...members, state: is.equal('local') }),
      is.exact({ ...members, state: is.equal('reserved'), reference: checkedLater, expiresAt: checkedLater }),
    )
    .require(value, broken('受益人材料关联不匹配，原记录已保留'));
  demand(documentMembers.read(document), '受益人材料资料不完整，原记录已保留');
  assertUboImage(document);
  const binding = { state, scope, slot, side, document: { ...document } };
  if (state === 'local') return binding;
  return { ...binding, ...reservation.require(value, broken('受益人原材料凭证无法确认，请保留记录')) };
}

/**
 * The file's description is checked before the file is read again, and the binding then holds what
 * `inspectAgain` returned and not what the caller passed in.
 */
export async function localUboMaterial(file: MerchantMaterialFile, ...place: Place) {
  const [context, profileId, slot, side] = place;
  assertUboImage(file);
  const scope = uboMaterialScope(context, profileId);
  return checkedBinding({ state: 'local', scope, slot, side, document: await inspectAgain(file) }, ...place);
}

export function captureUboUploadReservation(
  binding: UboMaterialBinding,
  grant: unknown,
  context: MerchantContext,
  profileId: string,
  now = serverNow(),
): UboMaterialBinding {
  const place: Place = [context, profileId, binding.slot, binding.side];
  const { reference, upload } = recordOf(grant);
  const { method, objectKey, expiresAt } = recordOf(upload);
  // The binding must still be local, so a reserved image can't take a second grant. The object key
  // has to lie in this merchant's own folder: community c1 and account a1 need
  // `merchant-onboarding/c1/a1/`. An unreadable expiry fails too, because `Date.parse` gives NaN
  // and NaN is not greater than `now`.
  demand(
    checkedBinding(binding, ...place).state === 'local' &&
      method === 'PUT' &&
      textOf(objectKey).startsWith(`merchant-onboarding/${context.communityId}/${context.accountId}/`) &&
      textOf(reference).startsWith('mdoc1.') &&
      Date.parse(textOf(expiresAt)) > now,
    '原上传准备结果不匹配，请保留原材料并核对',
  );
  // The last pass checks the full form of the reference and the expiry, of which just the prefix
  // and the time were looked at above.
  return checkedBinding({ ...binding, state: 'reserved', reference, expiresAt }, ...place);
}

/** `index` counts the owners who were filled in, and not the slots of the form. */
export function uboMaterialDestination(index: number, side: Side): string {
  // Index 1 and 'back' give `uboList[1].idBackReference`; index 4 is refused, as there are at most
  // four owners.
  demand(isSafeInteger(index, 0, 3), '受益人材料位置不正确');
  return `uboList[${index}].${side === 'front' ? 'idFrontReference' : 'idBackReference'}`;
}
