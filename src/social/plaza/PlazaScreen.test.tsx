import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { answer, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { SceneLayer } from '../../navigation/SceneLayer';
import { openDialog } from '../../platform/dialogs';
import { AndroidPostDetailEntry } from '../posts/AndroidPostDetailEntry';
import { PlazaScreen } from './PlazaScreen';

/** The plaza with one post of the reader's own community and one course of another. */
async function openPlaza(capabilities: string[] = []) {
  const sandbox = connectSandbox();
  const { accounts, communities, courses, plaza, posts } = sandbox.world;
  const post = posts.titled('旧书店要关了');
  const course = courses.titled('把页面做快');
  post.likes.by.delete(accounts.lin.id);
  const [first, second] = plaza.all;
  plaza.all.splice(
    0,
    plaza.all.length,
    { ...first!, subjectType: 'post', subjectId: post.id },
    { ...second!, subjectType: 'course', subjectId: course.id },
  );

  const { id, name } = communities.reading;
  const community = { communityId: id, name, membershipRole: 'member', capabilities };
  const access: AccessContext = {
    userId: accounts.lin.id,
    contextVersion: '1',
    currentCommunity: { ...community, status: 'active' },
    communities: [community],
  };
  const navigate = vi.fn();
  const token = await sandbox.signIn();
  render(<PlazaScreen token={token} access={access} navigate={navigate} />);
  await screen.findByText(post.title);
  const cards = screen.getAllByTestId('plaza-card').map((card) => within(card));
  const shell = { accountId: accounts.lin.id, token, access, navigate };
  return { ...sandbox, shell, navigate, post, course, postCard: cards[0]!, courseCard: cards[1]! };
}

test('each part of a card leads to its own place', async () => {
  const { navigate, post, course, postCard, courseCard } = await openPlaza();
  await press(postCard.getByText(post.title));
  await press(postCard.getByLabelText('查看作者 温爷爷'));
  await press(postCard.getByText('查看社群'));
  await press(postCard.getByLabelText(/^评论/));
  courseCard.getByText('¥149.00');
  await press(courseCard.getByText('加入社群'));
  await press(courseCard.getByLabelText(/^点赞/));
  expect(navigate.mock.calls).toEqual([
    ['postDetail', post.id],
    ['author', post.authorId],
    ['community', post.communityId],
    ['postDetail', post.id],
    ['community', course.communityId],
    ['courseDetail', course.id],
  ]);
});

test('the badges explain themselves without opening the card', async () => {
  const { navigate, postCard } = await openPlaza();
  await press(postCard.getByLabelText(/^社群「城南读书会」 · 官方认证/));
  expect(openDialog()).toMatchObject({
    title: '身份与认证说明',
    message: expect.stringContaining(
      '社群「城南读书会」 · 官方认证\n由Zentrova平台认证推荐，不代表政府资质。',
    ),
  });
  pressDialogButton('知道了');
  expect(navigate).not.toHaveBeenCalled();
});

test('a like is sent once however often it is pressed, and its outcome is told for a while', async () => {
  const { sent, postCard } = await openPlaza();
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const like = postCard.getByLabelText(/^点赞/);
  fireEvent.click(like);
  fireEvent.click(like);
  await screen.findByText('已点赞');
  postCard.getByLabelText(/^取消点赞/);
  expect(sent('POST')).toHaveLength(1);
  expect(postCard.getByLabelText('分享').getAttribute('aria-disabled')).toBe('true');
  act(() => void vi.advanceTimersByTime(5000));
  expect(screen.queryByText('已点赞')).toBeNull();
});

test('the post of an author whom the member blocks is gone at once, and nothing is read again', async () => {
  const { shell, post, sent } = await openPlaza();
  const { unmount } = render(<AndroidPostDetailEntry {...shell} postId={post.id} />);
  await press('更多操作');
  await press('屏蔽该作者');
  await answer('确认屏蔽');
  await waitFor(() => expect(shell.navigate).toHaveBeenCalledWith('plaza'));
  unmount();
  expect(screen.getAllByTestId('plaza-card')).toHaveLength(1);
  expect(screen.queryByText(post.title)).toBeNull();
  expect(sent('GET /plaza')).toHaveLength(1);
});

test('the share sheet keeps its presses to itself', async () => {
  const { navigate, postCard } = await openPlaza();
  await press(postCard.getByLabelText('分享'));
  await press('微信分享');
  await press(screen.getByRole('button', { name: '微信好友' }));
  screen.getByText('微信分享暂不可用，请稍后再试。');
  expect(navigate).not.toHaveBeenCalled();
});

test.each([
  [[], 'true'],
  [['activity.create'], null],
])('with the rights %j the way to publishing is open or not', async (capabilities, disabled) => {
  await openPlaza(capabilities);
  expect(screen.getByRole('button', { name: '发布' }).getAttribute('aria-disabled')).toBe(disabled);
});

test('the plaza is read once, as soon as someone looks at it', async () => {
  const { sent, signIn } = connectSandbox();
  const token = await signIn();
  const tab = (visible: boolean) => (
    <SceneLayer visible={visible}>
      <PlazaScreen token={token} access={null} navigate={() => {}} />
    </SceneLayer>
  );
  const reads = () => sent('GET /plaza').length;

  const { rerender } = render(tab(false));
  await act(async () => {});
  expect(reads()).toBe(0);
  rerender(tab(true));
  await screen.findAllByTestId('plaza-card');
  rerender(tab(false));
  rerender(tab(true));
  await act(async () => {});
  expect(reads()).toBe(1);
});
