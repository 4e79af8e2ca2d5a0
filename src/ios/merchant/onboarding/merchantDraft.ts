/*
 * Keeps a merchant's unfinished application on the phone, bound to one account and community. The
 * storage puts a draft through the same check on reading and on writing, so whatever is written
 * can be read back. The form can be filled in piecemeal, but a damaged material record stops the
 * read with an error, because it may be the only trace of an upload. followSubject merges newer
 * platform values into the form without touching the owner's own edits.
 */
import { isDateTime } from '../../../core/dateTime';
import { unsavedEdits } from '../../../core/edits';
import { ensure, fault } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { deviceRecord } from '../../finance/deviceRecord';
import type { FileDescription } from '../../uploads/inspectCourseFile';
import { isMaterialSize, merchantMaterialTypes } from './material/inspectMerchantMaterial';
import { communitySlug, headOf, headShape, type MerchantContext } from './merchantAccess';
import {
  emptyMerchantForm,
  type MerchantForm,
  merchantForm,
  settlementAccountType,
  subjectType,
} from './merchantForm';

const materialStage = is.oneOf(['authorizing', 'uploading', 'awaiting_verification', 'interrupted']);
export type MaterialStage = Checked<typeof materialStage>;

export interface MerchantDraftMaterial {
  fileName: string;
  /** No query tells how an upload was judged, so nothing ever sets this back. */
  pending: boolean;
  reference: null;
  expiresAt: string | null;
  stage?: MaterialStage;
  fileInfo?: FileDescription;
  merchantProfileId?: string;
}

const platformSubject = is.record({
  subjectType,
  settlementAccountType,
  legalRepresentativeName: is.string,
  businessAddress: is.string,
});

export interface MerchantDraft {
  version: 1;
  accountId: string;
  communityId: string;
  form: MerchantForm;
  /** The platform's subject as it was last read. */
  subject?: Checked<typeof platformSubject>;
  material: MerchantDraftMaterial | null;
}

export const emptyMerchantDraft = (context: MerchantContext): MerchantDraft => ({
  ...headOf(context),
  form: emptyMerchantForm(),
  material: null,
});

/**
 * What the form holds as the platform last did isn't the owner's own, whether it was taken over or has been saved. So it
 * follows the platform, or the next save would put it back over what is newer there.
 */
export function followSubject(draft: MerchantDraft, profile: unknown): MerchantDraft {
  // A profile that doesn't fit leaves the draft as it was, including the earlier baseline.
  const subject = platformSubject.read(profile);
  if (!subject) return draft;
  // As it's sent, or a saved one wouldn't be recognised.
  const form = { ...draft.form, businessAddress: draft.form.businessAddress.trim() };
  // With "A" as the last platform address and "C" as the new one, a form holding "A" moves to "C",
  // while one holding "B" keeps "B". Without an earlier subject the whole form counts as the
  // owner's.
  const own = draft.subject ? unsavedEdits(form, { ...form, ...draft.subject }) : form;
  // The order of the spreads matters: platform values cover the form, and the owner's edits cover
  // those. The new subject becomes the baseline for the next comparison.
  return { ...draft, form: { ...form, ...subject, ...own }, subject };
}

function checkedMaterial(stored: unknown): MerchantDraftMaterial {
  const { fileName, pending, reference, expiresAt } = is
    .record({
      fileName: is.text(0, 180),
      pending: is.boolean,
      reference: is.nullable(is.string),
      expiresAt: is.nullable(isDateTime),
    })
    .require(stored, fault('本机材料记录无法读取，请联系支持核对'));
  // A stored reference isn't kept, but its presence marks the upload as unresolved: pending false
  // with a reference "x" becomes pending true with a null reference.
  const material: MerchantDraftMaterial = {
    fileName,
    pending: pending || reference !== null,
    reference: null,
    expiresAt,
  };
  // These fields are optional. An empty stage or fileInfo is left out, while a filled one that
  // doesn't fit throws.
  const { stage, fileInfo, merchantProfileId } = recordOf(stored);
  if (stage) {
    material.stage = materialStage.require(stage, fault('本机材料阶段无法核实，请保留原记录'));
  }
  if (fileInfo) {
    material.fileInfo = is
      .exact({
        fileName: is.equal(fileName),
        mimeType: is.oneOf(merchantMaterialTypes),
        byteSize: is.integer(),
      })
      .where(({ byteSize, mimeType }) => isMaterialSize(byteSize, mimeType))
      .require(fileInfo, fault('本机材料文件无法核实，请保留原记录'));
  }
  // Only undefined counts as absent here; null or an empty string is an error, so a damaged owner
  // can't pass for a missing one.
  if (merchantProfileId !== undefined) {
    material.merchantProfileId = is
      .text(1, 160)
      .require(merchantProfileId, fault('本机材料所属主体无法核实'));
  }
  return material;
}

export function merchantDraftStorage(context: MerchantContext) {
  function checked(stored: unknown): MerchantDraft {
    const draft = is
      .record({
        ...headShape(context),
        form: merchantForm,
      })
      .require(stored, fault('本机商家资料无法读取，请保留原记录并联系支持'));
    const { subject, material } = recordOf(stored);
    // An unreadable subject is merely dropped, since the platform can supply it again. The
    // material has no such source, so its check throws.
    return {
      ...draft,
      subject: platformSubject.read(subject) ?? undefined,
      material: material ? checkedMaterial(material) : null,
    };
  }
  // The slug covers the server and the community, and the account is given separately.
  const record = deviceRecord(`ios_merchant_${communitySlug(context)}`, context.accountId, checked);

  return {
    read: record.read,
    async write(draft: MerchantDraft): Promise<void> {
      const tidied = checked(draft);
      // Counts the characters of the JSON text, not its bytes.
      ensure(JSON.stringify(tidied).length <= 12_000, '本机资料较大，请减少文字后重试');
      await record.write(tidied);
    },
    // Looks at the record as stored, not at a draft in memory. Without a stored record or a
    // material there is nothing to hold back.
    clear: () =>
      record.clear((stored) => ensure(!stored?.material?.pending, '原材料上传尚待核对，不能清除原记录')),
  };
}
