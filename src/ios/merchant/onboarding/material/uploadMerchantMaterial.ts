/*
 * Sends one material to the address that the server grants for it, and confirms before and after
 * the transfer that the account still owns the community. The order is: inspect the file, check
 * the owner and the journey, ask for the grant, send the bytes, then check the owner again.
 * Cancellation is tested between these steps, so a page that has moved on gets an error and not a
 * result. Success means only that the material awaits verification.
 */
import { isAhead } from '../../../../core/dateTime';
import { ensure, fault } from '../../../../core/ensure';
import { isTextRecord, recordOf } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { isFilledText } from '../../../../core/text';
import { privateAddress } from '../../../uploads/privateAddress';
import { putCourseFile } from '../../../uploads/putCourseFile';
import { type MerchantContext, merchantRequest, ownerCheck, profileRoot } from '../merchantAccess';
import { readMerchantJourney } from '../merchantJourney';
import { inspectMerchantMaterial, type MerchantMaterialFile } from './inspectMerchantMaterial';

/** An upload has lost its owner or its merchant profile. */
export class MerchantMaterialAccessError extends Error {}

export interface MerchantUploadOptions {
  current?: () => boolean;
  /** The profile that the material must still belong to after the upload. */
  merchantProfileId?: string;
  onStage?: (stage: 'authorizing' | 'uploading' | 'awaiting_verification') => void;
  onProgress?: (percent: number) => void;
}

/** The reference is checked and left behind: the phone never holds one. */
export function readUploadGrant(reply: unknown, { communityId, accountId, token }: MerchantContext) {
  const { uploadUrl } = is
    .record({
      reference: is.text(1, 2000),
      upload: is.record({
        method: is.equal('PUT'),
        uploadUrl: isFilledText,
        objectKey: is.string.where((key) =>
          key.startsWith(`merchant-onboarding/${communityId}/${accountId}/`),
        ),
        expiresAt: isAhead,
      }),
    })
    .require(reply, fault('材料上传未确认，请保留原记录，不要重复上传')).upload;
  ensure(privateAddress(uploadUrl)?.isTrusted, '材料上传地址暂不可用，请勿重复上传');
  // The shape above doesn't name the headers, so they are taken from the raw reply and checked
  // here.
  const { headers } = recordOf(recordOf(reply).upload);
  // Refuses a header whose name contains "authorization" or "cookie" in either case, or whose
  // value contains the session token, because these headers go to the upload address.
  const leaks = ([name, value]: [string, string]) =>
    /authorization|cookie/i.test(name) || value.includes(token);
  // The text check has to come first, since the leak test calls a string method on each value.
  ensure(isTextRecord(headers) && !Object.entries(headers).some(leaks), '材料传送授权不安全，已停止');
  return { uploadUrl, headers };
}

export async function uploadMerchantMaterial(
  file: MerchantMaterialFile,
  context: MerchantContext,
  signal: AbortSignal,
  enabled: boolean,
  { current = () => true, merchantProfileId, onStage, onProgress }: MerchantUploadOptions = {},
) {
  const isCurrent = () => !signal.aborted && current();
  const goOn = () => ensure(isCurrent(), '材料传送已中止，请保留原记录');
  // Turns each failure of the check, a dropped connection included, into the access error and
  // keeps the original as its cause. isAccessGone can then look through it to tell a refusal from
  // a network fault.
  const requireOwner = ownerCheck(() => new MerchantMaterialAccessError('材料传送权限尚未确认，请重新读取'));
  async function readOwnJourney(changed: string) {
    const journey = await readMerchantJourney(context, signal);
    goOn();
    // A journey without a profile counts as a changed one. If the caller names no profile, there
    // is nothing to compare.
    if (merchantProfileId && journey.merchantProfile?.id !== merchantProfileId) {
      throw new MerchantMaterialAccessError(changed);
    }
    return journey;
  }

  ensure(enabled, '材料上传暂未开放，已保留本机准备资料');
  goOn();
  const { uri, fileName, mimeType, byteSize } = file;
  // The file may have changed since it was picked. Passing the recorded size makes the inspection
  // refuse a file of another size before the server is asked for anything.
  await inspectMerchantMaterial({ uri, name: fileName, mimeType, size: byteSize });
  goOn();
  onStage?.('authorizing');
  await requireOwner(context, signal);
  const { allowedActions } = await readOwnJourney('材料所属主体已变化，请重新读取原记录');
  ensure(allowedActions.includes('save_provider_application'), '当前商家申请尚不允许上传新材料');
  const reply = await merchantRequest(context, `${profileRoot(context)}/documents/init`, signal, {
    method: 'POST',
    body: { fileName, mimeType, byteSize },
  });
  goOn();
  const { uploadUrl, headers } = readUploadGrant(reply, context);

  onStage?.('uploading');
  let furthest = 0;
  await putCourseFile(file, uploadUrl, headers, signal, (percent) => {
    if (!isCurrent() || !Number.isFinite(percent)) return;
    // Keeps progress from running backwards: reports of 40, 30 and 55 are passed on as 40, 40 and
    // 55.
    furthest = Math.max(furthest, percent);
    onProgress?.(furthest);
  });
  goOn();
  // Rights may change during the transfer. A failure from here on comes after the file was sent,
  // so it doesn't mean that nothing was uploaded.
  await requireOwner(context, signal);
  if (merchantProfileId) await readOwnJourney('材料所属主体已变化，请核对原上传记录');
  goOn();
  onStage?.('awaiting_verification');
  return { reference: null, expiresAt: null, stage: 'awaiting_verification' } as const;
}
