import { exclusive } from '../../../core/journal/exclusive';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { hexUnits } from '../../../core/journal/keySpellings';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import type { ClientContext } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { fetchLessonBinding } from '../binding/lessonVideoBinding';
import { batchesPath, videoRequests } from '../videoRequests';
import { secureApiUrl, type VideoBatchContext } from './batchContext';
import {
  batchRecord,
  conflictCode,
  isVideoBatchTargetConflict,
  mayBeReplaced,
  parseBatchRecord,
  readBatchBody,
  readBatchFiles,
  readBatchReceipt,
  type VideoBatchFile,
  type VideoBatchRecord,
} from './batchRecord';

export interface VideoBatchPorts extends Omit<ClientContext, 'token'> {
  enabled: boolean;
  newKey: () => string;
  store: TextStorage;
}

/** Tells the server which file goes to which lesson. An unknown outcome is settled by the very same request. */
export function createVideoBatchRegistration(context: VideoBatchContext, ports: VideoBatchPorts) {
  const { accountId, token, communityId, courseId } = context;
  const apiUrl = secureApiUrl(context)?.replace(/\/$/, '');
  if (!apiUrl) throw new NonpaymentInputError('批次登记需要正式HTTPS服务');
  const owner = { accountId, communityId, apiUrl };
  const storageKey = `video-batch.v1.${hexUnits(apiUrl, 2)}.${accountId}.${communityId}.${courseId}`;
  const requests = videoRequests(
    { ...ports, token },
    { gone: '账号或课程已变化，请返回原账号核对批次', shut: !ports.enabled && '视频批次登记尚未开放' },
  );

  const slot = (key: string, unsaved: () => Error, signal?: AbortSignal) =>
    createJournalRecord({ storage: ports.store, key, unsaved, check: () => requests.check(signal) });
  const current = (signal?: AbortSignal) =>
    slot(storageKey, refusal('原请求未能可靠保存，不会发送批次登记'), signal);
  const history = ({ body }: VideoBatchRecord, signal: AbortSignal) =>
    slot(`${storageKey}.history.${body.idempotencyKey}`, refusal('原批次未能保留，不会创建新尝试'), signal);

  async function restore(signal?: AbortSignal): Promise<VideoBatchRecord | null> {
    const text = await current(signal).read();
    return text === null ? null : parseBatchRecord(text, owner, courseId);
  }

  async function persist(record: VideoBatchRecord, signal: AbortSignal): Promise<VideoBatchRecord> {
    await current(signal).write(JSON.stringify(record));
    return record;
  }

  async function alone<T>(signal: AbortSignal, operation: () => Promise<T>): Promise<T> {
    requests.check(signal);
    const busy = refusal('原批次正在处理中，请勿重复操作');
    return exclusive({ space: 'video batch', key: storageKey }, busy, operation);
  }

  async function prepare(
    given: readonly VideoBatchFile[],
    signal: AbortSignal,
    allowNewAttempt: boolean,
    beforeSaving: (record: VideoBatchRecord) => Promise<void>,
  ) {
    /** A new attempt that was cut off has left a copy of this very record, which is in nobody's way. */
    async function requireNoHistory(record: VideoBatchRecord | null, sentence: string): Promise<void> {
      const kept = record && (await history(record, signal).read());
      if (kept !== null && kept !== JSON.stringify(record)) throw new NonpaymentInputError(sentence);
    }

    const old = await restore(signal);
    if (old && !(allowNewAttempt && mayBeReplaced(old))) {
      throw new NonpaymentInputError('请先处理原批次，不会重新生成请求或覆盖原记录');
    }
    await requireNoHistory(old, '历史原单已存在，请核对记录；不会覆盖或创建新请求');

    const files = readBatchFiles(given);
    const expectedBindings = [];
    for (const { lessonId } of files) {
      const binding = await fetchLessonBinding(requests, { communityId, courseId, lessonId }, signal);
      expectedBindings.push({ lessonId, expectedBindingRevision: binding.bindingRevision });
    }
    await requireNoHistory(old, '历史原单已存在，不会生成新请求标识');

    const body = readBatchBody(
      { courseId, idempotencyKey: ports.newKey(), files, expectedBindings },
      courseId,
    );
    if (body.idempotencyKey === old?.body.idempotencyKey) {
      throw new NonpaymentInputError('新尝试不能复用原批次标识');
    }
    const record = batchRecord(owner, body, { phase: 'prepared' });
    await requireNoHistory(record, '新标识与历史原单冲突，不会覆盖记录');
    await beforeSaving(record);
    await requireNoHistory(old, '历史原单已存在，不会覆盖记录');
    if (old) await history(old, signal).write(JSON.stringify(old));
    return persist(record, signal);
  }

  async function submitOriginal(signal: AbortSignal): Promise<VideoBatchRecord> {
    const record = await restore(signal);
    if (!record) throw new NonpaymentInputError('没有已保存的批次原请求，请先核对文件和课时');
    if (record.phase === 'registered') return record;
    if (record.phase === 'conflict') {
      throw new NonpaymentInputError(
        isVideoBatchTargetConflict(record)
          ? '目标课时已变化，需要重新核对并单独确认新尝试'
          : '原请求状态存在冲突，原单已保留；不可创建新尝试',
      );
    }

    const { body } = await persist(batchRecord(owner, record.body, { phase: 'unknown' }), signal);
    let reply: unknown;
    try {
      reply = await requests.post(batchesPath(communityId), signal, body);
    } catch (failure) {
      requests.check(signal);
      const { status, code } = fieldsOf(failure);
      if (status !== 409) throw failure;
      return persist(batchRecord(owner, body, { phase: 'conflict', errorCode: conflictCode(code) }), signal);
    }
    const receipt = readBatchReceipt(reply, body);
    return persist(batchRecord(owner, body, { phase: 'registered', receipt }), signal);
  }

  return {
    storageKey,
    restore: () => restore(),
    /** Fixes and stores the request, after whatever it can't be sent without. Nothing is registered yet. */
    prepare: (
      files: readonly VideoBatchFile[],
      signal: AbortSignal,
      allowNewAttempt = false,
      beforeSaving: (record: VideoBatchRecord) => Promise<void> = async () => {},
    ) => alone(signal, () => prepare(files, signal, allowNewAttempt, beforeSaving)),
    submitOriginal: (signal: AbortSignal) => alone(signal, () => submitOriginal(signal)),
  };
}
