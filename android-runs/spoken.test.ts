import { expect } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { loadPlaces, type Place } from '../scripts/places';
import { test } from './phone';
import { withParents } from './views/layOut';

const placesOf = await loadPlaces();

test.concurrent.for([
  ['orders', /^查看订单/, { accessibilityValue: { text: expect.stringContaining('中秋夜游城墙') } }],
  ['earnings-company', /^查看企业/, { accessibilityValue: { text: expect.stringContaining('申请已拒绝') } }],
  [
    'invoices-request',
    /^增值税专用发票$/,
    { accessibilityState: expect.objectContaining({ selected: true }) },
  ],
] as const)(
  'at %s a screen reader says more than the name of %s',
  async ([name, label, spoken], { start }) => {
    const sandbox = createSandbox();
    const place = placesOf(sandbox.world)[name]!;
    const phone = start({ sandbox, as: place.as });
    await phone.goTo(place);
    const named = phone.visible().filter(({ view }) => label.test(String(view.props.accessibilityLabel)));
    expect(named.map(({ view }) => view.props)).toContainEqual(expect.objectContaining(spoken));
  },
);

test.concurrent.for<[place: string, shows: Place['shows'], steps: NonNullable<Place['steps']>]>([
  [
    'earnings-personal-apply',
    '待管理员审核',
    [{ into: '税前申请金额（元）', type: '150' }, '申请个人提现', '确认申请'],
  ],
  ['publish', '草稿已保存在本机，未提交服务器。', [{ into: /^分享观点/, type: '第一章' }, '保存草稿']],
  [
    'publish-notice',
    /^通知已发送给/,
    [
      { into: '通知标题', type: '周六改期' },
      { into: '通知内容', type: '改到周日。' },
      '我已确认通知内容和接收范围',
      '确认发布通知',
    ],
  ],
])('a screen reader says at %s: "%s"', async ([name, shows, steps], { start }) => {
  const sandbox = createSandbox();
  const place = placesOf(sandbox.world)[name]!;
  const phone = start({ sandbox, as: place.as });
  await phone.goTo({ ...place, steps: [...(place.steps ?? []), ...steps], shows });
  const around = withParents(await phone.find(shows));
  expect(around.map(({ view }) => view.props.accessibilityLiveRegion)).toContain('polite');
});
