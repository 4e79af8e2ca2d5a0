/*
 * Searches members, communities, courses, activities and posts for a piece of text, regardless of
 * case. Each request gathers the entries anew, filters them by type and words, puts title matches
 * first and cuts the result into pages with excerpts. It also notes the search, which feeds the
 * history and the popular searches of the discovery route.
 */
import { pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { isOnShow } from '../world/activities';
import { isCourseOnShow } from '../world/courses';
import { hasBlockBetween } from '../world/safety';

/**
 * The common shape of whatever is searched. The text is matched in full, but only an excerpt of it
 * is sent.
 */
interface Found {
  kind: 'post' | 'activity' | 'course' | 'community' | 'user';
  id: string;
  title: string;
  text: string;
}

/**
 * Has to name each kind of Found besides 'all', or a search for that kind is refused.
 */
const TYPES = ['all', 'post', 'activity', 'course', 'community', 'user'];
const EXCERPT_LENGTH = 90;

/** All that a member can find. */
function everything(world: World, reader: Account): Found[] {
  const { accounts, communities, posts, activities, courses } = world;
  const mayMeet = (id: string) => !hasBlockBetween(world, id, reader.id);
  const entry = (kind: Found['kind'], id: string, title: string, text: string) => ({ kind, id, title, text });
  return [
    ...accounts.all
      .filter(({ id }) => mayMeet(id))
      .map(({ id, nickname, bio }) => entry('user', id, nickname, bio)),
    ...communities.all.map(({ id, name, description }) => entry('community', id, name, description)),
    ...courses.all
      .filter(isCourseOnShow)
      .map(({ id, title, description }) => entry('course', id, title, description)),
    ...activities.all
      .filter(isOnShow)
      .map(({ id, title, description }) => entry('activity', id, title, description)),
    ...posts.all
      .filter(({ authorId }) => mayMeet(authorId))
      .map(({ id, title, body }) => entry('post', id, title, body)),
  ];
}

/** The part of a text that has the words in it. */
function excerptOf(text: string, words: string): string {
  const line = text.replace(/\s+/g, ' ');
  // A match in the title alone gives -1 here, and the excerpt is then the beginning of the text.
  // With four letters found at 86, the match ends at 90 and still fits, so the excerpt starts at
  // 0; found at 87, it starts at 67.
  const place = line.toLowerCase().indexOf(words);
  const start = place > EXCERPT_LENGTH - words.length ? place - 20 : 0;
  const end = start + EXCERPT_LENGTH;
  return `${start > 0 ? '…' : ''}${line.slice(start, end)}${end < line.length ? '…' : ''}`;
}

export const searchRoutes = routes({
  'GET /search': (request, world) => {
    const { q = '', type = 'all' } = request.query;
    if (q.length < 2 || q.length > 80) throw refuse(400, 'VALIDATION_ERROR', 'q 无效');
    if (!TYPES.includes(type)) throw refuse(400, 'VALIDATION_ERROR', 'type 无效');
    // Only the first page is noted, so turning pages doesn't count as searching again. Two blanks
    // pass the length check above but are not noted.
    if ((request.query.page ?? '1') === '1' && q.trim().length >= 2)
      world.searches.note(request.account.id, q);
    const words = q.toLowerCase();
    const has = (text: string) => text.toLowerCase().includes(words);
    const found = everything(world, request.account).filter(
      ({ kind, title, text }) => (type === 'all' || type === kind) && (has(title) || has(text)),
    );
    // Both filters keep the order of everything(), so within each half members come first and
    // posts last.
    const best = [...found.filter(({ title }) => has(title)), ...found.filter(({ title }) => !has(title))];
    const view = ({ text, ...item }: Found) => ({ ...item, excerpt: excerptOf(text, words) });
    return { ...pageOf(request, best, view), query: q, type };
  },

  'GET /search/discovery': ({ account }, { searches }) => ({
    history: searches.recentOf(account.id),
    popular: searches.popular(),
  }),

  'DELETE /search/history': ({ account }, { searches }) => ({
    cleared: true,
    count: searches.clear(account.id),
  }),
});
