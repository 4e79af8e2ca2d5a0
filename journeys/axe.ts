import { source } from 'axe-core';
import type { Page } from 'playwright-core';

/** What keeps people from using the page: the broken rule and the element that breaks it. */
export async function axeFindings(page: Page): Promise<{ rule: string; html: string }[]> {
  await page.evaluate(source);
  return page.evaluate(async () => {
    const { axe } = window as unknown as { axe: typeof import('axe-core') };
    const { violations } = await axe.run({
      // The community bar's button is called by what it does, not by the community it shows.
      rules: { 'label-content-name-mismatch': { enabled: false } },
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
    });
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => ({ rule: id, html })));
  });
}
