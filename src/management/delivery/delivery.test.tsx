import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { AndroidMerchantDeliveryIntentSelector } from './AndroidMerchantDeliveryIntentSelector';
import { buildAndroidMerchantDeliveryDeclaration, type DeliveryDeclaration } from './deliveryDeclaration';

const hike: DeliveryDeclaration = {
  priceMinor: 100,
  subjectType: 'activity',
  merchantDeliveryIntent: 'offline_real_world',
  grantsInAppDigitalAccess: false,
  location: '后山北门',
  startsAt: '2027-01-01T01:00:00Z',
  endsAt: '2027-01-01T02:00:00Z',
};
const build = (change: Partial<DeliveryDeclaration>) =>
  buildAndroidMerchantDeliveryDeclaration({ ...hike, ...change });

test('only paid content carries a declaration', () => {
  expect(build({})).toEqual({ merchantDeliveryIntent: 'offline_real_world' });
  expect(build({ subjectType: 'course', merchantDeliveryIntent: 'online_virtual' })).toEqual({
    merchantDeliveryIntent: 'online_virtual',
  });
  expect(build({ priceMinor: 0 })).toBeNull();
});

test.each<[Partial<DeliveryDeclaration>, string]>([
  [{ priceMinor: Number.NaN }, 'INTENT_INVALID'],
  [{ merchantDeliveryIntent: null }, 'INTENT_REQUIRED'],
  [{ subjectType: 'community' }, 'INTENT_CONFLICT'],
  [{ grantsInAppDigitalAccess: true }, 'INTENT_CONFLICT'],
  [{ location: ' 北门口 ' }, 'EVIDENCE_REQUIRED'],
  [{ location: '我们的 ZOOM 房间' }, 'EVIDENCE_REQUIRED'],
  [{ location: '读书微信 群里' }, 'EVIDENCE_REQUIRED'],
  [{ endsAt: hike.startsAt }, 'EVIDENCE_REQUIRED'],
  [{ endsAt: null }, 'EVIDENCE_REQUIRED'],
])('%j is refused with %s', (change, code) => {
  expect(() => build(change)).toThrow(`IOS_DELIVERY_${code}`);
});

test('the card asks for a choice, outlives a price that is no number, and goes when it is free', async () => {
  const onChange = vi.fn();
  const card = (priceMinor: number) => (
    <AndroidMerchantDeliveryIntentSelector
      {...hike}
      priceMinor={priceMinor}
      value={null}
      onChange={onChange}
    />
  );
  const { rerender, container } = render(card(100));
  screen.getByText('发布收费内容前，请选择线上虚拟交付或线下现实交付。');
  rerender(card(Number.NaN));
  await press(screen.getByRole('radio', { name: '线下现实交付' }));
  expect(onChange).toHaveBeenCalledWith('offline_real_world');
  rerender(card(0));
  expect(container.textContent).toBe('');
});
