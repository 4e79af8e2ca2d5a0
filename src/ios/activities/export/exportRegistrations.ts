import type { RunningOperation } from '../../../core/currentness/createOperations';
import { shareSheet } from '../../../platform/shareSheet';
import { openScreenRequest } from '../../openScreenRequest';
import { type ActivityContext, activityPath } from '../managedActivity';
import { verifyActivityWrite } from '../verifyActivityWrite';
import { cleanupActivityExportFiles, reserveActivityExportFile } from './activityExportFiles';
import { activityRegistrationCsv } from './activityRegistrationCsv';

const OUTCOMES = {
  dismissed: '已取消系统分享，未确认保存报名与签到文件。',
  shared: '已将报名与签到文件交给系统分享，请在接收位置确认。',
  unknown: '系统分享结果尚未确认，请在接收位置检查文件。',
};

/** Hands the file to the share sheet and answers what came of it. The right is proved again before each step. */
export async function exportRegistrations(
  context: ActivityContext,
  activityId: string,
  { signal, isCurrent }: RunningOperation,
  onFileLeft: () => void,
): Promise<string | void> {
  async function requireExportRight(sentence = '数据导出权限已变化'): Promise<void> {
    const { capabilities } = await verifyActivityWrite(context, signal, isCurrent);
    if (!capabilities.includes('data.export')) throw new Error(sentence);
  }

  await cleanupActivityExportFiles().catch((error: unknown) => {
    if (isCurrent()) onFileLeft();
    throw error;
  });
  await requireExportRight('当前账号未获得数据导出权限');
  const send = openScreenRequest({ token: context.token, isCurrent });
  const reply = await send(activityPath(activityId, 'registrations/export'), { signal });
  await requireExportRight();
  const text = activityRegistrationCsv(reply);
  const file = reserveActivityExportFile();
  try {
    await file.write(text);
    await requireExportRight();
    const outcome = await shareSheet.share({
      title: '报名与签到记录',
      fileUri: file.uri,
      mimeType: 'text/csv',
    });
    if (isCurrent()) return OUTCOMES[outcome];
  } finally {
    await file.remove().catch(onFileLeft);
  }
}
