import { randomUUID } from 'node:crypto';

import { openExport } from '../../journeys/export';
import type { Bench } from '../measure';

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

export const bench: Bench = async () => {
  const phone = await openExport();
  const { page, sandbox } = phone;
  const answer = largestReply();
  try {
    // tsx wraps a function's inner functions in this helper, which the page lacks.
    await page.evaluate('window.__name = (made) => made');
    await phone.willSave();
    await page.evaluate("Object.defineProperty(navigator.userActivation, 'isActive', { value: true })");
    const tasks = await page.evaluateHandle(() => {
      const durations: number[] = [];
      const observer = new PerformanceObserver((list) => durations.push(...list.getEntries().map(({ duration }) => duration)));
      observer.observe({ type: 'longtask' });
      return durations;
    });
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });

    const rows: Record<string, Record<string, string | number>> = {};
    for (let pass = 1; pass <= PASSES; pass++) {
      sandbox.faults.once('GET /communities/{id}/members/export', { answer });
      const start = performance.now();
      await phone.confirmExport();
      await page.getByText('正在处理导出…').waitFor();
      await page.getByText('已保存 50000 条资料').waitFor({ timeout: 120_000 });
      const seconds = ((performance.now() - start) / 1000).toFixed(1);
      const longest = await tasks.evaluate((all) => all.splice(0).sort((a, b) => b - a).slice(0, 4));
      rows[`pass ${pass}`] = { 'longest tasks, ms': longest.join(', '), 'at most': LIMIT_MS, 'saved after, s': seconds };
    }
    return { title: `Exporting 50,000 members on a processor slowed ${SLOWDOWN} times`, rows };
  } finally {
    await phone.close();
  }
};
