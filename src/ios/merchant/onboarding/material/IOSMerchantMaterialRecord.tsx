/*
 * Shows what the phone has recorded about a draft's material, without ever claiming that it was
 * uploaded or verified. Ownership is settled first, against both the context and the current
 * merchant profile, and only then is a file name or size put on screen. The name and the type line
 * are checked separately, so a showable name can stand above a line that still asks for checking.
 */
import { isPlainFileName } from '../../../../courses/media/courseFileRules';
import { Notice, SectionTitle } from '../../../../ui/widgets';
import type { MerchantContext } from '../merchantAccess';
import type { MerchantDraft, MerchantDraftMaterial } from '../merchantDraft';
import { isMaterialSize, merchantMaterialType } from './inspectMerchantMaterial';

interface MaterialRecordProps {
  context: MerchantContext;
  draft: MerchantDraft;
  profileId?: string;
  authorized: boolean;
}

/**
 * Rounds up, so 1 byte reads as 1 KB and 1025 bytes as 2 KB.
 */
export const kilobytes = (byteSize: number): number => Math.ceil(byteSize / 1024);

/** A stored name that looks like a path, an address or a material's reference is never shown. */
const isShowable = (name: string) =>
  isPlainFileName(name) && !/[\x7f:?#%]|^mdoc1\./i.test(name) && /.\.(jpe?g|png|bmp|pdf)$/i.test(name);

function fileLine({ fileName, fileInfo }: MerchantDraftMaterial): string {
  // The details must carry the material's own name, or the size of another file could be shown
  // under it.
  if (!isShowable(fileName) || fileInfo?.fileName !== fileName) return '原文件类型和大小待核对';
  const { mimeType, byteSize } = fileInfo;
  if (mimeType !== merchantMaterialType(fileName) || !isMaterialSize(byteSize, mimeType)) {
    return '原文件类型和大小待核对';
  }
  // "image/jpeg" becomes "jpeg", then "jpg", then "JPG"; "application/pdf" becomes "PDF".
  const type = mimeType.replace(/.*\//, '').replace('jpeg', 'jpg').toUpperCase();
  return `文件类型：${type} · 文件大小：${kilobytes(byteSize)} KB`;
}

export function IOSMerchantMaterialRecord({ context, draft, profileId, authorized }: MaterialRecordProps) {
  const { accountId, communityId, material } = draft;
  if (!authorized || !material) return null;
  const isOwn = accountId === context.accountId && communityId === context.communityId;
  // A material recorded without a profile id ends here too, because undefined never equals the
  // current id.
  if (!isOwn || !profileId || material.merchantProfileId !== profileId) {
    return <Notice>原材料归属尚待核对，仅保留原记录，不在当前主体展示文件信息。</Notice>;
  }
  return (
    <>
      <SectionTitle>原材料本机记录</SectionTitle>
      <Notice>{isShowable(material.fileName) ? `原文件：${material.fileName}` : '原文件名称待核对'}</Notice>
      <Notice>{fileLine(material)}</Notice>
      <Notice>仅为本机上传意图记录，不证明文件已上传、核验通过或已加入申请。</Notice>
      <Notice>原材料预览与核验查询暂不可用；不会重复上传或清除原记录。</Notice>
    </>
  );
}
