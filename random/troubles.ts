/*
 * Stands between phone and server: a lot drawn from the seed, the route and its count decides
 * whether a request is answered plainly, lost, delayed, refused, damaged or held back. Successful
 * answers and delivered replies go to `watchWrites`, which notices doubled writes. The walk turns
 * `isCalm` off for its steps. A held reply asks it, through `isKillDue` and `killDue`, to call
 * `killed` and restart the app.
 */
import { type Fault, withFault } from '../sandbox/faults';
import type { Reply } from '../sandbox/route';
import type { Between } from '../sandbox/sandbox';
import { createDice, type Dice } from './dice';
import { watchWrites, WITHOUT_KEY } from './doneTwice';

const LATE_MS = 300;
/** The sandbox's own pages and what they show aren't the platform. */
const SPARED = /^\w+ \/(cashier|store|home|pictures|fonts?)\b/;

/**
 * The weights of each table add up to 100, so they read as percentages.
 */
const READS = { none: 88, lost: 2, late: 3, refused: 3, damaged: 4 };
const WRITES = { none: 40, lost: 5, unanswered: 20, late: 10, refused: 8, damaged: 7, killed: 10 };

export type Troubles = ReturnType<typeof createTroubles>;

/** What goes wrong between phone and server. A request's lot follows from its route and count, not from timing. */
export function createTroubles(seed: string, note: (line: string) => void) {
  const writes = watchWrites(WITHOUT_KEY[seed.startsWith('ios-') ? 'ios' : 'android']);
  const counts = new Map<string, number>();
  let life = 0;
  let wantKill = () => {};
  const killWish = () => new Promise<void>((resolve) => (wantKill = resolve));

  const between: Between = async (call, answer, signal) => {
    const { method, route } = call;
    // `killed` raises `life`, so a reply to a request begun before the restart doesn't count as
    // heard.
    const begunIn = life;
    async function watched(): Promise<Reply> {
      const reply = await answer();
      if (reply.status < 300 && typeof reply.body === 'string') writes.answered(call, reply.body);
      return reply;
    }

    async function troubled(): Promise<Reply> {
      if (troubles.isCalm || SPARED.test(route)) return watched();
      // Calm and spared requests return before this, so they don't shift the lots of later ones.
      counts.set(route, (counts.get(route) ?? 0) + 1);
      const dice = createDice(seed, route, counts.get(route)!);
      const lots = Object.entries(method === 'GET' ? READS : WRITES);
      const [lot] = dice.weighted(lots, ([, weight]) => weight);
      const meet = (fault: Fault, reply = watched) => {
        note(`    ${route}: ${JSON.stringify(fault)}`);
        return withFault(fault, signal, reply);
      };
      if (lot === 'lost') return meet({ lost: 'before' });
      if (lot === 'unanswered') return meet({ lost: 'after' });
      if (lot === 'late') return meet({ late: LATE_MS });
      if (lot === 'refused')
        return meet({ refuse: dice.pick([400, 403, 404, 409, 429, 500, 503, 503, 401]) });
      if (lot === 'none' && method !== 'GET') note(`    ${route}`);
      const reply = await watched();
      if (lot === 'damaged' && typeof reply.body === 'string') {
        troubles.hasDamaged = true;
        // The server has already answered here, so the fault gets that finished reply. The default
        // `watched` would ask for a second answer.
        return meet(damageTo(reply.body, dice), async () => reply);
      }
      if (lot !== 'killed') return reply;
      note(`    ${route}: done, and the app will be killed before the reply`);
      troubles.isKillDue = true;
      wantKill();
      return withFault({ late: new Promise(() => {}) }, signal, async () => reply);
    }

    // For the phone a failed request has ended too, hence `finally`.
    const reply = await troubled().finally(() => writes.ended(call));
    if (life === begunIn && typeof reply.body === 'string') writes.delivered(reply.body);
    return reply;
  };

  const troubles = {
    between,
    doneTwice: writes.twice,
    pressed: writes.pressed,
    isCalm: true,
    hasDamaged: false,
    /** A reply is held back until the app has been killed. */
    isKillDue: false,
    killDue: killWish(),
    killed(): void {
      life += 1;
      troubles.isKillDue = false;
      // Once resolved, the old promise would cut short the walk's wait for rest after every later
      // step.
      troubles.killDue = killWish();
    },
  };
  return troubles;
}

function damageTo(body: string, dice: Dice): Fault {
  const fields = /^[[{]/.test(body) ? fieldsOf(JSON.parse(body)) : [];
  if (!fields.length || dice.chance(0.3))
    return { answer: dice.pick(['<html>', '', 'null', '{}', '[]', body.slice(0, 20)]) };
  const [to] = dice.pick([[undefined], [null], [''], ['?'], [-1], [{}], [[]]]);
  return { change: dice.pick(fields), to };
}

/** Of a list, only the first item's. */
function fieldsOf(value: unknown): string[] {
  if (typeof value !== 'object' || value === null) return [];
  // `{"items":[{"id":1}]}` gives `items`, `items.0` and `items.0.id`. A name with a dot is left
  // out with all below it, since dots join the path.
  return Object.entries(Array.isArray(value) ? value.slice(0, 1) : value)
    .filter(([name]) => !name.includes('.'))
    .flatMap(([name, inner]) => [name, ...fieldsOf(inner).map((rest) => `${name}.${rest}`)]);
}
