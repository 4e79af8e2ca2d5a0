/*
 * Reads and empties the log, queues and clears faults, and settles what waits in `later`. The log
 * and the faults come from the caller, so these routes change the caller's own objects.
 */
import { found } from './answers';
import type { Faults } from './faults';
import { readFault } from './readFault';
import { openRoutes, refuse } from './route';

/** Steers the sandbox from outside, under /sandbox of the web origin; its port is open to this machine only. */
export function controlRoutes(log: unknown[], faults: Faults) {
  return openRoutes({
    'GET /log': () => JSON.parse(JSON.stringify(log, hideSecrets)) as unknown,
    'DELETE /log': () => {
      // Emptied in place, so that whoever else holds this array sees it empty too.
      log.length = 0;
    },
    'POST /faults': ({ body }) => {
      try {
        faults.once(String(body.route), readFault(body.fault));
      } catch (error) {
        throw refuse(400, 'INVALID_FAULT', (error as Error).message);
      }
    },
    'DELETE /faults': () => faults.clear(),
    'GET /later': (_, { later }) => later.waiting.map(({ name }) => name),
    'POST /later': ({ body }, { later }) => {
      const { name } = found(
        later.waiting.find((one) => one.name === body.name),
        'NOT_FOUND',
        'Nothing of this name waits.',
      );
      later.decide(name, body.verdict === 'rejected' ? 'rejected' : 'approved');
    },
  });
}

function hideSecrets(name: string, value: unknown): unknown {
  // A match hides a whole object, as it is replaced before its fields are visited. `accessToken`
  // matches; `postcode` doesn't, since `code` has to be the whole name.
  return /password|token|^code$/i.test(name) ? '…' : value;
}
