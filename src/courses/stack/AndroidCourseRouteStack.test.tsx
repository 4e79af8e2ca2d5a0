/*
 * Tests the course route stack with the real course and lesson screens against the sandbox.
 * `Course` plays the shell: it turns `navigate` calls into a lesson id and passes that back as the
 * route, so a press moves through the stack as in the app. `openCourse` signs in, renders and
 * waits for the course page. The tests then look at what survives a lesson or a stay in the
 * background, and at how a locked lesson is reached in the end.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { Text } from 'react-native';
import { expect, test } from 'vitest';

import { API_URL } from '../../core/api';
import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { Navigate } from '../../navigation/routes';
import { setAppState } from '../../platform/appLifecycle.node';
import { Field } from '../../ui/widgets';
import { CourseDetailScreen } from '../detail/CourseDetailScreen';
import { CourseLessonScreen } from '../lesson/CourseLessonScreen';
import { AndroidCourseRouteStack } from './AndroidCourseRouteStack';
import { useAndroidEntitlementConfirmed } from './courseStackContext';

interface CourseProps {
  accountId: string;
  token: string;
  courseId: string;
  accessVersion?: string;
}

/** The course as the shell shows it, with stand-ins for what other areas put into its page. */
function Course({ accountId, token, courseId, accessVersion = '1' }: CourseProps) {
  const [lessonId, setLessonId] = useState<string | null>(null);
  // The entity id of a lesson is the course id and the lesson id joined by '|', so 'a|b' opens
  // lesson 'b'. Any other name sets null, which shows the course page.
  const navigate: Navigate = (name, entityId) =>
    setLessonId(name === 'courseLesson' ? (entityId?.split('|')[1] ?? '') : null);
  const session = { accountId, token, navigate };
  return (
    <AndroidCourseRouteStack
      navigate={navigate}
      scope={{ accountId, sessionKey: token, communityId: null, accessVersion, courseId, apiUrl: API_URL }}
      route={lessonId === null ? { screen: 'courseDetail' } : { screen: 'courseLesson', lessonId }}
      renderDirectory={(id) => (
        <CourseDetailScreen
          {...session}
          courseId={id}
          renderAcquisition={(_, onGranted) => <Acquisition onGranted={onGranted} />}
          renderOwnReview={() => <Field placeholder="我的评价" />}
        />
      )}
      renderLesson={(id, lesson) => <CourseLessonScreen {...session} courseId={id} lessonId={lesson} />}
    />
  );
}

function Acquisition({ onGranted }: { onGranted: () => Promise<void> }) {
  // `confirmed` runs only after `onGranted` has finished, and not at all if that fails.
  const confirmed = useAndroidEntitlementConfirmed();
  return <Text onPress={() => void onGranted().then(confirmed)}>领取</Text>;
}

async function openCourse(title: string) {
  const sandbox = connectSandbox();
  const { accounts, courses } = sandbox.world;
  const course = courses.titled(title);
  const props = { accountId: accounts.lin.id, token: await sandbox.signIn(), courseId: course.id };
  const { rerender } = render(<Course {...props} />);
  await screen.findByText('课程目录');
  return { ...sandbox, course, props, rerender };
}

/**
 * Both are functions because the page may be rebuilt: each call looks at the tree as it is now. A
 * missing review field throws, whereas a missing share button gives null, which the tests compare.
 */
const ownReview = () => screen.getByPlaceholderText<HTMLInputElement>('我的评价');
const share = () => screen.queryByLabelText('分享');

test('a member reads an article and finds the course page as it was left', async () => {
  const { log, faults, props, rerender } = await openCourse('慢读一首诗');
  screen.getByText('已学过 3 节，共 8 节');
  fireEvent.change(ownReview(), { target: { value: '很好' } });
  // Everyone may read the first lesson, whatever they own.
  faults.once('GET /me/courses', { refuse: 403 });
  await press('先读出声音');
  await screen.findByText(/这门课只有一条规矩/);
  // Role queries skip hidden elements, so null shows that the course page is out of sight, not
  // that it's unmounted. The share button is really gone.
  expect([screen.queryByRole('button', { name: /停顿放在哪里/ }), share()]).toEqual([null, null]);

  // The log is measured before going back; a difference of 0 proves that the course page was
  // uncovered and not loaded again.
  const before = log.length;
  await press('返回目录');
  screen.getByRole('button', { name: /停顿放在哪里/ });
  expect([ownReview().value, share() !== null, log.length - before]).toEqual(['很好', true, 0]);

  // `accessVersion` is part of the scope, so a new value gives the stack a new identity. The page
  // is built afresh and the typed review is lost.
  rerender(<Course {...props} accessVersion="2" />);
  await screen.findByText('课程目录');
  expect(ownReview().value).toBe('');
});

test('coming back to the app reads the course anew, but not over what the member writes', async () => {
  const { faults } = await openCourse('慢读一首诗');
  fireEvent.change(ownReview(), { target: { value: '写到一半' } });
  act(() => setAppState('background'));
  expect([screen.queryByText('领取'), ownReview().value]).toEqual([null, '写到一半']);

  // Armed twice, so that a second request for the progress is refused as well.
  faults.once('GET /courses/{id}/progress', { refuse: 500 });
  faults.once('GET /courses/{id}/progress', { refuse: 500 });
  act(() => setAppState('active'));
  await screen.findByText('领取');
  screen.getByText('学习进度：暂时无法加载，请稍后刷新重试');
  // The count read earlier must not stay on the page beside the failure notice, while the typed
  // text must.
  expect([screen.queryByText(/^已学过/), ownReview().value]).toEqual([null, '写到一半']);
});

test('a learner who gets the course lands on the lesson that was locked', async () => {
  const { world, course, props } = await openCourse('家常菜的十二个关键动作');
  await press('腌多久');
  await press('查看课程详情');
  await press('领取');
  // Nothing has been granted in the sandbox yet, so the first check finds no entitlement. The
  // stack still remembers the lesson, which is why the same button leads there further down.
  await screen.findByText('当前课节需要有效课程权益，请核对课程详情');

  // Put straight into the sandbox's world, so that only the next check can discover it.
  world.learning.entitlements.push({
    id: props.accountId,
    accountId: props.accountId,
    courseId: course.id,
    source: 'redemption',
    startsAt: course.createdAt,
    expiresAt: null,
  });
  await screen.findByText('领取');
  await press('领取');
  await screen.findByText(/肉丝十五分钟/);
});

test('an address without a course asks the server for nothing', () => {
  const { log } = connectSandbox();
  // 'poetry' is no UUID, so the notice takes the place of the layers and no page mounts that could
  // send a request.
  render(<Course accountId={crypto.randomUUID()} token="t" courseId="poetry" />);
  screen.getByText('课程信息已更新，请返回重新打开');
  expect(log).toEqual([]);
});
