import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { webFrames } from '../../platform/webFrame.node';
import { HumanVerificationGate } from './HumanVerificationGate';
import type { HumanVerificationPurpose } from './verificationRequest';

let sandbox: ReturnType<typeof connectSandbox>;
beforeEach(() => {
  sandbox = connectSandbox();
  vi.useFakeTimers({ shouldAdvanceTime: true });
});
afterEach(() => vi.useRealTimers());

function Form(props: { purpose?: HumanVerificationPurpose; disabled?: boolean; reported: string[] }) {
  const { purpose = 'sms_login', disabled = false, reported } = props;
  const [token, setToken] = useState('');
  const [onChange] = useState(() => (next: string) => {
    reported.push(next);
    setToken(next);
  });
  return (
    <>
      <HumanVerificationGate value={token} onChange={onChange} purpose={purpose} disabled={disabled} />
      <button onClick={() => setToken('')}>发送</button>
    </>
  );
}

const START = '开始 ZTV 智能验证';
const DONE = '✓ ZTV 智能验证已完成';

async function openPage() {
  fireEvent.click(screen.getByText(START));
  await waitFor(() => expect(webFrames).toHaveLength(1));
  const { props } = webFrames[0]!;
  const nonce = new URL(props.baseUrl).searchParams.get('nonce')!;
  const purpose = new URL(props.baseUrl).searchParams.get('purpose')!;
  const common = { channel: 'ztv-android-human-verification', nonce, purpose };
  return {
    nonce,
    send: (message: object, url = props.baseUrl) =>
      act(() => props.onMessage({ data: JSON.stringify({ ...common, ...message }), url })),
  };
}

async function solve(page: Awaited<ReturnType<typeof openPage>>, expiresInSeconds = 300) {
  const grant = { verified: true, verificationToken: 'token-of-this-verification', expiresInSeconds };
  sandbox.world.verification.work.challengeCount = 0;
  const { token } = await sandbox.world.verification.createChallenge();
  const { token: ticket } = await sandbox.world.verification.redeem({ token: token!, solutions: [] });
  sandbox.faults.once('POST /auth/human-verification/verify', { answer: JSON.stringify(grant) });
  page.send({ type: 'ready' });
  page.send({ type: 'proof', ticket });
  const done = await screen.findByText(DONE);
  expect(done.closest('[aria-live]')).not.toBeNull();
  return grant.verificationToken;
}

test('the form gets a token, spends it, and can ask for another one', async () => {
  const reported: string[] = [];
  render(<Form reported={reported} />);
  const page = await openPage();
  expect(screen.queryByText(START)).toBeNull();
  expect(screen.getByText('正在加载 ZTV 智能验证…')).toBeTruthy();
  const token = await solve(page);
  expect(reported).toEqual(['', token]);
  expect(webFrames).toHaveLength(0);

  fireEvent.click(screen.getByText('发送'));
  expect(screen.getByText(START)).toBeTruthy();
  await act(() => vi.advanceTimersByTimeAsync(300_000));
  expect(reported).toEqual(['', token]);
  expect((await openPage()).nonce).not.toBe(page.nonce);
});

test.each([
  [300, 295],
  [4, 1],
])('a token for %i seconds is taken back after %i', async (seconds, held) => {
  const reported: string[] = [];
  render(<Form reported={reported} />);
  await solve(await openPage(), seconds);
  await act(() => vi.advanceTimersByTimeAsync(held * 1000 - 500));
  expect(screen.getByText(DONE)).toBeTruthy();
  await act(() => vi.advanceTimersByTimeAsync(500));
  expect(reported.at(-1)).toBe('');
  expect(screen.getByText(START)).toBeTruthy();
});

test('a failed attempt names its code and can be repeated on the same page address', async () => {
  render(<Form reported={[]} />);
  const first = await openPage();
  first.send({ type: 'ready' }, 'about:blank');
  expect(screen.getByText('安全验证未完成，请重试')).toBeTruthy();
  expect(screen.getByText('错误码：HV-A06/legacy-blank')).toBeTruthy();
  expect(webFrames).toHaveLength(0);

  fireEvent.click(screen.getByRole('button', { name: '重新加载验证' }));
  await waitFor(() => expect(webFrames).toHaveLength(1));
  expect(webFrames[0]!.props.baseUrl).toContain(first.nonce);
  expect(sandbox.log.map(({ route }) => route)).toEqual(Array(2).fill('GET /auth/human-verification/config'));
});

test('in a dark app the page is as dark', async () => {
  render(<Form reported={[]} />);
  await openPage();
  expect(webFrames[0]!.props.html).toContain('background: #06111D;');
});

test('another purpose closes the frame and takes the token back', async () => {
  const reported: string[] = [];
  const { rerender } = render(<Form reported={reported} />);
  await openPage();
  rerender(<Form reported={reported} purpose="password_recovery" />);
  expect(webFrames).toHaveLength(0);

  await solve(await openPage());
  rerender(<Form reported={reported} disabled />);
  expect(reported.at(-1)).toBe('');
  expect(screen.getByRole('button', { name: START })).toHaveProperty('disabled', true);
});
