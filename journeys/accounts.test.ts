import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { signInHere, signOut } from './signInHere';

const phone = startPhone();
const { button, communitySwitcher, tab } = phone;
const { sandbox } = phone;
const { accounts, communities, posts } = sandbox.world;

const currentCommunity = () => communitySwitcher().innerText();
const contexts = () => sandbox.sent('GET /account/access-context').length;

test('of two quick switches of the community the second stays, though the first is answered last', async () => {
  await phone.signIn();
  const [, first, second] = communities.of(accounts.lin.id).map(({ name }) => name);
  await tab('社群').click();
  await communitySwitcher().click();
  await button('发现社群').click();
  await button(first!).first().waitFor();

  const before = contexts();
  const answer = sandbox.faults.hold('GET /account/access-context');
  await button(first!).first().click();
  await expect.poll(contexts).toBe(before + 1);
  await button(second!).first().click();
  await expect.poll(currentCommunity).toContain(second);
  const reply = phone.page.waitForEvent('requestfinished');
  answer();
  await reply;
  await phone.rest();
  expect(await currentCommunity()).toContain(second);
});

test('nothing of the last account is left for the next, however late its answers come', async () => {
  const { lin, zhou } = accounts;
  await phone.signIn(lin);

  // From now on, all that the server has for Lin comes only after Zhou is in.
  let answer = () => {};
  const late = new Promise<void>((resolve) => (answer = resolve));
  const { handle } = sandbox;
  const ofLin: string[] = [];
  let underway = 0;
  sandbox.handle = async (request) => {
    const token = request.headers.get('authorization')?.slice('Bearer '.length) ?? '';
    const isLin = sandbox.world.sessions.accountOf(token) === lin;
    if (isLin) ofLin.push(request.url);
    else underway += 1;
    const reply = await handle(request);
    if (!isLin) underway -= 1;
    else if (!request.url.endsWith('/auth/logout')) await late;
    return reply;
  };
  /** What the page says once nothing more is added to it. */
  async function settledText(): Promise<string> {
    let text = '';
    const isSettled = async () => {
      const last = text;
      text = await phone.page.locator('#root').innerText();
      return underway === 0 && text === last;
    };
    await expect.poll(isSettled, { interval: 300 }).toBe(true);
    return text;
  }

  for (const name of ['社群', '发布', '动态', '广场']) await tab(name).click();
  for (const place of [
    `posts/${posts.all[0]!.id}`,
    `people/${lin.id}`,
    `communities/${communities.all[0]!.id}`,
  ]) {
    await phone.openLink(place);
  }
  await phone.setAppState('active');
  await signOut(phone);
  await signInHere(phone, zhou);
  const asked = ofLin.length;
  const own = communities.of(zhou.id).map(({ name }) => name);
  await expect.poll(currentCommunity).toContain(own[0]);
  const shown = await settledText();
  answer();

  expect(await settledText()).toBe(shown);
  expect(ofLin.length).toBe(asked);
  await communitySwitcher().click();
  const sheet = await phone.page.getByRole('dialog').innerText();
  const others = communities.of(lin.id).filter(({ name }) => !own.includes(name));
  expect(others.length).toBeGreaterThan(0);
  for (const { name } of others) expect(sheet).not.toContain(name);
});
