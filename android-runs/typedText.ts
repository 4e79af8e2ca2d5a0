import { expect, vi } from 'vitest';

import type { Account } from '../sandbox/world/accounts';
import { membershipOf } from '../sandbox/world/communities';
import { isDisabled, namesOf } from './hands';
import type { Name, Place } from '../scripts/places';
import type { Phone } from './phone';
import { withParents } from './views/layOut';
import { isField, textOf } from './views/view';

/** What is quickly typed again: searches, filters, the amount of a recharge, and the word DELETE. */
const MAY_GO = /搜索|筛选|社群名称、介绍或社群 ID|整元|DELETE/;

const isPress = (step: object | string): step is Name => typeof step === 'string' || step instanceof RegExp;

/**
 * Fills the fields on show. Then the member looks at another app, where they get a right meanwhile, and presses
 * another tab. What was typed must still be there, once a form that has closed is open again, or a question must
 * have come first.
 */
export async function tryToLoseText(phone: Phone, { steps = [] }: Place, account: Account): Promise<void> {
  const fields = () =>
    phone.visible().filter(({ view }) => isField(view) && !namesOf(view).some((name) => MAY_GO.test(name)));
  const texts = () => fields().map(({ view }) => textOf(view));
  const before = texts();
  for (const at of before.keys()) {
    const field = fields()[at];
    if (!field || field.view.props.editable === false || withParents(field).some(isDisabled)) continue;
    phone.write(field, String(21 + at));
  }
  await phone.rest();
  const typed = texts();
  if (String(typed) === String(before)) return;
  /** The buttons open a form that has closed. On a busy machine they take a while to be there again. */
  const isKept = (after: string, buttons: Name[] = []) =>
    vi.waitFor(
      async () => {
        const next = String(texts()) === String(typed) ? -1 : buttons.findIndex(phone.shows);
        const button = buttons.splice(0, next + 1).at(-1);
        if (button) await phone.press(button);
        expect(texts(), after).toEqual(typed);
      },
      { timeout: 30_000, interval: 20 },
    );

  await phone.setAppState('background');
  const { communities } = phone.sandbox.world;
  for (const one of communities.of(account.id)) membershipOf(one, account.id)!.capabilities.push('later');
  await phone.setAppState('active');
  await isKept('after a look at another app', steps.filter(isPress));

  const tabs = phone.visible().filter(({ view }) => String(view.props.testID).startsWith('tab-'));
  const own = tabs.find(({ view }) => Object(view.props.accessibilityState).selected === true);
  const other = tabs.find((tab) => tab !== own);
  if (!own || !other) return;
  phone.touch(other);
  await phone.rest();
  if (phone.shows('有未保存的内容')) return;
  phone.touch(own);
  await isKept('after a look at another tab');
}
