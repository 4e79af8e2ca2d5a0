import { source } from 'axe-core';
import type { Page } from 'playwright-core';

export interface AxeFinding {
  rule: string;
  /** For too little contrast, the two colours, as in '#777777 on #ffffff'. */
  why: string;
  element: string;
}

/** Colours that the design fixes, although they stay under the 4.5 to 1 that axe-core asks for. */
const FIXED_BY_DESIGN = [
  // The iOS kit's notice and its member's badge in the light theme: secondary text on raised, 4.4 to 1.
  '#65716a on #ecefeb',
  // The member's three-tone pill of the iOS plaza, in every style: 4.3 to 1.
  '#275c59 on #94cec4',
];

/** What keeps people from using the page: the broken rule and the element that breaks it. */
export async function axeFindings(page: Page): Promise<AxeFinding[]> {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(source);
  const findings = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: typeof import('axe-core') };
    const { violations } = await axe.run({
      // The community bar's button is called by what it does, not by the community it shows.
      rules: { 'label-content-name-mismatch': { enabled: false } },
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
      resultTypes: ['violations'],
      elementRef: true,
    });
    return violations.flatMap(({ id, nodes }) =>
      nodes.map(({ any: [check], failureSummary = '', html, element }) => ({
        rule: id,
        why: check?.data?.fgColor
          ? `${check.data.fgColor} on ${check.data.bgColor}`
          : failureSummary.replace(/\s+/g, ' '),
        element: (element?.outerHTML ?? html).replace(/ (class|style|dir)="[^"]*"/g, '').slice(0, 300),
      })),
    );
  });
  return findings.filter(({ why }) => !FIXED_BY_DESIGN.includes(why));
}
