/*
 * Compares a key pressed in a large, filled form with one pressed in a bare field, which shows
 * what the browser and the machine cost by themselves. The form's text fields are filled at full
 * speed; only then are both pages slowed and the keys timed in turn. Each page keeps its own list
 * of times, from which the middle and the ninth of ten are taken.
 */
import { storedSession } from '../../journeys/storedValues';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { merchantSecureFields } from '../../src/merchant/onboarding/application/merchantSecureFields';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { pressKey, shareOf, slowProcessor } from '../pageTimes';

const slowdown = 4;
const keys = 40;

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { sessions, accounts, communities } = phones.sandbox.world;
  const { page: bare } = await phones.open({});
  await bare.setContent('<!doctype html><meta charset="utf-8"><input>');
  const { page } = await phones.open(storedSession(sessions.open(accounts.lin)));
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#merchant/${communities.reading.id}`);
  await page.getByRole('button', { name: '填写或补充申请资料' }).click();

  // Only the fields with a maximum length are filled.
  const texts = merchantSecureFields.filter(({ max }) => max);
  // The name is matched at its end, so a tab may carry other text before it.
  const openTab = (name: string) => page.getByRole('tab', { name: new RegExp(`${name}$`) }).click();
  for (const [index, { group, label }] of texts.entries()) {
    // Opens a tab only when the group changes. The first field has none before it, so its tab is
    // opened too.
    if (group !== texts[index - 1]?.group) await openTab(group);
    await page.getByLabel(label, { exact: true }).fill('2020-01-01');
  }
  // This tab has the most fields.
  await openTab('联系方式与结算');

  const subjects = [
    { name: 'a bare field', page: bare, field: bare.locator('input'), times: [] as number[] },
    { name: 'the application', page, field: page.getByLabel('开户支行名称'), times: [] as number[] },
  ];
  for (const subject of subjects) {
    // Slowing the page comes after filling and the click, as neither is measured.
    await subject.field.click();
    await slowProcessor(subject.page, slowdown);
  }
  // They take turns, so that whatever else the machine does slows them alike.
  for (let turn = 0; turn < keys; turn++) {
    for (const subject of subjects) {
      // A page behind another may be given no frames, which would spoil the time of its key.
      await subject.page.bringToFront();
      subject.times.push(await pressKey(subject.page, subject.field));
    }
  }
  await phones.close();

  return {
    title: `A key pressed in a merchant's application with every secure text filled in, on a processor slowed ${slowdown} times`,
    rows: Object.fromEntries(
      subjects.map(({ name, times }) => [
        name,
        { 'key, middle, ms': shareOf(times, 0.5), 'key, 9 of 10 under, ms': shareOf(times, 0.9) },
      ]),
    ),
  };
};
