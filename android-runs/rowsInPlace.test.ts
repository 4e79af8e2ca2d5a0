import { expect } from 'vitest';

import { idOf } from '../sandbox/ids';
import { createSandbox } from '../sandbox/sandbox';
import { test } from './phone';
import { withParents } from './views/layOut';

test('a decision far down the applications moves none of those above it', async ({ start }) => {
  const sandbox = createSandbox();
  const { joinApplications, accounts, communities } = sandbox.world;
  const waiting = joinApplications.filter(({ status }) => status === 'pending');
  for (let more = 0; more < 15; more++)
    joinApplications.push({ ...waiting[0]!, id: idOf(`application ${more}`) });
  // The newest stand first.
  const [decided, above] = waiting.slice(9).map(({ applicantId }) => accounts.byId(applicantId)!.nickname);

  const phone = start({ sandbox, as: accounts.named('石头哥') });
  await phone.open({ screen: 'joinApplications', entityId: communities.hiking.id });
  const { view } = withParents(await phone.find('待审核')).find((box) => box.view.name === 'RCTScrollView')!;
  for (let times = 0; times < 3; times++) {
    phone.views.scroll(view, Infinity);
    await phone.rest();
  }
  const placeOf = async (name: string) => (await phone.find(`通过 ${name}`)).top;
  phone.views.scroll(view, 4000);
  await phone.rest();
  const place = await placeOf(above!);
  await phone.press(`通过 ${decided}`);
  await phone.press('确认');
  await phone.press('确认提交');
  await phone.find('审核结果已确认');
  await phone.rest();
  expect(await placeOf(above!)).toBe(place);
  expect(phone.shows(`通过 ${decided}`)).toBe(false);
});
