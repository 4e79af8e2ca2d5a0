/*
 * Runs both rules over the same access context and compares which of them let it through. A row
 * may change the context or the community in it, and expects a pair: first `holds`, then
 * `holdsActively`.
 */
import { expect, test } from 'vitest';

import { holds, holdsActively, requireRight } from './requireRight';

const here = { communityId: 'c1', status: 'active', capabilities: ['course.manage'] };

test.each<[string, object, object, boolean[]]>([
  ['that grants it', {}, {}, [true, true]],
  ['of someone else', { userId: 'u2' }, {}, [false, false]],
  ['of another community', {}, { communityId: 'c2' }, [false, false]],
  ['with other capabilities', {}, { capabilities: ['members.manage'] }, [false, false]],
  ['with a text for its capabilities', {}, { capabilities: 'course.manage' }, [false, false]],
  ['of a suspended community', {}, { status: 'suspended' }, [true, false]],
  ['without a version', { contextVersion: '' }, {}, [true, false]],
])('a right on a context %s', async (_, change, community, granted) => {
  const context = {
    userId: 'u1',
    contextVersion: 'v1',
    currentCommunity: { ...here, ...community },
    ...change,
  };
  // Any other path answers null, so a granted row also proves that the community was asked for by
  // its id.
  const send = async (path: string) => (path === '/account/access-context?communityId=c1' ? context : null);
  const refusal = new Error('refused');
  const outcomes = [holds, holdsActively].map((rule) =>
    requireRight(
      send,
      { accountId: 'u1', communityId: 'c1' },
      rule('data.export', 'course.manage'),
      () => refusal,
    ).catch((failure: unknown) => failure),
  );
  // The catch has turned a refusal into a value, so comparing with `refusal` tells the outcomes
  // apart.
  expect((await Promise.all(outcomes)).map((outcome) => outcome !== refusal)).toEqual(granted);
});
