/*
 * Joins and then leaves a community through the routed screen, and watches the session for the
 * change. The session, the shell's operations and the screen are the app's own, connected in that
 * order, with the sandbox standing behind them. This shows that the screen's result travels back
 * into the session's access list.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { ownView } from '../../../sandbox/world/accounts';
import { answer, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { createShell } from '../createShell';
import { createSession } from '../session/createSession';
import { screenShell, type SignedInState } from '../shell/screenShell';
import { loadScreen } from './LoadedScreen';
import { RouteScreen } from './RouteScreen';

test('the shell knows at once of a community that was joined or left', async () => {
  setSecureStore(createMemoryStore());
  const { signIn, world } = connectSandbox();
  const { accounts, communities } = world;
  const session = createSession();
  await session.authenticated({ accessToken: await signIn(), user: ownView(accounts.lin) });
  const operations = createShell(session);
  const shell = screenShell(session, operations, session.getSnapshot() as SignedInState, false);
  const { id } = communities.kitchen;
  // Reads the live session at each call, unlike the shell, which was built from one snapshot.
  // Without an access list it gives undefined, so waiting for false also requires that the list is
  // still there.
  const isKnown = () =>
    session.getSnapshot().access?.communities.some(({ communityId }) => communityId === id);

  // Fetches the code before the render, so that the first drawing doesn't have to wait for it.
  await loadScreen('CommunityScreen');
  render(<RouteScreen route={{ screen: 'community', entityId: id }} shell={shell} />);
  fireEvent.click(await screen.findByRole('checkbox', { name: '同意社群加入协议' }));
  await press('免费加入');
  await waitFor(() => expect(isKnown()).toBe(true));
  await press('退出社群');
  await answer('确认退出');
  await waitFor(() => expect(isKnown()).toBe(false));
  await act(async () => session.stop());
});
