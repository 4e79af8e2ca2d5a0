/*
 * Gives the shared random walks a browser driver for the injected app, with a minute to stop.
 */
import { afterAll, inject } from 'vitest';

import { startBrowserDriver } from '../random/browserDriver';
import { testWalks } from '../random/testWalks';

const { driver, stop } = await startBrowserDriver(inject('app'));
afterAll(stop, 60_000);

testWalks(driver, ['coursebuy-wechat:1', 'ios-content-review:1']);
