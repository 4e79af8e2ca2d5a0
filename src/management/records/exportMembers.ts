/*
 * Downloads a community's members, turns them into CSV, writes a temporary file and offers it to
 * the system share sheet. The export right is read afresh before the download, before the file is
 * made and before sharing, so a right revoked midway stops the run. Awaited steps pass through one
 * validity check, and failures end as a message through `say` instead of reaching the caller.
 */
import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { userFacingError } from '../../core/messages/userFacing';
import { fieldsOf } from '../../core/request/apiError';
import { shareSheet } from '../../platform/shareSheet';
import type { ReviewerProps } from '../reviewerProps';
import { memberExportCsv } from './memberExportCsv';
import { type MemberExportFile, memberExportFile } from './memberExportFile';
import { mayReadRecords } from './recordRights';

interface ExportRun extends Omit<ReviewerProps, 'access'> {
  signal: AbortSignal;
  /** Once this is false, the export ends without a word. */
  isValid: () => boolean;
  say: (message: string) => void;
  onSheet: (isOpen: boolean) => void;
  onLeftOver: () => void;
}

const NOT_SHARED = '导出权限已撤销，未分享文件';

/** Hands the members to the share sheet, in a file that is removed however it ends. */
export async function exportMembers(run: ExportRun): Promise<void> {
  const { token, communityId, signal, isValid, say } = run;

  async function whileValid<T>(step: Promise<T>): Promise<T> {
    // Validity is tested after the wait, since the account, focus or right may have changed
    // meanwhile. The error ends in the catch below, which then stays silent.
    const outcome = await step;
    if (!isValid()) throw new Error('The export was abandoned.');
    return outcome;
  }

  async function proveRight(refusal: string): Promise<void> {
    const access = await whileValid(run.onRefreshAccess(communityId));
    if (!mayReadRecords(access, run, 'export')) throw new Error(refusal);
  }

  // Declared outside the `try`, so the `finally` can remove the file even when writing or sharing
  // fails.
  let file: MemberExportFile | undefined;
  try {
    await proveRight('导出权限已撤销，未导出文件');
    const path = `/communities/${encodeURIComponent(communityId)}/members/export`;
    // Session expiry is suppressed here, and the catch announces a 401 just for a run that is
    // still valid.
    const rows = await whileValid(
      apiRequest(path, { signal, retryCount: 0, suppressSessionExpiry: true }, token),
    );
    const csv = memberExportCsv(rows);
    const count = Array.isArray(rows) ? rows.length : 0;
    await proveRight(NOT_SHARED);
    file = memberExportFile();
    await whileValid(file.write(csv));
    await proveRight(NOT_SHARED);
    run.onSheet(true);
    const outcome = await whileValid(
      shareSheet.share({ title: '社群成员导出', fileUri: file.uri, mimeType: 'text/csv' }),
    );
    say(
      outcome === 'dismissed'
        ? '已取消系统分享，临时文件将清理；未确认保存副本。'
        : `已将 ${count} 条成员记录交给系统分享，请在接收位置确认文件。`,
    );
  } catch (failure) {
    if (!isValid()) return;
    if (fieldsOf(failure).status === 401) notifySessionExpiredFromExternal();
    say(userFacingError(failure, '导出失败', { operation: 'read' }));
  } finally {
    run.onSheet(false);
    // No file exists yet if the run failed earlier, hence the `?.`.
    await file?.remove().catch(() => {
      if (!isValid()) return;
      run.onLeftOver();
      say('临时导出文件清理失败，请先重试清理');
    });
  }
}
