import { View } from 'react-native';

import { useOperation } from '../../../core/currentness/useOperation';
import { FreeEntryIntentError } from '../../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { fieldsOf, isRefusal } from '../../../core/request/apiError';
import { useReading } from '../../../core/useReading';
import { Button, Notice, Spoken } from '../../../ui/widgets';
import type { AcquisitionProps } from '../acquisitionProps';
import { openFreeCourseClaim } from './openFreeCourseClaim';

const RESULTS = {
  owned_current: '你当前已拥有该课程；这仅确认当前权益，不代表原领取请求已回执。',
  already_owned: '你已拥有该课程，可选择课节开始学习。',
  granted: '免费课程领取成功，可选择课节开始学习。',
};

function claimErrorMessage(error: unknown): string {
  if (error instanceof FreeEntryIntentError) return error.message;
  const { status } = fieldsOf(error);
  if (status === 403) return '未获得课程领取资格，请先加入社群或联系管理员。';
  if (status === 401) return '登录已失效，请重新登录。';
  if (status === 404) return '课程不存在或已不可领取。';
  if (isRefusal(error)) return mobileErrorMessage(error);
  return '暂时未能确认领取结果，请查询原结果；不会再次提交或创建订单。';
}

/** One button, which claims a free course or looks how an earlier claim has ended. */
export function FreeCourseClaim({ accountId, token, course, onGranted }: AcquisitionProps) {
  const { active, isCurrent, busy, message, run } = useOperation([accountId, token, course.id], {
    sentenceFor: claimErrorMessage,
  });
  const open = () => openFreeCourseClaim({ accountId, token, courseId: course.id, isCurrent });
  // A record that can't be read is reported by the claim.
  const { value: intent } = useReading([isCurrent], {
    read: async () => open().pending(),
    failure: claimErrorMessage,
    paused: !active,
  });
  if (course.priceMinor !== 0) return null;

  const claim = () =>
    run(async (running) => {
      const { state } = await open().claim();
      if (!running.isCurrent()) return;
      await onGranted();
      return RESULTS[state];
    });
  const title = intent !== null || message !== '' ? '查询领取结果' : '免费领取课程';
  return (
    <View>
      <Button
        title={busy ? '正在确认课程权益…' : title}
        disabled={busy || !accountId || !token}
        onPress={() => void claim()}
      />
      <Spoken>{message !== '' && <Notice>{message}</Notice>}</Spoken>
    </View>
  );
}
