import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { verifyCourseUploadUrl } from '../../../core/uploadUrl';
import type { CourseFileInfo } from '../../media/courseFileRules';
import type { CourseUploadPorts } from '../../media/courseUploadPorts';
import { leaseCarriesAccount } from '../../media/leaseCarriesAccount';
import { progressWhile, type UploadLease } from '../../media/transferCourseFile';
import type { CourseVideoAsset } from '../library/videoAsset';
import { hasReachedService, type ItemRun, type TransferOutcome } from './createItemRun';
import { type BatchTransferRecord, isUnsent } from './transferRecord';

export type SendingPorts = Pick<CourseUploadPorts, 'isCurrent' | 'prepareVod' | 'transfer' | 'uuid'> &
  Partial<Pick<CourseUploadPorts, 'transferStopped'>>;

interface Sending {
  ports: SendingPorts;
  token: string;
  batchKey: string;
  file: CourseFileInfo;
  signal: AbortSignal;
  onProgress: (percent: number) => void;
}

/** For each batch, the authority of an attempt that hasn't been seen to stop. */
const runningTransfers = new Map<string, string>();

const awaitsFile = ({ status, uploadedAt }: CourseVideoAsset) =>
  status === 'uploading' && uploadedAt === null;

/** Sends the file if both the record and the server show that it has never been sent. */
export async function sendItem(
  run: ItemRun,
  known: BatchTransferRecord,
  sending: Sending,
): Promise<TransferOutcome> {
  const { ports, token, batchKey, file } = sending;
  const { asset } = await run.inspect();
  if (hasReachedService(asset) || !isUnsent(known.phase)) return run.recompute();
  const earlier = runningTransfers.get(batchKey);
  if (earlier && !ports.transferStopped?.(earlier)) {
    throw new NonpaymentInputError('原传输尚未确认停止，请先查询原任务');
  }

  const isFirst = known.phase === 'selected';
  if (isFirst && asset.status !== 'intent_prepared') {
    await run.journal.write({ ...known, phase: 'unknown' });
    return { phase: 'unknown', needsFile: false };
  }
  if (!isFirst && !(known.videoId && awaitsFile(asset))) return run.recompute();
  const { videoId, uploadId, status, credentials } = await (isFirst ? run.open(known) : run.reopen(known));
  const record = await run.journal.write({ ...known, videoId, uploadId, phase: 'authorized' });
  if (status !== 'uploading' || !credentials) return run.recompute();

  const target = await ports.prepareVod(credentials, file.mimeType);
  run.check();
  verifyCourseUploadUrl(target.url);
  if (leaseCarriesAccount(target, token)) throw new NonpaymentInputError('上传目标含账号信息，已停止');
  if (!awaitsFile((await run.inspect()).asset)) return run.recompute();

  const authority = nativeEntityId(ports.uuid());
  const begun = await run.journal.write({ ...record, phase: 'transferring', authority });
  await put(target, authority, sending);
  await run.journal.write({ ...begun, phase: 'transferred', bytesSent: true });
  return run.synchronize();
}

async function put(target: UploadLease, authority: string, sending: Sending): Promise<void> {
  const { ports, batchKey, file, signal, onProgress } = sending;
  let isRunning = true;
  const report = progressWhile(() => isRunning && ports.isCurrent() && !signal.aborted, onProgress);

  runningTransfers.set(batchKey, authority);
  try {
    await ports.transfer(file, target, signal, report, authority);
  } finally {
    isRunning = false;
    if (ports.transferStopped?.(authority)) runningTransfers.delete(batchKey);
  }
}
