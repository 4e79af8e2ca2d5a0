import { useEffect, useState } from 'react';

import type { RecapMediaItem } from '../../../activities/manage/recap/recapPayload';
import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import { changedAt } from '../../../core/lists';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { useIOSPendingAction } from '../../../ui/useIOSPendingAction';
import { readFailure, writeFailure } from '../../failureSentences';
import { operationRequests } from '../../operationRequests';
import { uploadCommunityImage } from '../../uploads/uploadCommunityImage';
import { activityPath, requireManagedActivity } from '../managedActivity';
import type { ActivityPanelProps } from '../operations/useActivityOperations';
import { verifyActivityWrite } from '../verifyActivityWrite';
import {
  assertRecap,
  formOfRecap,
  readRecap,
  type RecapBody,
  type RecapForm,
  recapPayload,
  type RecapRecord,
} from './recapPayload';

const PUBLISHING = { title: '发布活动回顾？', message: '回顾将对用户可见，请确认媒体授权与参与者隐私。' };

export function useRecapEditor({ context, contextVersion, activityId }: ActivityPanelProps) {
  const { token, accountId } = context;
  const { focused } = useIOSRouteFocus();
  const gate = useIOSPendingAction({ accountId, sessionKey: token, entityId: activityId, contextVersion });
  const { run, say, busy, message, isCurrent } = useOperation([], {
    active: focused,
    followsForeground: false,
    sentenceFor: readFailure('回顾读取失败'),
  });
  // Undefined until it has been read; null for an activity without one.
  const [saved, setSaved] = useState<RecapRecord | null>();
  const [form, setForm] = useState(() => formOfRecap(null));
  const [unconfirmed, setUnconfirmed] = useState(false);
  if (!focused && gate.phase === 'submitting' && !unconfirmed) setUnconfirmed(true);

  const requests = (running: RunningOperation) =>
    operationRequests(context, running.signal, running.isCurrent);
  const verify = (running: RunningOperation) =>
    verifyActivityWrite(context, running.signal, running.isCurrent);
  const recapPath = activityPath(activityId, 'recap/manage');

  function adopt(recap: RecapRecord | null): void {
    setSaved(recap);
    setForm(formOfRecap(recap));
    setUnconfirmed(false);
  }

  const load = useSteadyCallback(() =>
    run(async (running) => {
      say(message);
      const reply = await requests(running)(recapPath);
      if (running.isCurrent()) adopt(readRecap(reply, activityId));
    }),
  );
  const isUnread = saved === undefined;
  useEffect(() => void (isUnread && load()), [load, isCurrent, isUnread]);

  function put(body: RecapBody): Promise<void> {
    let wasSent = false;
    return run(
      async (running) => {
        const send = requests(running);
        await verify(running);
        const activity = requireManagedActivity(
          await send(activityPath(activityId, 'manage')),
          context,
          activityId,
        );
        ensure(activity.status !== 'cancelled', '已取消活动不能保存回顾');
        const latest = readRecap(await send(recapPath), activityId);
        ensure((latest?.updatedAt ?? '') === (saved?.updatedAt ?? ''), '回顾已被更新，请先重新读取');

        wasSent = true;
        const reply = await send(activityPath(activityId, 'recap'), {
          method: 'PUT',
          body: JSON.stringify(body),
        });
        assertRecap(reply, activityId, body);
        const proved = assertRecap(await send(recapPath), activityId, body);
        if (running.isCurrent()) adopt(proved);
        return body.status === 'draft' ? '回顾草稿已保存并核对状态' : '回顾已发布并核对状态';
      },
      (error) => {
        setUnconfirmed(wasSent);
        return wasSent ? '回顾保存结果尚未确认，请读取原记录核对' : writeFailure('回顾保存失败')(error);
      },
    );
  }

  function save(status: RecapBody['status']): void {
    try {
      const body = recapPayload(form, status);
      void gate.perform(() => put(body), status === 'published' ? PUBLISHING : undefined);
    } catch (error) {
      say(writeFailure()(error));
    }
  }

  /** Null removes the item. */
  const editMedia = useSteadyCallback((index: number, change: Partial<RecapMediaItem> | null) =>
    setForm((before) => ({ ...before, media: changedAt(before.media, index, change) })),
  );

  const uploadImage = useSteadyCallback((index: number) =>
    run(async (running) => {
      const url = await uploadCommunityImage(context, running.signal, () => verify(running));
      if (url && running.isCurrent()) editMedia(index, { url });
    }, writeFailure('图片上传失败')),
  );

  return {
    form,
    message,
    busy,
    pending: gate.pending,
    dirty: !isSameJsonText(form, formOfRecap(saved ?? null)),
    // A save ends by replacing the form, so nothing may be typed while it runs.
    locked: gate.pending || busy || unconfirmed || isUnread || !focused,
    isCurrent,
    edit: (change: Partial<RecapForm>) => setForm((before) => ({ ...before, ...change })),
    editMedia,
    uploadImage,
    load,
    save,
  };
}
