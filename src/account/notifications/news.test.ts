import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { readNotification } from './notification';

function connect() {
  const { world } = connectSandbox();
  const { lin, chen, zhou } = world.accounts;
  const post = (as: typeof lin, path: string, body: object) =>
    apiRequest(path, { method: 'POST', body: JSON.stringify(body) }, world.sessions.open(as));
  const latestOf = ({ id }: typeof lin) => readNotification({ ...world.notifications.of(id)[0]! });
  return { world, lin, chen, zhou, post, latestOf };
}

test('a comment tells the author, unless it is their own', async () => {
  const { world, chen, zhou, post, latestOf } = connect();
  const { id } = world.posts.titled('一碗面的时间');
  await post(zhou, `/posts/${id}/comments`, { body: '补一句' });
  expect(world.notifications.of(zhou.id)).toEqual([]);
  await post(chen, `/posts/${id}/comments`, { body: '看饿了' });
  expect(latestOf(zhou)).toMatchObject({
    title: '陈知远 评论了你的内容',
    readAt: null,
    action: { route: { screen: 'postDetail', entityId: id } },
  });
});

test('an application tells the managers, and its approval the applicant', async () => {
  const { world, chen, zhou, post, latestOf } = connect();
  const { id } = world.communities.hiking;
  await post(zhou, `/communities/${id}/join-applications`, { agreementAccepted: true });
  expect(latestOf(chen)).toMatchObject({ title: '有新的加入申请', action: { route: { screen: 'account' } } });
  const application = world.joinApplications.at(-1)!;
  await post(chen, `/communities/${id}/join-applications/${application.id}/review`, { decision: 'approved' });
  expect(latestOf(zhou)).toMatchObject({
    title: '加入申请已通过',
    action: { route: { screen: 'community', entityId: id } },
  });
});

test.each([
  ['approved', '社群已通过审核'],
  ['rejected', '社群未通过审核'],
] as const)('a community that is %s tells its founder', async (verdict, title) => {
  const { world, zhou, post, latestOf } = connect();
  await post(zhou, '/communities', { name: '夜跑团', description: '', joinFeeMinor: 0 });
  world.later.decide('community review', verdict);
  const route = { screen: 'community', entityId: world.communities.all.at(-1)?.id };
  expect(latestOf(zhou)).toMatchObject({ title, action: { route } });
});
