import { createHash, randomUUID } from 'node:crypto';

import type { Locator, Page } from 'playwright-core';

import { createSheets } from '../../journeys/sheets';
import { storedBatch } from '../../journeys/storedBatch';
import { storedSession } from '../../journeys/storedValues';
import type { Sandbox } from '../../sandbox/sandbox';
import type { Course } from '../../sandbox/world/courses';
import { bindingView } from '../../sandbox/world/videoLibrary';
import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { type List, pointsPerFrame, scroll, slowProcessor } from '../pageTimes';

const videos = 200;
const slowdown = 4;
const presses = 9;
const passes = 3;
const transferSeconds = 60;
const content = Buffer.alloc(2 * 1024 * 1024, 1);

/** Gives the course a lesson for each video, registers them, and answers what the phone would have stored. */
async function registerBatch({ world, handle }: Sandbox, course: Course, token: string) {
  const { id: courseId, communityId } = course;
  const chapter = course.chapters[0]!;
  const lessons = Array.from({ length: videos }, (_, sortOrder) => ({
    ...chapter.lessons[0]!,
    id: randomUUID(),
    title: `第${sortOrder + 1}讲`,
    sortOrder,
  }));
  course.chapters = [{ ...chapter, lessons }];
  course.plannedLessonCount = videos;
  const files = lessons.map(({ id, title }) => ({
    lessonId: id,
    fileName: `${title}.mp4`,
    mimeType: 'video/mp4',
    byteSize: content.length,
  }));
  const expectedBindings = lessons.map((lesson) => ({
    lessonId: lesson.id,
    expectedBindingRevision: bindingView(world, course, lesson).bindingRevision,
  }));
  const body = { courseId, idempotencyKey: randomUUID(), files, expectedBindings };
  const reply = await handle(
    new Request(`${PRODUCTION_API_BASE}/communities/${communityId}/video-batches`, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify(body),
    }),
  );

  return storedBatch(course, await reply.json(), createHash('md5').update(content).digest('hex'));
}

/** Milliseconds from a click until the frame that shows its effect has been drawn. */
async function pressTime(button: Locator): Promise<number> {
  const watch = await button.evaluateHandle(() => ({
    shown: new Promise<number>((resolve) => {
      addEventListener(
        'click',
        ({ timeStamp }) =>
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - timeStamp))),
        { once: true, capture: true },
      );
    }),
  }));
  await button.click();
  return watch.evaluate(({ shown }) => shown);
}

async function slowDown(page: Page) {
  await page.bringToFront();
  return slowProcessor(page, slowdown);
}

async function middleOf(count: number, measure: () => Promise<number>): Promise<number> {
  const times = [];
  while (times.length < count) times.push(await measure());
  return Math.round(times.sort((a, b) => a - b)[(count - 1) / 2]!);
}

const longestFrame = (list: List) => middleOf(passes, async () => (await scroll(list))[0]!);

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  try {
    const { sessions, accounts, courses } = phones.sandbox.world;
    const course = courses.titled('自己动手修旧书');
    const token = sessions.open(accounts.lin);

    const { page: bare } = await phones.open({});
    const entry = '<p style="height: 300px"><button>查询原视频任务</button></p>';
    await bare.setContent(`<!doctype html><meta charset="utf-8">${entry.repeat(videos)}`);
    await slowDown(bare);
    const reference = {
      'press, ms': await middleOf(presses, () => pressTime(bare.locator('button').first())),
      'longest frame, ms': await longestFrame(await bare.evaluateHandle(() => document.scrollingElement!)),
    };

    const stored = await registerBatch(phones.sandbox, course, token);
    const { page } = await phones.open({ ...storedSession(token), ...stored });
    await page.goto(`${PRODUCTION_WEB_ORIGIN}/#courseManageDetail/${course.id}`);
    await page
      .getByRole('button', { name: '批量选择视频并分配课时', disabled: false })
      .dispatchEvent('click');
    const button = (name: string) => page.getByLabel(name).first();
    await button('查询原视频任务').waitFor();
    const devtools = await slowDown(page);
    const press = await middleOf(presses, () => pressTime(button('查询原视频任务')));

    await devtools.send('Network.enable');
    await devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 0,
      downloadThroughput: -1,
      uploadThroughput: content.length / transferSeconds,
    });
    createSheets(() => page).willPick([{ name: '第1讲.mp4', content }]);
    await button('选择原视频上传').click();
    const progress = page.getByText(/^文件上传 \d\d?%/);
    await progress.waitFor();
    const list = (await page.getByRole('dialog').getByTestId('virtualized-screen').elementHandle())!;
    const frame = await longestFrame(list);
    // Without a transfer that still runs, the frames would prove nothing.
    await list.evaluate((element) => (element.scrollTop = 0));
    await progress.waitFor({ timeout: 5000 });

    return {
      title: `A batch of ${videos} videos, pressed and then scrolled ${pointsPerFrame} points a frame during a transfer, on a processor slowed ${slowdown} times`,
      rows: { 'bare buttons': reference, 'the batch': { 'press, ms': press, 'longest frame, ms': frame } },
    };
  } finally {
    await phones.close();
  }
};
