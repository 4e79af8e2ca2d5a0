/*
 * Tests the post form through its screen: uploads that fail and are retried, paid documents,
 * drafts and timeouts. Each test signs in an author and picks a document through withDocument,
 * then plants faults on named routes and reads the status lines. Requests are counted by route,
 * which shows whether a file was really sent again.
 */
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { answer, leaveAndReturn, press, type } from '../../../../core/testing/hands';
import { signedInAuthor } from '../../../../ios/testing/signedInAuthor';
import { willPickFiles } from '../../../../platform/documentPicker.node';
import { PostFormBench } from './PostFormBench.web';

const INIT = 'POST /communities/{id}/attachments/init';
const PUT = 'PUT /{...key}';
const COMPLETE = 'POST /attachments/{id}/complete';
const SAVED = '图文草稿已保存在本机，尚未上传或发布';
const handout = { name: '讲义.pdf', content: '%PDF-1.7' };
const sees = (text: string | RegExp) => screen.findByText(text);
/**
 * The handout's content is 8 bytes long, about 0.000008 MiB, so its size reads 0.00 in each status
 * line.
 */
const status = (text: string) => sees(`0.00 MiB · ${text}`);

/**
 * Any noun but the default first switches on the paid part, because its attachment button isn't
 * there before. The picker's answer must be set before the button is pressed. Waiting for the
 * status line means the file is in the form when a test goes on.
 */
async function withDocument(noun = '文档') {
  const author = await signedInAuthor();
  render(<PostFormBench {...author.inputs} />);
  if (noun !== '文档') await press('添加钻石付费正文');
  willPickFiles([handout]);
  await press(`添加${noun}`);
  await status('已选择，等待上传');
  return author;
}

// Each row gives the route, its fault, the message, the retry button's label and the total of PUT
// requests. A fault at init stops before any transfer, so the retry makes 1. A refused PUT counts
// too, which makes 2, and so does a missing object, since the file must go up again. An unknown
// status leaves the upload valid, so only the check is repeated and the count stays 1.
test.each([
  [
    INIT,
    { change: 'upload.uploadUrl', to: 'http://a.example/' },
    '文档上传地址不安全，已停止上传',
    '重试上传',
    1,
  ],
  [INIT, { change: 'upload.expiresAt', to: 'soon' }, '上传授权已过期，请重试', '重试上传', 1],
  [PUT, { refuse: 403 }, '文档上传失败，请检查网络后重试', '重试上传', 2],
  [COMPLETE, { refuse: 409, code: 'OBJECT_MISSING' }, '上传文件已失效，请重新上传', '重试上传', 2],
  [COMPLETE, { change: 'status', to: 'unheard-of' }, '安全检测中，请稍后重新校验', '重新校验文档', 1],
])(
  '%s with %o is told, and the next try sends only what is missing',
  async (route, fault, told, retry, puts) => {
    const { faults, sent } = await withDocument();
    faults.once(route, fault);
    await press('上传文档');
    await status(told);
    await press(retry);
    await status('安全检测已通过');
    expect(sent(PUT)).toHaveLength(puts);
  },
);

// Two refusals come first, a grant that carries a public URL and a community without private
// attachments, and no PUT may have happened after both. The last retry has no fault and goes
// through, which shows that the document was kept.
test('a paid document is never sent under a public grant, or where the community may not sell it', async () => {
  const { faults, sent } = await withDocument('付费附件');
  faults.once(INIT, { change: 'attachment.publicUrl', to: 'https://a.example/a.pdf' });
  await press('上传付费附件');
  await sees(/操作结果还没确认/);
  faults.once('GET /posts/paid-capabilities', { change: 'privateAttachmentsEnabled', to: false });
  await press('重试付费附件');
  await status('当前社群暂未开放付费附件，已停止本次处理，当前输入已保留');
  expect(sent(PUT)).toEqual([]);
  await press('重试付费附件');
  await status('安全检测已通过');
});

test('a pick that is too large adds nothing, and a trip to the background pauses a scan', async () => {
  const { faults } = await withDocument();
  // Nine more files on top of the one already picked would make 10, over the limit of 9.
  willPickFiles(Array.from({ length: 9 }, () => handout));
  await press('添加文档');
  await sees('图片与文档合计最多 9 个，请减少选择');
  // Holding the answer keeps the scan open while the app goes to the background. Once released, it
  // must not count as a pass: the status says paused.
  const release = faults.hold(COMPLETE);
  await press('上传文档');
  await status('正在安全检测…');
  await leaveAndReturn();
  await act(async () => release());
  await status('已暂停，请返回后重试');
  await sees('重新校验文档');
});

test('a draft comes back with its documents to be verified, and a yes is void once the form has changed', async () => {
  const { inputs } = await withDocument();
  const titleIs = (text: string) => screen.findByDisplayValue(text);
  type('title', '初稿');
  await press('上传文档');
  await status('安全检测已通过');
  await press('保存草稿');
  await sees(SAVED);
  // Saving over a stored draft asks first. The title changes again before the yes, so nothing is
  // overwritten, and the restore below still finds the first title.
  type('title', '二稿');
  await press('保存草稿');
  type('title', '三稿');
  await answer('确认');

  // Unmounting drops the form's state, so what comes back can only be from the stored draft.
  cleanup();
  render(<PostFormBench {...inputs} />);
  await press('恢复草稿');
  await titleIs('初稿');
  await status('草稿附件需重新校验后才能发布');
  await press('更多草稿操作');
  await answer('删除本机草稿');
  await answer('确认');
  await sees('本机图文草稿已删除，当前输入和提交记录仍保留');
  await titleIs('初稿');
  await waitFor(() => expect(screen.queryByLabelText('更多草稿操作')).toBeNull());
});

test('a transfer is given up after two minutes and no sooner, and can be tried again', async () => {
  const { faults, sent } = await withDocument();
  // Only the timeout functions are faked, and they also move along with real time, so that the
  // waits of the testing library still come to an end.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const release = faults.hold(PUT);
  await press('上传文档');
  // The request must be out before the clock is moved, or its time limit might not be running yet.
  await waitFor(() => expect(sent(PUT)).toHaveLength(1));
  // 110 seconds is still within the limit, and the next 10 bring it to 120. The gap leaves room
  // for the real time that passes in between.
  await act(() => vi.advanceTimersByTimeAsync(110_000));
  await sees('取消上传');
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(screen.queryByText('取消上传')).toBeNull();
  await status('文档上传超时，请检查网络后重试');
  // The held answer now arrives after the timeout and must not lead on to the completion request.
  await act(async () => release());
  expect(sent(COMPLETE)).toEqual([]);
  await press('重试上传');
  await status('安全检测已通过');
});
