import { render, screen } from '@testing-library/react';
import { useState } from 'react';
import { test } from 'vitest';

import { ownView } from '../../../sandbox/world/accounts';
import { press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { User } from '../../navigation/user';
import { loadScreen } from './LoadedScreen';
import { RouteScreen } from './RouteScreen';
import type { Shell } from './screenArguments';

test('the session learns of a first password', async () => {
  const { world, signIn } = connectSandbox();
  const { zhou } = world.accounts;
  const token = await signIn(zhou);
  function Session() {
    const [user, onUserUpdated] = useState<User>(ownView(zhou));
    return <RouteScreen route={{ screen: 'security' }} shell={{ token, user, onUserUpdated } as Shell} />;
  }
  await loadScreen('SecurityScreen');
  render(<Session />);
  await screen.findByText('启用通行证密码');
  type('新密码至少10位，包含三类字符', 'Yining-2027');
  await press('启用密码登录');
  await screen.findByText('修改登录密码');
});
