import type { SandboxRequest } from '../sandbox/route';

type Call = Pick<SandboxRequest, 'method' | 'route' | 'path' | 'body' | 'headers'>;

const UUID = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/g;
const idsIn = (text: string): string[] => text.match(UUID) ?? [];

/** What these make is only an offer, which lapses when nobody uses it. */
const OFFERS = /^POST \/(auth|captcha)\/|\/(init|uploads?|diamond-quote)$/;
/** The server takes no key for a report, and a member who was told of an error may send it again. */
const REPORT = 'POST /reports';

/**
 * Notices a write that made a second record while the phone hadn't yet heard of the first. Whoever has seen the
 * first and asks for another means it. A record is known by an id that turns up in a reply for the first time.
 */
export function watchWrites() {
  const ofServer = new Set<string>();
  const heard = new Set<string>();
  const madeBy = new Map<string, string[]>();
  const twice: string[] = [];

  return {
    twice,

    /** The server has done what was asked, and this is its own reply. */
    answered({ method, route, path, body, headers }: Call, reply: string): void {
      const asked = JSON.stringify([path, body]);
      const own = idsIn(asked + headers['idempotency-key']);
      const made = idsIn(reply).filter((id) => !ofServer.has(id) && !own.includes(id));
      for (const id of made) ofServer.add(id);
      if (method === 'GET' || OFFERS.test(route) || route === REPORT || !made.length) return;
      // Any other id is a key that the phone has drawn, and a new key doesn't make it another wish.
      const wish = asked.replace(UUID, (id) => (ofServer.has(id) ? id : 'key'));
      if (madeBy.get(wish)?.every((id) => !heard.has(id))) twice.push(`${route} ${JSON.stringify(body)}`);
      madeBy.set(wish, made);
    },

    /** The member says that they have looked at what the server holds, so whatever they send next is meant. */
    checked: () => madeBy.clear(),

    /** This has reached the phone. */
    delivered(reply: string): void {
      for (const id of idsIn(reply)) heard.add(id);
    },
  };
}
