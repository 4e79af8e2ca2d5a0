/*
 * Tests the publication client against the sandbox server, with the real journal on a store in
 * memory. They cover a crash at any point, courses that may not be published, a course changed
 * after it was confirmed, a publication that can't be verified, and an unreadable record. The
 * sandbox's course is altered directly, before or after its view is taken, to decide which check
 * is met.
 */
import { beforeEach, expect, test } from 'vitest';

import { type Course, managedCourseView } from '../../../../sandbox/world/courses';
import { apiRequest } from '../../../core/api';
import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { lessonsOf } from '../managedCourse';
import { createFreeCoursePublicationClient } from './createFreeCoursePublicationClient';

const SUBMIT = 'POST /courses/{id}/review/submit';
const LETTER = '给朋友写一封长信';

// A new store for each test, or a record left pending by one would block the next.
beforeEach(() => setSecureStore(createMemoryStore()));

async function open() {
  const sandbox = connectSandbox();
  const course = sandbox.world.courses.titled(LETTER);
  const accountId = sandbox.world.accounts.lin.id;
  const session = { accountId, token: await sandbox.signIn(), request: apiRequest, isCurrent: () => true };
  const client = createFreeCoursePublicationClient(session, course.communityId, course.id, storage);
  // Spelt out as the client builds it, so that a test can look at the record or plant one. It has
  // to change along with the client's key.
  const key = `course-publish.v1.${accountId}.${course.communityId}.${course.id}`;
  return { ...sandbox, course, client, key };
}

test('a publication survives a crash anywhere', () => {
  // Looks the course up again at each call, so its status is the one it has at that moment.
  const courseOf = ({ sandbox }: Life) => sandbox.world.courses.titled(LETTER);
  // Imports at the time of the call, so that each life gets the modules loaded for it and not
  // those imported at the top.
  const clientOf = async (life: Life) =>
    (await import('./createFreeCoursePublicationClient')).createFreeCoursePublicationClient(
      {
        accountId: life.account.id,
        token: life.token,
        isCurrent: () => true,
        request: (await import('../../../core/api')).apiRequest,
      },
      courseOf(life).communityId,
      courseOf(life).id,
      (await import('../../../core/session/sessionStorage')).securePostDraftStorage,
    );
  return surviveCrashes({
    write: async (life) => (await clientOf(life)).publish(managedCourseView(courseOf(life))),
    async restart(life) {
      // A crash after the record was removed makes this `ready`, though the course is published.
      // The status then tells 'done' from 'nothing'.
      const { state } = await (await clientOf(life)).restore();
      if (state === 'pending') return 'pending';
      // Without a record, the screen goes by the status of the course that it has read.
      return state === 'published' || courseOf(life).status === 'published' ? 'done' : 'nothing';
    },
    // Counts the submissions sent, so a publication that was submitted twice gives 2 and shows up
    // as a duplicate. An unpublished course counts as 0.
    effects: ({ world, sent }) =>
      world.courses.titled(LETTER).status === 'published' ? sent(SUBMIT).length : 0,
  });
});

test.each<[string, (course: Course) => unknown]>([
  ['此入口仅发布当前社群已保存的免费课程草稿', (course) => (course.priceMinor = 1)],
  ['请先补齐每节课的正文或课件并保存', (course) => (lessonsOf(course)[1]!.type = 'audio')],
  ['请先保存至少一个完整课时，且课时不能重复', (course) => (course.chapters = [])],
])('%s', async (sentence, spoil) => {
  const { course, client, sent, key } = await open();
  // Spoilt before the view is taken, so the confirmed course and the server's agree and the
  // refusal comes from the checks on the course, not from the comparison.
  spoil(course);
  await expect(client.publish(managedCourseView(course))).rejects.toThrow(sentence);
  // The refusal must come before the record is written, since a record left behind would block the
  // author after the course is put right.
  expect([sent(SUBMIT), await storage.read(key)]).toEqual([[], null]);
});

test('only the version that the author confirmed is published', async () => {
  const { course, client } = await open();
  // Taken before the title changes, so it stands for what the author saw while the server already
  // holds something else.
  const baseline = managedCourseView(course);
  course.title = '别人改过的名字';
  await expect(client.publish(baseline)).rejects.toThrow('课程已变化，请重新加载并确认后再发布');
});

test.each<[string, (course: Course) => unknown]>([
  ['off sale', (course) => (course.saleStatus = 'off_sale')],
  ['with an unpublished lesson', (course) => (lessonsOf(course)[0]!.published = false)],
  ['with other lessons', (course) => course.chapters[0]!.lessons.pop()],
])('a course that is published %s stays pending', async (_, spoil) => {
  const { course, client, faults } = await open();
  // The request arrives but its answer is lost, so `publish` ends as pending with its record kept
  // and the course published. That leaves `restore` something to verify.
  faults.once(SUBMIT, { lost: 'after' });
  await client.publish(managedCourseView(course));
  // Breaks one condition of `verify` at a time: the sale status, a lesson's published flag, or the
  // recorded lesson ids.
  spoil(course);
  expect(await client.restore()).toEqual({ state: 'pending' });
});

test('a damaged record blocks and stays', async () => {
  const { course, client, key } = await open();
  // The client writes version 1, so this text doesn't fit the record's shape. It must be neither
  // taken for an empty record nor overwritten, as it may stand for an attempt that went through.
  await storage.write(key, '{"version":2}');
  await expect(client.publish(managedCourseView(course))).rejects.toThrow('上次发布记录无法确认');
  expect(await storage.read(key)).toBe('{"version":2}');
});
