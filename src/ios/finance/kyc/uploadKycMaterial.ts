import { isAhead } from '../../../core/dateTime';
import {
  financialRequest,
  type FinancialSession,
  verifyAccess,
} from '../../../core/finance/financialRequest';
import { isTextRecord, recordOf } from '../../../core/json';
import { COS_STORAGE_DOMAIN } from '../../../core/settings';
import { textOf } from '../../../core/text';
import { privateAddress } from '../../uploads/privateAddress';
import { putCourseFile } from '../../uploads/putCourseFile';
import { inspectAgain, type KycMaterialFile } from './inspectKycMaterial';
import { type KycMaterialKind, type KycMaterialUpload, materialReference } from './kycFields';
import { kycMode, type KycProfile, kycProfileIdentity, readKycProfile } from './kycProfile';

export interface KycUploadOptions {
  enabled: boolean;
  /** The profile that the screen shows. */
  profile: KycProfile | null;
  changeRequested: boolean;
  current: () => boolean;
  /** Awaited just before the grant is asked for. */
  beforeInit: () => Promise<void>;
  onProgress?: (percent: number) => void;
}

const extensionOf = (mimeType: string) => mimeType.replace(/.*\//, '').replace('jpeg', 'jpg');

function leadsTo(uploadUrl: string, objectKey: string): boolean {
  const address = privateAddress(uploadUrl);
  if (address?.port !== '') return false;
  if (address.isOnApi) return address.path.endsWith(`/${objectKey}`);
  const isCosBucket =
    /^[a-z0-9-]+\.cos\.[a-z0-9-]+\.(.+)$/.exec(address.hostname)?.[1] === COS_STORAGE_DOMAIN;
  return (address.isTrusted || isCosBucket) && address.path === `/${objectKey}`;
}

function areSafeHeaders(headers: Record<string, string>, mimeType: string, token: string): boolean {
  const entries = Object.entries(headers);
  const leaks = entries.some(
    ([name, value]) =>
      /authorization|cookie/i.test(name) || /[\r\n]/.test(name + value) || value.includes(token),
  );
  return !leaks && entries.find(([name]) => name.toLowerCase() === 'content-type')?.[1] === mimeType;
}

/** A grant for this account's own place for this material, which sends no credential there. */
export function readMaterialGrant(
  reply: unknown,
  { accountId, token }: FinancialSession,
  kind: KycMaterialKind,
  mimeType: string,
) {
  const grant = recordOf(reply);
  const { method, headers, expiresAt, ...upload } = recordOf(grant.upload);
  const reference = materialReference.read(grant.reference);
  const [objectKey, uploadUrl] = [textOf(upload.objectKey), textOf(upload.uploadUrl)];
  const [, folder, extension] = /^(.+)\/[\w-]{8,160}\.(\w+)$/.exec(objectKey) ?? [];
  const isOwnKey = folder === `kyc/${accountId}/${kind}` && extension === extensionOf(mimeType);
  if (!reference || method !== 'PUT' || !isOwnKey || !isAhead(expiresAt)) {
    throw new Error('材料授权与当前账号、材料种类或有效期不符，已停止传送');
  }
  if (!leadsTo(uploadUrl, objectKey)) throw new Error('私有材料上传地址不符合安全要求，已停止');
  if (!isTextRecord(headers) || !areSafeHeaders(headers, mimeType, token)) {
    throw new Error('私有材料传送头不安全或类型不一致，已停止');
  }
  return { reference, uploadUrl, headers, expiresAt };
}

export async function uploadKycMaterial(
  material: KycMaterialFile,
  kind: KycMaterialKind,
  scope: FinancialSession,
  signal: AbortSignal,
  options: KycUploadOptions,
): Promise<KycMaterialUpload> {
  if (!options.enabled) throw new Error('本版材料传送尚未开放，可先选择并核对本机材料');
  const isCurrent = () => !signal.aborted && options.current();
  function goOn(): void {
    if (!isCurrent()) throw new Error('本次材料处理已停止，请核对原记录');
  }
  async function isProfileAsShown(): Promise<boolean> {
    const profile = await readKycProfile(scope, signal, isCurrent);
    goOn();
    const isSame = kycProfileIdentity(profile) === kycProfileIdentity(options.profile);
    return isSame && kycMode(profile, options.changeRequested) !== 'readonly';
  }

  goOn();
  const { mimeType, byteSize } = await inspectAgain(material);
  goOn();
  if (!(await isProfileAsShown())) throw new Error('实名资料或审核状态已变化，请重新读取');
  await options.beforeInit();
  goOn();
  // The member's own name for the file may well hold their real name, so it isn't sent.
  const body = JSON.stringify({ kind, fileName: `${kind}.${extensionOf(mimeType)}`, mimeType, byteSize });
  const init = { method: 'POST', body, signal, retryCount: 0 };
  const reply = await financialRequest(scope, '/me/kyc/documents/init', init, isCurrent);
  goOn();
  const { reference, uploadUrl, headers, expiresAt } = readMaterialGrant(reply, scope, kind, mimeType);
  await verifyAccess(scope, signal, 'account', isCurrent);
  goOn();
  await putCourseFile(material, uploadUrl, headers, signal, (percent) => {
    if (isCurrent() && Number.isFinite(percent)) options.onProgress?.(percent);
  });
  goOn();
  if (!(await isProfileAsShown()) || !isAhead(expiresAt)) {
    throw new Error('材料传送后状态或有效期已变化，不能用于本次申请');
  }
  return { accountId: scope.accountId, kind, reference, expiresAt };
}
