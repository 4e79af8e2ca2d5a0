import type { Faults } from '../faults';
import { readFault } from '../readFault';
import { openRoutes, refuse } from '../route';
import type { LogEntry } from '../sandbox';

/** Steers the sandbox from outside, under /sandbox of the web origin; its port is open to this machine only. */
export function controlRoutes(log: LogEntry[], faults: Faults) {
  return openRoutes({
    'GET /log': () => JSON.parse(JSON.stringify(log, hideSecrets)) as unknown,
    'DELETE /log': () => {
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
  });
}

function hideSecrets(name: string, value: unknown): unknown {
  return /password|token|^code$/i.test(name) ? '…' : value;
}
