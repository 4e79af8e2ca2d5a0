import { render, screen } from '@testing-library/react';
import { test, vi } from 'vitest';

import { ownView } from '../../../sandbox/world/accounts';
import { connectSandbox } from '../../core/testing/sandbox';
import type { User } from '../../navigation/user';
import { ProfileScreen } from '../profile/ProfileScreen';
import { AccountScreen } from './AccountScreen';

test.each(['account', 'profile'] as const)('%s opens for a user whose texts are none', async (route) => {
  const { signIn, world } = connectSandbox();
  const { zhou } = world.accounts;
  const damaged = { nickname: { first: '周' }, bio: 7, avatarUrl: ['/a.png'] };
  const user = { ...ownView(zhou), ...damaged } as unknown as User;
  const props = { user, token: await signIn(zhou), navigate: vi.fn() };
  render(
    route === 'account' ? (
      <AccountScreen {...props} onManageCommunity={vi.fn()} />
    ) : (
      <ProfileScreen {...props} onUserUpdated={vi.fn()} />
    ),
  );
  await screen.findByText(new RegExp(user.publicId));
});
