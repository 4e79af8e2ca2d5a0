import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { signInHere, signOut } from './signInHere';

const phone = startPhone();
const { sandbox } = phone;
const { accounts, communities, posts } = sandbox.world;

const currentCommunity = () => phone.page.getByTestId('community-switcher-trigger').innerText();
const tab = (screen: string) => phone.page.getByTestId(`tab-${screen}`);
const contexts = () => sandbox.log.filter(({ route }) => route === 'GET /account/access-context').length;

/** What the page says once nothing more is added to it. */
async function settledText(): Promise<string> {
  const text = await phone.page.locator('#root').innerText();
  await phone.page.waitForTimeout(500);
  return text === (await phone.page.locator('#root').innerText()) ? text : settledText();
}

test('of two quick switches of the community the second stays, though the first is answered last', async () => {
  await phone.signIn(accounts.lin);
  const [, first, second] = communities.of(accounts.lin.id);
  await tab('communities').click();
  await phone.page.getByTestId('community-switcher-trigger').click();
  await phone.page.getByRole('button', { name: '发现社群' }).click();
  await phone.page.getByTestId('community-switcher-dismiss').waitFor({ state: 'hidden' });
  const card = (name: string) => phone.page.getByRole('button', { name }).first();

  let answer = () => {};
  const late = new Promise<void>((resolve) => (answer = resolve));
  const before = contexts();
  sandbox.faults.once('GET /account/access-context', { late });
  await card(first!.name).click();
  await expect.poll(contexts).toBe(before + 1);
  await card(second!.name).click();
  await expect.poll(currentCommunity).toContain(second!.name);
  answer();
  await phone.page.waitForTimeout(300);
  expect(await currentCommunity()).toContain(second!.name);
});

test('nothing of the last account is left for the next, however late its answers come', async () => {
  const { lin, zhou } = accounts;
  await phone.signIn(lin);
  await tab('plaza').waitFor();

  // From now on, all that the server has for Lin comes only after Zhou is in.
  let answer = () => {};
  const late = new Promise<void>((resolve) => (answer = resolve));
  const { handle } = sandbox;
  const ofLin: string[] = [];
  sandbox.handle = async (request) => {
    const token = request.headers.get('authorization')?.slice('Bearer '.length) ?? '';
    const isLin = sandbox.world.sessions.accountOf(token) === lin;
    if (isLin) ofLin.push(request.url);
    const reply = await handle(request);
    if (isLin && !request.url.endsWith('/auth/logout')) await late;
    return reply;
  };

  for (const screen of ['communities', 'publish', 'notifications', 'plaza']) await tab(screen).click();
  for (const place of [
    `posts/${posts.all[0]!.id}`,
    `people/${lin.id}`,
    `communities/${communities.all[0]!.id}`,
  ]) {
    await phone.page.evaluate((to) => window.device!.openLink(`zentrova://${to}`), place);
  }
  await phone.page.evaluate(() => window.device!.setAppState('active'));
  await signOut(phone);
  await signInHere(phone, zhou);
  const asked = ofLin.length;
  const own = communities.of(zhou.id).map(({ name }) => name);
  await expect.poll(currentCommunity).toContain(own[0]);
  const shown = await settledText();
  answer();
  await phone.page.waitForTimeout(300);

  expect(ofLin.length).toBe(asked);
  expect(await settledText()).toBe(shown);
  await phone.page.getByTestId('community-switcher-trigger').click();
  const sheet = await phone.page.getByRole('dialog').innerText();
  const others = communities.of(lin.id).filter(({ name }) => !own.includes(name));
  expect(others.length).toBeGreaterThan(0);
  for (const { name } of others) expect(sheet).not.toContain(name);
});
