import { expect } from 'vitest';

import { androidPersonalPromotionTarget } from '../src/navigation/personalGrowthTargets';
import { createRoute } from '../src/navigation/routes';
import { test } from './phone';

const IMAGE = 'iVBORw0KGgoA';

test('a poster reaches the album and the share sheet', async ({ start }) => {
  const phone = start();
  await phone.open(createRoute('growth', androidPersonalPromotionTarget));
  const { view } = await phone.findView('RNCWebView');
  const { html, baseUrl: url } = Object(view.props.newSource);
  const sender = { channel: 'ztv-personal-referral-poster', nonce: /nonce="(\w+)"/.exec(html)?.[1], url };
  const data = JSON.stringify({ ...sender, code: url.split('/').at(-1), base64: IMAGE });
  phone.views.send(view, 'topMessage', { url, data });

  await phone.press('保存海报到相册');
  await phone.find('已保存海报到相册');
  const copies = () => [...phone.disk.files.keys()].filter((uri) => uri.endsWith('.png'));
  expect(copies()).toEqual([]);
  await phone.press('分享海报');
  expect(phone.asked.slice(-2)).toEqual([`album ${IMAGE}`, expect.stringMatching(/^share file:.+\.png$/)]);
  await expect.poll(copies).toEqual([]);
});
