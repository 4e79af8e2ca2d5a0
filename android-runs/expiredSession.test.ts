import { expect } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { loadPlaces } from '../scripts/places';
import { createRoute } from '../src/navigation/routes';
import { emptyDisk } from './device';
import { type Phone, test } from './phone';
import { textOf } from './views/view';

const placesOf = await loadPlaces();
const expired = '登录已失效，请重新验证后继续原操作';

function closeSessions({ sandbox }: Phone): void {
  const { accounts, sessions } = sandbox.world;
  for (const account of accounts.all) sessions.closeAllOf(account);
}

test.concurrent.for([
  ['creation-activity', '活动主题', '恢复草稿'],
  ['creation-workspace', '活动主题', '恢复草稿'],
  ['course-management-form', '课程名称'],
  ['growth-draft', '贡献说明'],
  ['founding-form', '新社群简介'],
  ['course-review-draft', '我的课程评价'],
] as const)('what is typed at %s outlives the session', async ([name, field, restore], { start }) => {
  const sandbox = createSandbox();
  const place = placesOf(sandbox.world)[name]!;
  const steps = (place.steps ?? []).filter((step) => typeof step === 'string');
  const launch = { sandbox, disk: emptyDisk(), as: place.as };
  let phone = start(launch);
  await phone.goTo({ ...place, steps });
  // The second time, the saved text has just been taken out of the form.
  for (const typed of ['周末一起去河边', '']) {
    await phone.type(field, typed);
    closeSessions(phone);
    await phone.setAppState('background');
    await phone.setAppState('active');
    await phone.find(expired);

    phone = start(launch);
    await phone.goTo({ ...place, steps, shows: restore ?? field });
    if (restore) await phone.press(restore);
    expect(textOf((await phone.find(field)).view)).toBe('周末一起去河边');
  }
});

test('an expired session replaces a draft by a later version of it, and by nothing else', async ({
  start,
}) => {
  const launch = { sandbox: createSandbox(), disk: emptyDisk() };
  const field = '分享观点、方法、案例或社群动态…';
  async function publishWhenExpired(phone: Phone): Promise<Phone> {
    closeSessions(phone);
    await phone.press('立即发布');
    await phone.press('确认提交');
    await phone.find(expired);
    const next = start(launch);
    await next.open(createRoute('publish'));
    await next.press('恢复草稿');
    return next;
  }
  const textOn = async (phone: Phone) => textOf((await phone.find(field)).view);

  const first = start(launch);
  await first.open(createRoute('publish'));
  await first.type(field, '第一章');
  await first.press('保存草稿');
  await first.type(field, '前两章');
  const second = await publishWhenExpired(first);
  expect(await textOn(second)).toBe('前两章');
  await second.type(field, '前三章');
  const third = await publishWhenExpired(second);
  expect(await textOn(third)).toBe('前三章');
  await third.type(field, '');
  await third.type(field, '周六改期');
  expect(await textOn(await publishWhenExpired(third))).toBe('前三章');
});
