import { test } from 'vitest';

import { goToPlace } from '../scripts/goToPlace';
import { loadStagePlaces } from '../scripts/stagePlaces';
import { startPhone } from './phone';
import { storedSession } from './storedValues';

const phone = startPhone();
const { world } = phone.sandbox;
const places = (await loadStagePlaces())(world);

test.for(Object.entries(places))('%s opens', async ([, place]) => {
  const { as: account = world.accounts.lin } = place;
  await phone.wipe({ ...(account && storedSession(world.sessions.open(account))), ...place.stored });
  await goToPlace(phone.page, place);
});
