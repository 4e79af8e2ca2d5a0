import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { verifyCourseUploadUrl } from '../../../core/uploadUrl';
import { leaseCarriesAccount } from '../leaseCarriesAccount';
import { progressWhile, type UploadLease } from '../transferCourseFile';
import type { Sending, UploadRun } from './createUploadRun';
import type { CourseUploadRecord } from './uploadRecord';

/** Sends the file once, and answers the record as it stands afterwards. */
export async function transmit(
  run: UploadRun,
  record: CourseUploadRecord,
  lease: UploadLease,
  { file, onProgress }: Sending,
): Promise<CourseUploadRecord> {
  const { slot, ports, signal } = run;
  verifyCourseUploadUrl(lease.url);
  if (leaseCarriesAccount(lease, slot.token))
    throw new NonpaymentInputError('上传地址包含账号信息，已停止传输');

  const authority = slot.recovery ? nativeEntityId(ports.uuid()) : undefined;
  let latest = authority
    ? await run.write({ ...record, transferState: 'running', transferAuthority: authority })
    : record;
  let isSending = true;
  const report = progressWhile(() => isSending && run.isCurrent(), onProgress);

  try {
    await ports.transfer(file, lease, signal, report, authority);
  } finally {
    isSending = false;
    // This is written after a cancel too, since a record that says "running" is stuck after a restart.
    if (authority && ports.transferStopped(authority) && ports.isCurrent()) {
      latest = { ...latest, transferState: 'stopped' };
      await ports.store.write(slot.journalKey, JSON.stringify(latest));
    }
  }
  run.check();
  return latest;
}
