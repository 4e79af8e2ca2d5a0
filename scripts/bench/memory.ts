/*
 * Shows whether memory keeps growing as the app's screens are opened and left again. A single page
 * visits them in turn, going back to the plaza after each, and at set totals of visits its heap,
 * nodes and listeners are read after a forced collection. Every reading is taken on the plaza, so
 * the rows can be compared.
 */
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { allScreens, atRest, startAtPlaza } from './screens/openScreens';

/** By 100 every screen has been open, so what grows from there on isn't code. */
const counts = [0, 20, 100, 200];

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { world } = phones.sandbox;
  const rows: Record<string, Record<string, number>> = {};
  try {
    const screens = await allScreens(world);
    const { context, page, tapTo } = await startAtPlaza(phones, world.accounts.lin);
    const devtools = await context.newCDPSession(page);
    let opened = 0;
    for (const count of counts) {
      // `opened` carries over from one count to the next, so the counts are totals: reaching 100
      // after 20 takes 80 more visits.
      for (; opened < count; opened++) {
        // The remainder starts the screens over once all have had a turn.
        await tapTo(screens[opened % screens.length]!.route);
        await atRest(page);
        await tapTo({ screen: 'plaza' });
      }
      await atRest(page);
      // What the first collection frees lets go of more.
      await devtools.send('HeapProfiler.collectGarbage');
      await devtools.send('HeapProfiler.collectGarbage');
      const heap = await devtools.send('Runtime.getHeapUsage');
      const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters');
      // Keeps one decimal: 12,345,678 bytes become 12.3.
      const inMegabytes = (bytes: number) => Math.round(bytes / 100_000) / 10;
      rows[`after ${count}`] = {
        'heap, MB': inMegabytes(heap.usedSize),
        "the page's objects, MB": inMegabytes(heap.embedderHeapUsedSize),
        'script texts and buffers, MB': inMegabytes(heap.backingStorageSize),
        nodes,
        listeners: jsEventListeners,
      };
    }
  } finally {
    await phones.close();
  }
  return { title: 'Memory back on the plaza, after screens were opened and closed in turn', rows };
};
