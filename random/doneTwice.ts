import type { SandboxRequest } from '../sandbox/route';

type Call = Pick<SandboxRequest, 'method' | 'route' | 'path' | 'body' | 'headers'>;

const UUID = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/g;
const idsIn = (text: string): string[] => text.match(UUID) ?? [];

/** What these make is only an offer, which lapses when nobody uses it. */
const OFFERS = /^POST \/(auth|captcha)\/|\/(init|uploads?|diamond-quote)$/;
/** These go without a key, and the form keeps its text after an error, for the member to send it again. */
export const WITHOUT_KEY = {
  android: /^POST \/reports$/,
  ios: /^POST \/(reports|posts\/\{id\}\/comments|communities\/\{id\}\/(posts|activities|courses))$/,
};
/** After a comment's reply was lost, Android lets it be sent again only through this button. */
const I_HAVE_CHECKED = '已核对，继续编辑';

/**
 * Notices a write that made a second record while the phone hadn't yet heard of the first. Whoever has seen the
 * first and asks for another means it. A record is known by an id that turns up in a reply for the first time.
 */
export function watchWrites(withoutKey: RegExp) {
  const ofServer = new Set<string>();
  const heard = new Set<string>();
  const madeBy = new Map<string, string[]>();
  const repeatable = new Set<string>();
  const twice: string[] = [];
  // Any other id is a key that the phone has drawn, and a new key doesn't make it another wish.
  const wishOf = ({ path, body }: Call) =>
    JSON.stringify([path, body]).replace(UUID, (id) => (ofServer.has(id) ? id : 'key'));

  return {
    twice,

    /** The server has done what was asked, and this is its own reply. */
    answered(call: Call, reply: string): void {
      const { method, route, path, body, headers } = call;
      const own = idsIn(JSON.stringify([path, body]) + headers['idempotency-key']);
      const made = idsIn(reply).filter((id) => !ofServer.has(id) && !own.includes(id));
      for (const id of made) ofServer.add(id);
      if (method === 'GET' || OFFERS.test(route) || !made.length) return;
      const wish = wishOf(call);
      if (madeBy.get(wish)?.every((id) => !heard.has(id))) twice.push(`${route} ${JSON.stringify(body)}`);
      madeBy.set(wish, made);
    },

    /** The phone has its answer or its error. */
    ended(call: Call): void {
      if (withoutKey.test(call.route) && !call.headers['idempotency-key']) repeatable.add(wishOf(call));
    },

    /** What the member sends again by hand is meant, if it has no key or they say that they have checked. */
    pressed(name: string): void {
      for (const wish of name === I_HAVE_CHECKED ? [...madeBy.keys()] : repeatable) madeBy.delete(wish);
      repeatable.clear();
    },

    /** This has reached the phone. */
    delivered(reply: string): void {
      for (const id of idsIn(reply)) heard.add(id);
    },
  };
}
