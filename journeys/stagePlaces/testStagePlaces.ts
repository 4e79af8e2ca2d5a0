import { test } from 'vitest';

import { goToPlace } from '../../scripts/goToPlace';
import { loadStagePlaces } from '../../scripts/stagePlaces';
import { stageIndex } from '../../src/app/ios/stage/addresses.web';
import { startPhone } from '../phone';
import { storedSession } from '../storedValues';

/** Opens every fourth place of the stage. Four files do so side by side, since one would take seven minutes. */
export async function testStagePlaces(quarter: 1 | 2 | 3 | 4): Promise<void> {
  const phone = startPhone();
  const { world } = phone.sandbox;
  const all = Object.entries((await loadStagePlaces())(world));
  const places = all.filter((_, at) => at % 4 === quarter - 1);

  test.for(places)('%s opens', async ([, place]) => {
    const { as: account = world.accounts.lin } = place;
    await phone.wipe({ ...(account && storedSession(world.sessions.open(account))), ...place.stored });
    await goToPlace(phone.page, place);
    // Every line of the index has a place. Its own screen must have drawn something, though a step may cover it.
    const line = stageIndex().find(
      (address) => address === (place.at === 'index' ? place.steps?.[0] : place.at),
    );
    if (line) await phone.page.locator(`[id="${line}"] > *`).first().waitFor({ state: 'attached' });
  });
}
