import { useState } from 'react';

import { apiRequest } from '../../core/api';
import { useOperation } from '../../core/currentness/useOperation';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import {
  requireSandboxAcceptance,
  useOptionalFullSandboxAcceptance,
} from '../../core/release/useOptionalFullSandboxAcceptance';
import { isSameJson } from '../../core/journal/fingerprints';
import { useReading } from '../../core/useReading';
import {
  buildAndroidMerchantDeliveryDeclaration,
  type MerchantDeliveryIntent,
} from '../../management/delivery/deliveryDeclaration';
import { assertCandidateFulfillment, assertCandidatePrice } from '../../publishing/creation/creationRelease';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { courseDelivery, roughFen } from '../../publishing/creation/deliveryFacts';
import { readOperatedCourses } from './readOperatedCourses';

export interface CourseOperator {
  accountId: string;
  token: string;
  communityId: string;
  contextVersion: string;
  commerceFeaturesEnabled?: boolean;
  acceptanceSandbox?: boolean;
}

interface ArticleCourseForm {
  title: string;
  description: string;
  price: string;
  intent: MerchantDeliveryIntent | null;
  lessonTitle: string;
  articleBody: string;
}

export type CourseOperations = ReturnType<typeof useCourseOperations>;

/** The course's own card shows it too. */
export const DELIVERY_SUBMITTED = '已由课主主动提交交付完成，系统不会按15天自动结算';

const BLANK = { title: '', description: '', intent: null, lessonTitle: '', articleBody: '' };

function firstChapter({ lessonTitle: title, articleBody }: ArticleCourseForm) {
  const lesson = { title, type: 'article', durationSeconds: 600, preview: true, articleBody };
  return { title: '第一章', lessons: [{ ...lesson, downloadAllowed: false }] };
}

/** These writes have no key, so only the one running operation keeps a second press from doing them twice. */
export function useCourseOperations(operator: CourseOperator) {
  const { accountId, token, communityId, contextVersion, commerceFeaturesEnabled, acceptanceSandbox } =
    operator;
  const path = `/communities/${encodeURIComponent(communityId)}/courses`;
  const acceptance = useOptionalFullSandboxAcceptance();
  const [form, setForm] = useState<ArticleCourseForm>({ ...BLANK, price: '0' });
  const edit = (changes: Partial<ArticleCourseForm>) => setForm((typed) => ({ ...typed, ...changes }));
  const courses = useReading([accountId, token, communityId, contextVersion], {
    read: async (signal) => readOperatedCourses(await apiRequest(path, { signal }, token)),
    failure: '课程经营数据读取失败',
  });
  const { run, busy, message, failed } = useOperation([accountId, token, communityId], {
    sentenceFor: (error) => mobileErrorMessage(error, '课程创建失败'),
    followsForeground: false,
  });
  // The price outlives a publication, so it doesn't count as typed.
  const isTyped = !isSameJson({ ...form, ...BLANK }, form);
  useAndroidPendingChanges('manageCourses', isTyped, () => edit(BLANK), busy);

  async function publish(): Promise<string> {
    const { title, description, intent: merchantDeliveryIntent } = form;
    const priceMinor = roughFen(form.price);
    assertCandidatePrice(priceMinor, commerceFeaturesEnabled, acceptanceSandbox);
    const declaration = buildAndroidMerchantDeliveryDeclaration({
      ...courseDelivery(priceMinor),
      merchantDeliveryIntent,
    });
    if (acceptanceSandbox && priceMinor > 0) {
      requireSandboxAcceptance(acceptance).simulateAction('课程经营创建与交付分类');
      edit(BLANK);
      return '收费课程已在本机沙箱模拟创建；未写入生产课程、订单或资产数据。';
    }
    const chapters = [firstChapter(form)];
    const body = { title, description, priceMinor, ...declaration, status: 'published', chapters };
    try {
      await apiRequest(path, { method: 'POST', body: JSON.stringify(body) }, token);
    } finally {
      // After a lost reply, only the list tells whether the course exists.
      courses.reload();
    }
    edit(BLANK);
    return '课程和首个图文章节已发布';
  }

  async function submitDelivery(courseId: string): Promise<string> {
    assertCandidateFulfillment(commerceFeaturesEnabled, acceptanceSandbox);
    if (acceptanceSandbox)
      return requireSandboxAcceptance(acceptance).simulateAction(`课程 ${courseId} 交付确认`);
    await apiRequest(`/courses/${courseId}/delivery/submit`, { method: 'POST' }, token);
    await courses.refresh();
    return DELIVERY_SUBMITTED;
  }

  return {
    form,
    edit,
    courses,
    busy,
    message,
    failed,
    isPaidAllowed: Boolean(commerceFeaturesEnabled || acceptanceSandbox),
    publish: () => void run(publish),
    submitDelivery: (courseId: string) =>
      void run(
        () => submitDelivery(courseId),
        (error) => mobileErrorMessage(error, '交付提交失败'),
      ),
  };
}
