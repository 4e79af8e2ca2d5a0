import { createSandbox, type Sandbox } from '../../../sandbox/sandbox';
import type { Decision, Opening } from '../../../sandbox/world/cashier';

/** A sandbox whose member decides in WeChat while the app waits, so that it can die before that and after. */
export function sandboxWithBuyer(decide: (opening: Opening) => Decision): Sandbox {
  const sandbox = createSandbox();
  const { cashier } = sandbox.world;
  return {
    ...sandbox,
    handle(request) {
      const [opening] = cashier.openings;
      if (opening && request.url.endsWith(opening.id)) cashier.decide(opening, decide(opening));
      return sandbox.handle(request);
    },
  };
}
