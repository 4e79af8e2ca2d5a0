/*
 * Opens the earnings area as two accounts, one for each way of withdrawing, and tries to switch
 * tabs before and after an amount is typed. The navigation state links the form to the question
 * about discarding, and the test changes the answer halfway from no to yes.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { AndroidEarningsEntry } from '../../commerce/earnings/AndroidEarningsEntry';
import { fill, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';

test.each([
  ['lin', '个人提现', '个人提现申请与原单恢复', '税前申请金额（元）'],
  ['chen', '企业提现', '企业提现申请与原单恢复', '企业提现金额'],
] as const)('another tab asks about the amount that %s has typed', async (who, source, way, field) => {
  const { faults, world, signIn } = connectSandbox();
  const account = world.accounts[who];
  const confirmDiscard = vi.fn(async () => false);
  const navigation = createAndroidNavigationState(confirmDiscard);
  const showEarnings = () => navigation.synchronize('session', { screen: 'earnings' });
  showEarnings();
  render(
    <AndroidNavigationContext value={navigation}>
      <AndroidEarningsEntry accountId={account.id} token={await signIn(account)} navigate={vi.fn()} />
    </AndroidNavigationContext>,
  );
  const openTab = () => act(() => navigation.move({ screen: 'plaza' }, () => {}));
  await press(source);
  // Keeps the form waiting for the identity check. Nothing can have been typed yet, so the first
  // switch must go through without a question.
  const answer = faults.hold('GET /me/kyc');
  await press(way);
  expect(await openTab()).toBe(true);
  // The switch has changed the route, so it is put back before the form is filled in.
  showEarnings();
  answer();
  await screen.findByLabelText(field);
  fill(field, '150');
  expect([await openTab(), confirmDiscard.mock.calls.length]).toEqual([false, 1]);

  // With a yes the switch succeeds and the amount must be gone, not merely hidden until the next
  // visit.
  confirmDiscard.mockResolvedValue(true);
  expect(await openTab()).toBe(true);
  expect(screen.getByLabelText<HTMLInputElement>(field).value).toBe('');
});
