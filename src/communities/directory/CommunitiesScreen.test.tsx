import { act, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { SceneLayer } from '../../navigation/SceneLayer';
import { CommunitiesScreen } from './CommunitiesScreen';

test('the home is read only for someone who looks at it', async () => {
  const { sent, signIn, world } = connectSandbox();
  const token = await signIn();
  const access = (await apiRequest('/account/access-context', {}, token)) as AccessContext;
  const member = { accountId: world.accounts.lin.id, token, access, navigate: () => {} };
  const tab = (visible: boolean, discover = false) => (
    <SceneLayer visible={visible}>
      <CommunitiesScreen
        {...member}
        onSelectCommunity={async () => true}
        onRefreshAccess={async () => null}
        discover={discover}
      />
    </SceneLayer>
  );
  const homes = () => sent('GET /communities/{id}').length;

  const { rerender } = render(tab(false));
  rerender(tab(true, true));
  await screen.findByText('发现更多社群');
  rerender(tab(false));
  await act(async () => {});
  expect(homes()).toBe(0);
  rerender(tab(true));
  await screen.findByText('共 30 条内容');
  expect(homes()).toBe(1);
});

test('a member whose role has changed finds the directory open, once the shell knows of it', async () => {
  const { signIn, world } = connectSandbox();
  const token = await signIn();
  const readAccess = async () => (await apiRequest('/account/access-context', {}, token)) as AccessContext;
  const first = await readAccess();
  world.communities.reading.members.find(({ accountId }) => accountId === first.userId)!.role = 'admin';
  function Shell({ discover }: { discover: boolean }) {
    const [access, setAccess] = useState(first);
    const renew = async () => {
      const next = await readAccess();
      setAccess(next);
      return next;
    };
    return (
      <CommunitiesScreen
        {...{ token, access, discover, accountId: first.userId, navigate: () => {} }}
        onSelectCommunity={async () => true}
        onRefreshAccess={renew}
      />
    );
  }
  const { rerender } = render(<Shell discover={false} />);
  rerender(<Shell discover />);
  screen.getByText('正在重新核对社群权限…');
  await screen.findByPlaceholderText('输入社群名称、介绍或社群 ID');
});
