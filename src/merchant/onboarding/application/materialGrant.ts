import { isKeyOf, isSafeInteger } from '../../../core/json';
import type { PickedMerchantMaterial } from '../../files/merchantMaterial';
import { isInPlace, MAX_MERCHANT_FILE_BYTES } from '../../files/pickInPlace';
import type { MerchantScope } from '../../merchantScope';
import { readStorageGrant } from '../../storageGrant';
import { demand } from './fieldRules';

const EXTENSIONS = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/bmp': 'bmp', 'application/pdf': 'pdf' };

/** The file's own name could tell whose document it is, so the server doesn't learn it. */
export function materialGrantBody({ mimeType, byteSize, uri }: PickedMerchantMaterial) {
  demand(
    isKeyOf(EXTENSIONS, mimeType) && isSafeInteger(byteSize, 1, MAX_MERCHANT_FILE_BYTES) && isInPlace(uri),
    '材料类型或大小不符合要求，仅支持20MB以内的图片或PDF',
  );
  return { fileName: `material.${EXTENSIONS[mimeType]}`, mimeType, byteSize };
}

export const readMaterialGrant = (
  reply: unknown,
  { accountId, communityId }: Pick<MerchantScope, 'accountId' | 'communityId'>,
) =>
  readStorageGrant(reply, {
    isReference: (reference) => /^mdoc1\.[\w.-]{8,16378}$/.test(reference),
    folder: `merchant-onboarding/${communityId}/${accountId}/`,
    faults: [
      '材料上传授权无效或已过期，请重新确认',
      '材料上传地址不在已授权的私有存储范围内',
      '材料上传请求头无法确认',
    ],
  });
