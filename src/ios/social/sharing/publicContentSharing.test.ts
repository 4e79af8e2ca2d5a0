import { expect, test, vi } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { installNativeModule } from '../../../platform/nativeModules.web';
import { setOpenPaths } from '../../../platform/shutPaths.web';
import { cardOfContent, publicShareText } from './publicContentCard';
import { publicContentSharing, wechatPostSharing } from './publicContentSharing';
import { wechatNative } from './wechatNative';

const options = { scene: 'session', isCurrent: () => true } as const;

function connect({ isRich = true, installed = true } = {}) {
  const sandbox = connectSandbox();
  const sharePost = vi.fn(async (_card: unknown, requestId: string) => ({ requestId, status: 'accepted' }));
  const ready = { configured: true, sdkAvailable: true, installed, postSharingSupported: true };
  installNativeModule('ZTVWechat', {
    sharePost,
    configured: () => true,
    publicContentSharingSupported: () => isRich,
    capabilities: async () => ({ ...ready, publicContentSharingSupported: isRich }),
  });
  setOpenPaths(['wechatCardsEnabled']);
  const idOf = (type: string) =>
    sandbox.world.plaza.all.find(({ subjectType }) => subjectType === type)!.subjectId;
  return { ...sandbox, sharePost, idOf };
}

test('as shipped nothing is shared, and without the module nothing is paid', async () => {
  await expect(wechatNative.pay({}, 'a')).rejects.toThrow('当前安装包未启用微信原生支付');
  expect(await wechatNative.capabilities()).toMatchObject({ configured: false, paymentsEnabled: false });
  const { idOf } = connect();
  setOpenPaths([]);
  await expect(wechatPostSharing.share({ ...options, postId: idOf('post') })).rejects.toThrow(
    '当前版本暂不支持此内容的微信卡片，可使用系统分享',
  );
});

test.each([
  ['post', 'posts'],
  ['activity', 'activities'],
  ['course', 'courses'],
] as const)('a public %s goes to WeChat as a card', async (subjectType, segment) => {
  const { idOf, sharePost } = connect();
  const subjectId = idOf(subjectType);
  const result = await publicContentSharing.share({
    ...options,
    subjectType,
    subjectId: subjectId.toUpperCase(),
  });
  expect(result).toEqual({ status: 'accepted' });
  const url = `https://api.zentrova.example/${segment}/${subjectId}`;
  expect(sharePost.mock.calls[0]![0]).toMatchObject({ subjectType, subjectId, url, scene: 'session' });
});

test('an older module gets the card of a post only, and an answer to another request proves nothing', async () => {
  const { idOf, sharePost } = connect({ isRich: false });
  sharePost.mockResolvedValue({ requestId: 'other', status: 'accepted' });
  expect(await wechatPostSharing.share({ ...options, postId: idOf('post') })).toEqual({ status: 'unknown' });
  expect(Object.keys(sharePost.mock.calls[0]![0]!)).toEqual(['postId', 'title', 'url', 'scene']);
  expect(publicContentSharing.available('course')).toBe(false);
});

test('nothing goes to WeChat when it is missing, or the reader has left while the card was read', async () => {
  const postId = connect({ installed: false }).idOf('post');
  await expect(wechatPostSharing.share({ ...options, postId })).rejects.toThrow(
    '微信未安装或此分享方式尚未就绪',
  );
  const { log, sharePost } = connect();
  const result = await wechatPostSharing.share({ ...options, postId, isCurrent: () => log.length === 0 });
  expect([result.status, sharePost.mock.calls]).toEqual(['cancelled', []]);
});

const target = { subjectType: 'activity', subjectId: 'a' } as const;
const activity = { id: 'a', title: '夜跑', isListed: true, status: 'published', description: '' };

testReader('a card', (reply) => cardOfContent(reply, target), activity);

test.each([
  [{ isListed: false }, '这条内容暂不能公开分享，请刷新后查看'],
  [{ status: 'draft' }, '这条内容暂不能公开分享，请刷新后查看'],
  [{ id: 'A' }, '这条内容暂不能公开分享，请刷新后查看'],
  [{ title: '\0\x9f' }, '公开内容标题暂时无法确认，请刷新后重试'],
])('%j makes no card', (change, sentence) => {
  expect(() => cardOfContent({ ...activity, ...change }, target)).toThrow(sentence);
});

test.each([
  ['山'.repeat(200), 512, '山'.repeat(170)],
  [' a\ud83d\nb😀', 6, 'a b'],
  ['山', 0, ''],
])('a text is cut between characters (%#)', (text, bytes, cut) => {
  expect(publicShareText(text, bytes)).toBe(cut);
});
