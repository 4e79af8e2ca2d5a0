import { useRef, useState } from 'react';

import { mobileBusinessStatus } from '../../core/messages/mobileErrorMessage';
import {
  requireSandboxAcceptance,
  useOptionalFullSandboxAcceptance,
} from '../../core/release/useOptionalFullSandboxAcceptance';
import type { PublishForm } from '../form/usePublishForm';
import { isMadeFrom } from './AndroidAuthoringRecoveryActions';
import { activityCreationBody, assertProposedStart, courseCreationBody } from './creationBodies';
import { useAndroidAuthoringCreation } from './useAndroidAuthoringCreation';

export type QuickCreation = ReturnType<typeof useQuickCreation>;

export interface QuickSectionProps {
  form: PublishForm;
  quick: QuickCreation;
}

/** How the publish tab creates an activity, which is published at once, and the overview of a course. */
export function useQuickCreation(form: PublishForm) {
  const { accountId, communityId, token, kind, fields } = form;
  const creation = useAndroidAuthoringCreation({
    active: kind !== 'post',
    accountId,
    communityId,
    kind: kind === 'activity' ? 'activity' : 'course',
    token,
  });
  const acceptance = useOptionalFullSandboxAcceptance();
  const [posterBusy, showPosterBusy] = useState(false);
  // A press on the submit may come before the next render.
  const isPosterBusy = useRef(false);

  async function createActivity(): Promise<string | void> {
    assertProposedStart(fields.startBaseline, fields);
    const { body, isPaid } = activityCreationBody(fields, form);
    await form.assertServerPermission('activity');
    if (form.acceptanceSandbox && isPaid) {
      requireSandboxAcceptance(acceptance).simulateAction('收费活动发布与交付分类');
      form.resetEditor();
      return '收费活动已在本机沙箱模拟发布；交付声明已校验，未写入生产活动或交易数据。';
    }
    const activity = await creation.submit(body);
    if (!activity) return;
    // The draft on the phone can be cleared only while the form still equals it.
    await form.local.clear();
    form.resetEditor();
    const status = mobileBusinessStatus('activity', activity.status);
    return `活动创建结果已确认，当前状态：${status}。广场投稿需单独确认。`;
  }

  async function createCourse(): Promise<string | void> {
    const { body, isPaid } = courseCreationBody(fields, communityId, form);
    await form.assertServerPermission('course');
    if (form.acceptanceSandbox && isPaid) {
      requireSandboxAcceptance(acceptance).simulateAction('收费课程概览草稿与交付分类');
      return '收费课程概览已在本机沙箱模拟保存，未发布、未写入生产课程或交易数据；本机填写保留。';
    }
    const course = await creation.submit(body);
    if (!course) return;
    const status = mobileBusinessStatus('course', course.status);
    return `课程概览已保存，当前状态：${status}。请打开原内容编辑章节与课件，完成后再预览和发布；原本机草稿及填写已保留。`;
  }

  return {
    creation,
    posterBusy,
    busy: creation.busy,
    hasRecord: creation.record !== null,
    isRecorded: creation.record !== null && isMadeFrom(fields, creation.record),
    /** What is being sent, or was, can't be edited. */
    locked: form.busy || creation.busy || creation.record !== null || form.local.busy,
    setPosterBusy: (busy: boolean): void => {
      isPosterBusy.current = busy;
      showPosterBusy(busy);
    },
    publishActivity: async (): Promise<void> => {
      if (isPosterBusy.current) return;
      if (Number.isNaN(Date.parse(fields.startsAt))) return form.say('请输入有效的活动开始时间');
      await form.run('活动发布失败', createActivity);
    },
    publishCourse: async (isCoverSettled: boolean): Promise<void> => {
      if (!isCoverSettled) return form.say('封面尚未完成安全检查，原草稿已保留，请先核对封面。');
      await form.run('课程发布失败', createCourse);
    },
  };
}
