import { act, render, screen, waitFor } from '@testing-library/react';
import { Pressable, Text } from 'react-native';
import { expect, test, vi } from 'vitest';

import type { Sandbox } from '../../../sandbox/sandbox';
import { apiRequest } from '../../core/api';
import { press } from '../../core/testing/hands';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { openedUrls, setCanOpen } from '../../platform/links.node';
import { readAttachmentGrant } from './attachments/createAttachmentOpener';
import { notifyIOSBookmarkChange, subscribeIOSBookmarkChange } from './bookmarkChanges';
import { IOSPostRelatedResources } from './IOSPostRelatedResources';
import { retainSocialSavedCount } from './socialCounts';
import { postPath, readSocialPost } from './socialPost';
import { SocialPostDetail, type SocialPostDetailProps } from './SocialPostDetail';

const BOOKS = '整理了读书会两年来读过的二十三本书';
const GRANT = 'GET /posts/{id}/paid-attachments/{fileId}';
const UNAVAILABLE = '附件暂时无法打开，请检查网络或权限后重试';

async function show(title: string, more: Partial<SocialPostDetailProps> = {}) {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const { id } = sandbox.world.posts.titled(title);
  const post = readSocialPost(await apiRequest(postPath(id), {}, token), id);
  const presses = { onLike: vi.fn(), onSave: vi.fn(), onComment: vi.fn(), onShare: vi.fn() };
  const props = { ...presses, post, token, busy: false, onAccessRevoked: vi.fn(), ...more };
  const view = render(<SocialPostDetail {...props} />);
  return { ...sandbox, ...view, props };
}

const openFile = () => press(screen.getAllByText('打开付费附件')[0]!);

test('a locked post shows its price and nothing of its paid part', async () => {
  await show('一个人走山，我会提前做的七件事');
  screen.getByText(/钻石 · 付费正文$/);
  screen.getByText('付费附件需解锁后查看');
  expect(screen.queryByText('打开付费附件')).toBeNull();
});

test("the caller's own paid piece replaces price and protected body, and the paid files follow it", async () => {
  const { props, rerender, container } = await show(BOOKS);
  const { protectedBody } = props.post.paidContent!;
  expect(container.textContent).toContain(`600 钻石 · 已解锁${protectedBody}`);
  rerender(<SocialPostDetail {...props} paidAccess={<Text>解锁处</Text>} />);
  expect(container.textContent).toContain(`${props.post.body}解锁处推荐顺序.txt`);
});

test('a file that has passed its checks is handed to the system', async () => {
  await show(BOOKS);
  const cards = screen.getAllByRole('button', { name: '打开付费附件' });
  expect(cards.map((card) => card.getAttribute('aria-disabled'))).toEqual([null, 'true', 'true']);
  await openFile();
  await waitFor(() => expect([...openedUrls]).toEqual([expect.stringContaining('/paid-files/')]));
});

const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();

test.each<[string, (faults: Sandbox['faults']) => void, number]>([
  [
    '附件链接已过期，请重新点按获取',
    (faults) => faults.once(GRANT, { change: 'expiresAt', to: inSeconds(90) }),
    0,
  ],
  [UNAVAILABLE, (faults) => faults.once(GRANT, { change: 'downloadUrl', to: 'http://a.cn/1' }), 0],
  [UNAVAILABLE, (faults) => faults.once('GET /posts/{id}', { change: 'paidContent.unlocked', to: false }), 1],
  ['当前账号没有访问此附件的权限', (faults) => faults.once(GRANT, { refuse: 403 }), 1],
  ['登录已失效，请重新登录后打开附件', (faults) => faults.once(GRANT, { refuse: 401 }), 1],
  ['系统暂不支持打开此文件，请换用支持该格式的应用', () => setCanOpen(() => false), 0],
])('%s (%#)', async (sentence, disturb, revocations) => {
  const expired = watchSessionExpiry();
  const { faults, props } = await show(BOOKS);
  disturb(faults);
  await openFile();
  await screen.findByText(sentence);
  screen.getByText('重试打开附件');
  expect(props.onAccessRevoked).toHaveBeenCalledTimes(revocations);
  expect(expired).toHaveBeenCalledTimes(sentence.startsWith('登录') ? 1 : 0);
  expect([...openedUrls]).toEqual([]);
});

test('a new record of the post cancels the opening of a file', async () => {
  const { faults, sent, props, rerender } = await show(BOOKS);
  const answer = faults.hold(GRANT);
  await openFile();
  await waitFor(() => expect(sent(GRANT)).toHaveLength(1));
  rerender(<SocialPostDetail {...props} post={{ ...props.post }} />);
  answer();
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect([...openedUrls]).toEqual([]);
  expect(screen.queryByText('正在核验附件…')).toBeNull();
});

test('only a related record with a proper id gets a link, and its press stays there', async () => {
  const activityId = 'AAAAAAAA-0000-0000-0000-000000000000';
  const [onOpen, onCard] = [vi.fn(), vi.fn()];
  render(
    <Pressable onPress={onCard}>
      <IOSPostRelatedResources value={{ courseId: '../1', activityId }} disabled={false} onOpen={onOpen} />
    </Pressable>,
  );
  await press(screen.getByRole('button'));
  expect([onOpen.mock.calls, onCard.mock.calls]).toEqual([[['activityDetail', activityId]], []]);
});

test('the last number of saves is kept only where a reply leaves it out', () => {
  const kept = [retainSocialSavedCount({}, 7), retainSocialSavedCount({ saveCount: null }, 7)];
  expect([...kept, retainSocialSavedCount({}, -1)]).toEqual([{ saveCount: 7 }, { saveCount: null }, {}]);
});

test('a bookmark change reaches the listeners of that session and post, until they leave', () => {
  const notify = vi.fn();
  const leave = subscribeIOSBookmarkChange('t', 'p', notify);
  notifyIOSBookmarkChange('other', 'p');
  notifyIOSBookmarkChange('t', 'p');
  leave();
  notifyIOSBookmarkChange('t', 'p');
  expect(notify).toHaveBeenCalledOnce();
});

const bare = { id: 'p', author: { id: 'u', nickname: '林' } };
const full = {
  ...bare,
  title: '题',
  likeCount: 1,
  commentCount: 1,
  saveCount: 1,
  attachments: [{ publicUrl: '/files/a.png' }, { publicUrl: 'https://a.cn/b.pdf', kind: 'file' }, {}],
  paidContent: { unlocked: true, protectedBody: '文', diamondAmount: 6, priceMinor: 6 },
};

test("a picture's path is completed, and a document is no picture", () => {
  expect(readSocialPost(full, 'p').pictures).toEqual(['https://api.zentrova.example/files/a.png']);
});

testReader('a post', (reply) => readSocialPost(reply, 'p'), full, bare, { ...bare, paidContent: {} });
testReader('a grant', (reply) => readAttachmentGrant(reply, 0), {
  downloadUrl: 'https://a.cn/1',
  expiresAt: '1970-01-01T00:00:30Z',
});
