import { useEffect, useState } from 'react';

import { apiRequest } from '../../../core/api';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import type { Operation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { useReading } from '../../../core/useReading';
import { useIOSPendingAction } from '../../../ui/useIOSPendingAction';
import { readFailure, writeFailure } from '../../failureSentences';
import { checkinPath, checkinRequest } from '../activityRegistration';
import { type ActivityContext, activityPath } from '../managedActivity';
import {
  activitiesPath,
  type ListedRegistration,
  readActivities,
  readRegistrations,
} from './listedActivities';
import { newQuickForm, quickActivityBody, type QuickForm, UNTITLED } from './quickActivity';

export type ActivityConsole = ReturnType<typeof useActivityConsole>;

/** An activity's registrations, and how many of them are listed. */
type Rosters = Record<string, { all: ListedRegistration[]; shown: number }>;

export const ROSTER_STEP = 10;

export function useActivityConsole(
  { token, accountId, communityId }: ActivityContext,
  contextVersion: string,
) {
  const scope = [accountId, token, communityId, contextVersion];
  const gate = useIOSPendingAction({ accountId, sessionKey: token, entityId: communityId, contextVersion });
  const { run, say, busy, message } = useOperation(scope, {
    followsForeground: false,
    sentenceFor: writeFailure(),
  });
  const activities = useReading(scope, {
    read: async (signal) => readActivities(await apiRequest(activitiesPath(communityId), { signal }, token)),
    failure: readFailure('活动经营数据读取失败'),
  });
  const [form, setForm] = useState(newQuickForm);
  const [codes, setCodes] = useState<Record<string, string>>({});
  const [rosters, setRosters] = useState<Rosters>({});
  const editForm = (change: Partial<QuickForm>) => setForm((before) => ({ ...before, ...change }));
  const setRoster = (id: string, roster: Rosters[string]) =>
    setRosters((before) => ({ ...before, [id]: roster }));

  // Registrations belong to one reading of the list.
  const rosterRequest = useScoped([activities.value], createLatestRequest);
  useEffect(() => {
    setRosters({});
    return rosterRequest.abort;
  }, [rosterRequest]);

  async function loadRegistrations(activityId: string): Promise<void> {
    const signal = rosterRequest.begin();
    try {
      const reply = await apiRequest(activityPath(activityId, 'registrations'), { signal }, token);
      if (!signal.aborted) setRoster(activityId, { all: readRegistrations(reply), shown: ROSTER_STEP });
    } catch (error) {
      if (!signal.aborted) say(readFailure('报名名单读取失败')(error));
    }
  }

  /** No write here carries a key, so a press is ignored while one is on its way. */
  const write = (label: string, operation: Operation, confirmation?: Parameters<typeof gate.perform>[1]) =>
    void gate.perform(() => run(operation, writeFailure(label)), confirmation);

  const create = () =>
    write('活动创建失败', async ({ isCurrent }) => {
      const body = JSON.stringify(quickActivityBody(form));
      await apiRequest(activitiesPath(communityId), { method: 'POST', body }, token);
      if (!isCurrent()) return;
      editForm(UNTITLED);
      activities.reload();
      return '活动已发布，报名名额和候补由系统管理';
    });

  const checkin = ({ id, activityId }: ListedRegistration) =>
    write('签到失败', async ({ isCurrent }) => {
      await apiRequest(checkinPath(id), checkinRequest(codes[id] ?? ''), token);
      if (isCurrent()) void loadRegistrations(activityId);
      return '签到核销成功，签到码不可重复使用';
    });

  const complete = (activityId: string) =>
    write(
      '履约确认失败',
      async () => {
        await apiRequest(activityPath(activityId, 'complete'), { method: 'POST' }, token);
        activities.reload();
        return '活动已完成履约，进入真实性核验而非直接结算';
      },
      { title: '确认活动履约', message: '确认活动已实际完成？提交后平台还需核对，不会立即结算。' },
    );

  return {
    activities: activities.value ?? [],
    loading: activities.loading,
    message: activities.error || message,
    phase: gate.phase,
    locked: gate.pending || busy,
    form,
    codes,
    rosters,
    editForm,
    setCode: (id: string, code: string) => setCodes((typed) => ({ ...typed, [id]: code })),
    setRoster,
    loadRegistrations: (activityId: string) => void gate.perform(() => loadRegistrations(activityId)),
    create,
    checkin,
    complete,
  };
}
