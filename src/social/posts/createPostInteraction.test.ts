/*
 * Drives the like and save toggles of one post against the sandbox, comparing the sentence that a
 * toggle answers, the snapshot it leaves and the requests it makes. `watchPost` signs in and
 * subscribes, since an interaction that nobody watches neither toggles nor accepts a read. Its
 * `routes` empties the log while reading it, so each call covers just the requests since the one
 * before.
 */
import { expect, test } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { createPostInteraction, LIKE, SAVE } from './createPostInteraction';

async function watchPost(kind = LIKE, title = '旧书店要关了') {
  const sandbox = connectSandbox();
  const { accounts, posts } = sandbox.world;
  const post = posts.titled(title);
  const reactions = kind === LIKE ? post.likes : post.saves;
  // Whatever the sandbox starts with, the member hasn't reacted yet, so the first toggle turns the
  // reaction on.
  reactions.by.delete(accounts.lin.id);
  const expired: string[] = [];
  const token = await sandbox.signIn();
  const interaction = createPostInteraction(kind, token, post.id, {
    request: apiRequest,
    onSessionExpired: () => expired.push('expired'),
  });
  const leave = interaction.subscribe(() => {});
  const routes = () => sandbox.log.splice(0).map(({ method }) => method);
  const toggle = (isBound = () => true) => interaction.toggle(isBound);
  return { ...sandbox, post, interaction, reactions, lin: accounts.lin.id, leave, routes, toggle, expired };
}

const like = 'POST /posts/{id}/like';

test('a like is sent between two reads, and taken back the same way', async () => {
  const { interaction, toggle, routes, reactions } = await watchPost();
  // The server's number is made up of the members in `by` and a plain number of others.
  const before = reactions.by.size + reactions.others;
  expect(await toggle()).toBe('已点赞');
  expect(interaction.getSnapshot()).toEqual({
    value: true,
    count: before + 1,
    busy: false,
    needsReview: false,
  });
  expect(routes()).toEqual(['GET', 'POST', 'GET']);
  expect(await toggle()).toBe('已取消点赞');
  expect(interaction.getSnapshot()).toMatchObject({ value: false, count: before });
});

test('nothing is sent when the server stands elsewhere than the member sees', async () => {
  const { toggle, routes, reactions, lin } = await watchPost();
  // No read has come before, so the value is still undefined. A server that already has the like
  // then gives the member what they wanted, and no POST is needed.
  reactions.by.add(lin);
  expect(await toggle()).toBe('当前已点赞，已核对');
  // The toggle above has left the value at true, so a server that now says false contradicts what
  // the member sees.
  reactions.by.delete(lin);
  expect(await toggle()).toBe('点赞状态已更新，请确认后再操作');
  expect(routes()).toEqual(['GET', 'GET']);
});

// Of these faults only the 404 settles that the like wasn't taken. In the last two rows an answer
// does arrive, but it doesn't fit what was asked, which leaves the outcome just as open.
test.each<[string, Fault, boolean]>([
  ['refused', { refuse: 404 }, false],
  ['answered with an error of the server', { refuse: 500 }, true],
  ['lost on its way', { lost: 'before' }, true],
  ['lost on its way back', { lost: 'after' }, true],
  ['answered with the state of before', { change: 'active', to: false }, true],
  ['answered without a count', { change: 'count', to: null }, true],
])('a like that was %s', async (_, fault, needsReview) => {
  const { interaction, toggle, faults, routes } = await watchPost();
  faults.once(like, fault);
  // Asks for some Chinese text and leaves the wording open.
  expect(await toggle()).toMatch(/\p{Script=Han}/u);
  expect(interaction.getSnapshot()).toMatchObject({ busy: false, needsReview });
  if (!needsReview) return;
  // Clears the requests of the first attempt, so that the single GET below belongs to the second.
  routes();
  // With a review pending, the toggle stops after its first read, and that read clears the mark.
  expect(await toggle()).toBe('已核对当前点赞状态，请确认后再操作');
  expect(routes()).toEqual(['GET']);
  expect(interaction.getSnapshot()).toMatchObject({ needsReview: false });
});

test('a refused session is reported once', async () => {
  const { toggle, faults, expired } = await watchPost();
  faults.once('GET /posts/{id}', { refuse: 401 });
  expect(await toggle()).toBe('登录已过期，请重新登录');
  expect(expired).toEqual(['expired']);
});

test('whoever leaves during the first read sends nothing more', async () => {
  const { interaction, toggle, routes, leave, faults } = await watchPost();
  // Keeps the read pending until `leave` aborts it.
  faults.once('GET /posts/{id}', { late: 60_000 });
  const running = toggle();
  expect(interaction.getSnapshot().busy).toBe(true);
  // A press during a running toggle is dropped, hence the single GET below.
  expect(await toggle()).toBeUndefined();
  leave();
  expect(await running).toBeUndefined();
  expect(routes()).toEqual(['GET']);
  // `toEqual` passes over undefined keys, so this also holds for the `value` and `count` that
  // leaving resets to undefined.
  expect(interaction.getSnapshot()).toEqual({ busy: false, needsReview: false });
});

test('a like whose screen went away after it was sent is left to the others to review', async () => {
  const { interaction, toggle, log } = await watchPost();
  // The screen counts as gone once the POST is in the log. Its answer is then ignored, but as a
  // watcher remains and nothing was aborted, the toggle still ends by asking for a review.
  expect(await toggle(() => !log.some(({ method }) => method === 'POST'))).toBeUndefined();
  expect(interaction.getSnapshot()).toMatchObject({ value: false, busy: false, needsReview: true });
});

test('of the posts that a screen has read, only one newer than the last toggle counts', async () => {
  const { interaction, toggle, post } = await watchPost();
  const read = { id: post.id, likedByMe: false, likeCount: 1 };
  // The revision is 0 here and 2 after the toggle, which raises it at its start and at its end. A
  // read noted at 0 is therefore too old.
  const before = interaction.getRevision();
  await toggle();
  interaction.accept(read, before);
  // This read and the next carry the current revision, so it's the foreign id and the negative
  // count that rule them out.
  interaction.accept({ ...read, id: 'another' }, interaction.getRevision());
  interaction.accept({ ...read, likeCount: -1 }, interaction.getRevision());
  expect(interaction.getSnapshot().value).toBe(true);
  interaction.accept(read, interaction.getRevision());
  expect(interaction.getSnapshot()).toMatchObject({ value: false, count: 1 });
});

test('without a number of saves in the post, the last answer counts', async () => {
  const { interaction, toggle, faults, reactions } = await watchPost(SAVE);
  const withoutCount: Fault = { change: 'saveCount', to: undefined };
  for (const message of ['已收藏', '已取消收藏']) {
    // Queued twice, for the read before the POST and the one after it. With both lacking the
    // number, the count shown at the end is the one from the POST's answer.
    faults.once('GET /posts/{id}', withoutCount);
    faults.once('GET /posts/{id}', withoutCount);
    expect(await toggle()).toBe(message);
    expect(interaction.getSnapshot().count).toBe(reactions.by.size + reactions.others);
  }
});
