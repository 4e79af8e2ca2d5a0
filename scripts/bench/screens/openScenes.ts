import { storedSession } from '../../../journeys/storedValues';
import type { World } from '../../../sandbox/world';
import { indexLineOf, routeAt, stageIndex } from '../../../src/app/ios/stage/addresses.web';
import { PRODUCTION_WEB_ORIGIN } from '../../../src/core/settings';
import type { Navigate, Route } from '../../../src/navigation/routes';
import { addressOf } from '../../goToPlace';
import { loadStagePlaces } from '../../stagePlaces';
import { addButton, type Move } from './addButton';
import { atRest, type Phones } from './openScreens';

/** React's record of a drawn component, as far as it's read here. */
interface Drawn {
  return: Drawn;
  memoizedProps: { navigate?: Navigate } | null;
}

/** Each line of the stage's index but the plaza, with the id, member and switches of its first place. */
export async function allScenes(world: World) {
  const places = Object.values((await loadStagePlaces())(world));
  return stageIndex()
    .filter((line) => line !== 'plaza')
    .map((line) => {
      const { id, as, open = false } = places.find(({ at }) => at === line) ?? {};
      const route = routeAt(id ? `${line}/${id}` : line);
      return { name: `ios/${line}`, route, account: as ?? world.accounts.lin, open };
    });
}

export type Scene = Awaited<ReturnType<typeof allScenes>>[number];

/** A new phone that shows the stage's plaza, with a button in its corner that leads to any scene. */
export async function startAtStage(phones: Phones, { account, open }: Scene) {
  const { context, page } = await phones.open(storedSession(phones.sandbox.world.sessions.open(account)));
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#${addressOf({ at: 'plaza', open })}`);
  const entry = page.getByText('蚂蚁今天休息').first();
  await entry.waitFor();
  await atRest(page);
  const tap = await addButton(page);

  /** Milliseconds from the tap until the frame with the scene's own content, not just its title, has been drawn. */
  async function tapTo(route: Route): Promise<number> {
    const move = await entry.evaluateHandle(
      (element, { screen, entityId, line }): Move => {
        let drawn: Drawn = Object.entries(element).find(([key]) => key.startsWith('__reactFiber'))![1];
        while (!drawn.memoizedProps?.navigate) drawn = drawn.return;
        const { navigate } = drawn.memoizedProps;
        return {
          to: line,
          begin() {
            navigate(screen, entityId);
          },
          isShown() {
            return document.getElementById(line)?.firstElementChild?.checkVisibility() ?? false;
          },
        };
      },
      { ...route, line: indexLineOf(route)! },
    );
    return tap(move);
  }
  return { context, page, tapTo };
}
