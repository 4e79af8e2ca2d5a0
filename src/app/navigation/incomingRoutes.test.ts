import { expect, test } from 'vitest';

import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { navigationFromAction } from '../../navigation/actionRoutes';
import { parseDeepLink, resolveIncomingLink, resolveNotificationNavigation } from './incomingRoutes';

const web = PRODUCTION_WEB_ORIGIN;
const host = new URL(web).host;
const long = 'x'.repeat(161);

test.each([
  [`${web}/app/posts/P`, 'postDetail P'],
  [`https://${host.toUpperCase()}//posts/P/`, 'postDetail P'],
  [`${web}/posts/P#top`, null],
  [`https://${host}:8443/posts/P`, null],
  [`https://me@${host}/posts/P`, null],
  [`http://${host}/posts/P`, null],
  ['https://other.example/posts/P', null],
  ['zentrova:posts/P', 'postDetail P'],
  ['zentrova://post/P', 'postDetail P'],
  ['zentrova://posts/P?ref=x', null],
  ['zentrova://posts/a%2Fb', null],
  ['zentrova://posts/%zz', null],
  [`zentrova://posts/${long}`, null],
  ['zentrova://learn/C/L', 'courseLesson C|L'],
  ['zentrova://learn/C', null],
  ['zentrova://communities', 'communities'],
  ['zentrova://communities?post=P', null],
  ['zentrova://communities/C', 'community C'],
  ['zentrova://communities/C?post=%20P', 'postDetail P'],
  ['zentrova://communities/C?post=P&post=Q', null],
  ['zentrova://communities/C?Post=P', null],
  ['zentrova://communities/C/D', null],
  ['zentrova://people/U', 'author U'],
  ['zentrova://community/C', 'community C'],
  ['zentrova://community', null],
  ['zentrova://messages', 'notifications'],
  ['zentrova://app/account', 'account'],
  ['zentrova://app', null],
  ['zentrova://publish', null],
  ['zentrova://plaza/x', null],
  ['not a link', null],
])('the link %s opens %s', (link, expected) => {
  const route = parseDeepLink(link);
  expect(route && [route.screen, route.entityId].filter(Boolean).join(' ')).toBe(expected);
});

test.each([
  [['plaza'], { screen: 'plaza' }],
  [['plaza', null], null],
  [[' messages '], { screen: 'notifications' }],
  [[' course ', ' C '], { screen: 'courseDetail', entityId: 'C' }],
  [['course'], null],
  [['management', 'C'], null],
  [[7], null],
])('the action %j leads to %j', ([action, id], expected) => {
  expect(navigationFromAction(action, id)).toEqual(expected);
});

test.each([
  ['postDetail', 'P', { screen: 'postDetail', entityId: 'P' }],
  ['postDetail', ' P', null],
  ['postDetail', undefined, null],
  ['plaza', 'anything', { screen: 'plaza' }],
  ['management', 'C', null],
  [null, 'C', null],
])('a tapped notification for %s with %j leads to %j', (screen, entityId, expected) => {
  expect(resolveNotificationNavigation(screen, entityId)).toEqual(expected);
});

test.each([
  [`${web}/posts/P?ref=x#top`, { screen: 'postDetail', entityId: 'P' }],
  ['zentrova://me', { screen: 'account' }],
  ['zentrova://publish', { screen: 'publish' }],
  ['zentrova://app/learn/C/L', { screen: 'courseLesson', entityId: 'C|L' }],
  ['zentrova://posts/P/Q', null],
  ['https://other.example/posts/P', null],
])('the tolerant reading of %s is %j', (link, expected) => {
  expect(resolveIncomingLink(link)).toEqual(expected);
});
