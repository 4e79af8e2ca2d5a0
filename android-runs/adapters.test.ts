import { setTimeout as pause } from 'node:timers/promises';

import { expect, vi } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { PAGE_CHANNEL } from '../src/auth/verification/pageProtocol';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { createRoute } from '../src/navigation/routes';
import { emptyDisk } from './device';
import { type Phone, test } from './phone';

const PLAZA = '搜索内容、社群和用户';
const POST = '旧书店要关了';
const TOKEN_NOTE = '9dfbf34f5b44a738a4ea24bfd62ff8aae1ff7c6e6274f7c874c2d17f41f2b02a';

/** Says what the page in the web view says once a person has passed; that page doesn't run here. */
async function passVerification({ sandbox, findView, views }: Phone): Promise<void> {
  const { verification } = sandbox.world;
  verification.exchange = async (_ticket, purpose) => verification.issue(purpose);
  const { view } = await findView('RNCWebView');
  const { origin, searchParams } = new URL(Object(view.props.newSource).baseUrl);
  const sender = {
    channel: PAGE_CHANNEL,
    nonce: searchParams.get('nonce'),
    purpose: searchParams.get('purpose'),
  };
  for (const message of [{ type: 'ready' }, { type: 'proof', ticket: 'x'.repeat(20) }]) {
    views.send(view, 'topMessage', { url: origin, data: JSON.stringify({ ...sender, ...message }) });
  }
}

test('a member signs in through the web view, stays signed in, and is told when the key is lost', async ({
  start,
}) => {
  const phone = start({ as: null });
  const { sandbox, disk } = phone;
  await phone.type('手机号', sandbox.world.accounts.lin.phone);
  await phone.press('我已阅读并同意用户协议与隐私政策');
  await phone.press('开始 ZTV 智能验证');
  await passVerification(phone);
  await phone.find('✓ ZTV 智能验证已完成');
  await phone.press('获取验证码');
  await phone.press('登录并进入');
  await phone.find(PLAZA);
  phone.kill();
  // The note of the stored token, as installed phones know it.
  expect(disk.folders).toContain(`file:///data/files/written-keys/${TOKEN_NOTE}`);

  const restarted = start({ sandbox, disk, as: null });
  await restarted.find(PLAZA);
  restarted.kill();

  disk.vault.clear();
  const keyless = start({ sandbox, disk, as: null });
  await keyless.press('退出并重新登录');
  await keyless.find('手机号登录');
});

test('replies that an earlier version kept on the disk are gone', async ({ start }) => {
  const disk = emptyDisk();
  disk.folders.add('file:///data/cache/http-cache');
  await start({ disk }).find(PLAZA);
  expect([...disk.folders]).not.toContain('file:///data/cache/http-cache');
});

test('notifications of a member who signed out without a connection end at the next start', async ({
  start,
}) => {
  const disk = emptyDisk();
  disk.vault.set('zentrova_push_token_outdated_v1', 'yes');
  const phone = start({ disk, as: null });
  await expect.poll(() => phone.asked).toEqual(['invalidate the push token']);
});

test('a long reply is decoded in pieces, so that it never freezes the screen', async ({ start }) => {
  const phone = start();
  const { faults, world } = phone.sandbox;
  faults.once('GET /posts/{id}', { change: 'unread', to: '旧'.repeat(500_000) });
  const decode = vi.spyOn(phone.global.TextDecoder.prototype, 'decode');
  await phone.open({ screen: 'postDetail', entityId: world.posts.titled(POST).id });
  await phone.find('更多操作');
  const sizes = decode.mock.calls.map(([bytes]) => (bytes as Uint8Array | undefined)?.length ?? 0);
  decode.mockRestore();
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeGreaterThan(1_500_000);
  expect(Math.max(...sizes)).toBeLessThan(300_000);
});

test('a like reaches the server, and back closes a sheet, then the post, then the app', async ({ start }) => {
  const phone = start();
  const { id } = phone.sandbox.world.posts.titled(POST);
  await phone.open({ screen: 'postDetail', entityId: id });
  await phone.press(/^点赞/);
  expect(phone.sandbox.sent('POST /posts/{id}/like')).toMatchObject([{ path: `/posts/${id}/like` }]);
  expect(phone.shows(PLAZA)).toBe(false);

  await phone.press(/^分享/);
  await phone.find('朋友圈');
  await phone.back();
  await phone.find('更多操作');
  await phone.back();
  await phone.find(PLAZA);
  expect(phone.asked).toEqual([]);
  await phone.back();
  expect(phone.asked).toEqual(['exit']);
});

const link = (id: string) => `${PRODUCTION_WEB_ORIGIN}/posts/${id}`;
const notice = (id: string) => ({ screen: 'postDetail', entityId: id });

test.for([
  {
    by: 'link',
    launch: (id: string) => ({ launchUrl: link(id) }),
    tap: (phone: Phone, id: string) => phone.openLink(link(id)),
  },
  {
    by: 'notification',
    launch: (id: string) => ({ launchTap: notice(id) }),
    tap: (phone: Phone, id: string) => phone.tapNotification(notice(id)),
  },
])('a $by opens its post, when it starts the app and while it runs', async ({ launch, tap }, { start }) => {
  const sandbox = createSandbox();
  const { posts } = sandbox.world;
  const other = posts.titled('第一次参加读书会，我一句话都没说');
  const phone = start({ sandbox, ...launch(posts.titled(POST).id) });
  await phone.find('更多操作');
  await phone.find(POST);
  await tap(phone, other.id);
  await phone.find(other.title);
  expect(phone.shows(POST)).toBe(false);
});

test('an opened notification stays closed in the next window', async ({ start }) => {
  const phone = start();
  await phone.find(PLAZA);
  await phone.tapNotification(notice(phone.sandbox.world.posts.titled(POST).id));
  await phone.find('更多操作');
  await phone.renewWindow();
  await phone.find(PLAZA);
  expect(phone.shows('更多操作')).toBe(false);
});

test('the video of a recap goes on in its full screen, and the recap is there afterwards', async ({
  start,
}) => {
  const phone = start();
  await phone.open(createRoute('activityDetail', phone.sandbox.world.activities.titled('净山行动').id));
  await phone.press('查看活动回顾');
  await phone.press('查看回顾视频');
  await phone.openFullScreen();
  expect(phone.asked).not.toContain('pause');
  await phone.setAppState('active');
  expect(phone.shows('收起回顾视频')).toBe(true);

  await pause(2000);
  await phone.setAppState('background');
  expect(phone.asked).toContain('pause');
});

test('a lesson is previewed under capture protection, which is given back afterwards', async ({ start }) => {
  const sandbox = createSandbox();
  const phone = start({ sandbox });
  await phone.open(createRoute('courseManageDetail', sandbox.world.courses.titled('给朋友写一封长信').id));
  await phone.press('预览课程');
  await phone.press('预览已保存的从今天的天气写起');
  await phone.find('已保存课件预览');
  const capture = () => phone.asked.filter((wish) => wish.endsWith(' capture'));
  expect(capture()).toEqual(['prevent capture']);
  await phone.press('返回课程预览');
  await expect.poll(capture).toEqual(['prevent capture', 'allow capture']);
});
