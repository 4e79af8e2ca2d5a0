import { isAhead } from '../../../core/dateTime';
import { isKeyOf, isSafeInteger } from '../../../core/json';
import { is } from '../../../core/shape';
import type { PickedMerchantMaterial } from '../../files/merchantMaterial';
import { isInPlace, MAX_MERCHANT_FILE_BYTES } from '../../files/pickInPlace';
import type { MerchantScope } from '../../merchantScope';
import { isGrantedAddress, isGrantedHeaders } from '../../storageGrant';
import { merchantRecord } from './applicationSnapshot';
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

const grantUnder = (folder: string) =>
  is.record({
    reference: is.matching(/^mdoc1\.[\w.-]{8,16378}$/),
    upload: is.record({
      objectKey: is.string.where((key) => key.startsWith(folder)),
      method: is.equal('PUT'),
      uploadUrl: is.string,
      expiresAt: isAhead,
    }),
  });

export function readMaterialGrant(reply: unknown, owner: Pick<MerchantScope, 'accountId' | 'communityId'>) {
  const sent = merchantRecord(merchantRecord(reply).upload);
  const grant = grantUnder(`merchant-onboarding/${owner.communityId}/${owner.accountId}/`).read(reply);
  demand(grant, '材料上传授权无效或已过期，请重新确认');
  const { uploadUrl, objectKey } = grant.upload;
  demand(isGrantedAddress(uploadUrl, objectKey), '材料上传地址不在已授权的私有存储范围内');
  const headers = merchantRecord(sent.headers);
  demand(isGrantedHeaders(headers), '材料上传请求头无法确认');
  return { reference: grant.reference, uploadUrl, headers };
}
