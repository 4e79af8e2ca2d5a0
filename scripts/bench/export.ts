import { randomUUID } from 'node:crypto';

import type { Page } from 'playwright-core';

import { openExport } from '../../journeys/export';
import type { Bench } from '../measure';
import { slowProcessor } from '../pageTimes';

const SLOWDOWN = 4;
const LIMIT_MS = 300;
const PASSES = 3;

/** As many rows as an export may have, each so long that the file comes close to its own limit. */
const largestReply = () =>
  JSON.stringify(
    Array.from({ length: 50_000 }, (_, row) => ({
      userId: randomUUID(),
      nickname: `第 ${row} 位书友，人称"慢读"，住在老城河边的小巷里🌱`,
      phoneCountryCode: '+86',
      phone: String(13_800_000_000 + row),
      role: 'member',
      joinedAt: '2026-05-01T08:00:00.000Z',
      expiresAt: '2027-05-01T08:00:00.000Z',
      status: 'active',
      wechatMiniBound: true,
      wechatMiniOpenIds: [randomUUID().slice(0, 28)],
    })),
  );

/** Playwright has the page copy every reply for it, which takes seconds here. It has no public way to stop that. */
async function stopWatchingRequests(page: Page): Promise<void> {
  const inner = Reflect.get(page, '_connection').toImpl(page);
  await inner.delegate._mainFrameSession._client.send('Network.disable');
}

export const bench: Bench = async () => {
  const phone = await openExport();
  const { page, sandbox } = phone;
  const answer = largestReply();
  try {
    // tsx wraps a function's inner functions in this helper, which the page lacks.
    await page.evaluate('window.__name = (made) => made');
    await phone.willSave();
    await page.evaluate("Object.defineProperty(navigator.userActivation, 'isActive', { value: true })");
    // The browser's own list of long tasks leaves out those that a finished request or file operation begins.
    const gaps = await page.evaluateHandle(() => {
      const all: number[] = [];
      let last = performance.now();
      setInterval(() => {
        all.push(Math.round(performance.now() - last));
        last = performance.now();
      }, 10);
      return all;
    });
    await stopWatchingRequests(page);
    await slowProcessor(page, SLOWDOWN);

    const rows: Record<string, Record<string, string | number>> = {};
    for (let pass = 1; pass <= PASSES; pass++) {
      sandbox.faults.once('GET /communities/{id}/members/export', { answer });
      const start = performance.now();
      await phone.confirmExport();
      await page.getByText('正在处理导出…').waitFor();
      await page.getByText('已保存 50000 条资料').waitFor({ timeout: 120_000 });
      const seconds = ((performance.now() - start) / 1000).toFixed(1);
      const longest = await gaps.evaluate((all) =>
        all
          .splice(0)
          .sort((a, b) => b - a)
          .slice(0, 4),
      );
      rows[`pass ${pass}`] = {
        'longest freezes, ms': longest.join(', '),
        'at most': LIMIT_MS,
        'saved after, s': seconds,
      };
    }
    const written = await phone.savedText(`ztv-members-${new Date().toISOString().slice(0, 10)}.csv`);
    if (written.split('🌱').length !== 50_001)
      throw new Error('The saved file lacks rows, or has broken characters.');
    return { title: `Exporting 50,000 members on a processor slowed ${SLOWDOWN} times`, rows };
  } finally {
    await phone.close();
  }
};
