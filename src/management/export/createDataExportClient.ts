import { whilePicking } from '../../core/currentness/whilePicking';
import { nativeEntityId } from '../../core/ids';
import { isRecord, type JsonRecord } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';
import { serverNow } from '../../core/serverClock';
import { accessContextPath } from '../../core/session/memberAccess';
import type { DataExportPorts, SaveAnswer } from './androidDataExportPorts';
import { exportCsv } from './exportCsv';
import { exportPermission } from './exportPermission';
import { type DataExportTarget, incompleteExport } from './exportTarget';

export interface DataExportOptions extends Omit<ClientContext, 'onSessionExpired'> {
  target: DataExportTarget;
  /** The files that were saved under one scope can be shared until it's cancelled. */
  scope: string;
  expectedUserId?: string;
  ports: DataExportPorts;
  onNativeStart?: () => void;
  /** It's awaited however the port's call has ended, and its failure takes the place of that outcome. */
  onNativeReturn?: () => Promise<void>;
}

export type DataExportResult = (SaveAnswer | { status: 'empty' }) & { count: number };

export type DataExportClient = ReturnType<typeof createDataExportClient>;

export function createDataExportClient(options: DataExportOptions) {
  const { token, request, isCurrent, target, scope, ports, onNativeStart, onNativeReturn } = options;
  const { kind, communityId, activityId, courseId } = target;
  nativeEntityId(communityId);
  nativeEntityId(scope);
  if (!token) throw incompleteExport();
  const exportPath = exportPathOf(target);
  let { expectedUserId } = options;
  let isBusy = false;

  function check(signal?: AbortSignal): void {
    if (!isCurrent() || signal?.aborted) throw new NonpaymentInputError('账号或社群已切换，请重新进入');
  }
  const send = scopedRequest(
    { request, token, check, failureFirst: true },
    { method: 'GET', retryCount: 0, suppressSessionExpiry: true },
  );

  function requireInCommunity(reply: unknown, id: string | undefined, moved: string): void {
    const record = wholeRecord(reply);
    if (record.id !== id || record.communityId !== communityId) throw new NonpaymentInputError(moved);
  }

  async function authorize(signal?: AbortSignal): Promise<string> {
    const access = await send(accessContextPath(communityId), { signal });
    const userId = nativeEntityId(exportPermission(access, target, expectedUserId));
    expectedUserId = userId;
    if (kind === 'registrations') {
      const activity = await send(`/activities/${activityId}`, { signal });
      requireInCommunity(activity, activityId, '活动所属社群已变化，请重新打开');
    } else if (kind === 'learners') {
      const { course } = wholeRecord(await send(`/courses/${courseId}/operations`, { signal }));
      requireInCommunity(course, courseId, '课程所属社群已变化，请重新打开');
    }
    return userId;
  }

  async function alone<T>(operation: () => Promise<T>): Promise<T> {
    if (isBusy) throw new NonpaymentInputError('正在处理本次导出，请勿重复点击');
    isBusy = true;
    try {
      return await operation();
    } finally {
      isBusy = false;
    }
  }

  async function natively<T>(call: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    check(signal);
    onNativeStart?.();
    // The screen around the export would drop it when the system's dialog sends the app to the background.
    const answer = await whilePicking(call).finally(onNativeReturn);
    check(signal);
    return answer;
  }

  return {
    authorize,

    save: (signal?: AbortSignal) =>
      alone(async (): Promise<DataExportResult> => {
        if (!ports.available()) throw new NonpaymentInputError('本安装包暂不支持安全导出，请更新后重试');
        await authorize(signal);
        const { csv, count } = await exportCsv(kind, await send(exportPath, { signal }), () => check(signal));
        if (kind === 'learners') await authorize(signal);
        check(signal);
        if (count === 0) return { status: 'empty', count };
        const fileName = `ztv-${kind}-${new Date(serverNow()).toISOString().slice(0, 10)}.csv`;
        return { ...(await natively(() => ports.save(scope, fileName, csv), signal)), count };
      }),

    share: (handle: string, signal?: AbortSignal) =>
      alone(async () => {
        nativeEntityId(handle);
        await authorize(signal);
        await natively(() => ports.share(scope, handle), signal);
      }),

    cancel: () => ports.cancel(scope),
  };
}

function wholeRecord(reply: unknown): JsonRecord {
  if (!isRecord(reply)) throw incompleteExport();
  return reply;
}

function exportPathOf({ kind, communityId, activityId, courseId }: DataExportTarget): string {
  if (kind === 'members') return `/communities/${communityId}/members/export`;
  if (kind === 'registrations') return `/activities/${nativeEntityId(activityId)}/registrations/export`;
  if (kind === 'learners') return `/courses/${nativeEntityId(courseId)}/learners/export`;
  throw incompleteExport();
}
