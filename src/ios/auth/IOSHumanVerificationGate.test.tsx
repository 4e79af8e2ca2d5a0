import { act, fireEvent, render, screen } from '@testing-library/react';
import { JSDOM } from 'jsdom';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { HumanVerificationGateProps } from '../../auth/verification/HumanVerificationGate';
import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { setAppState } from '../../platform/appLifecycle.node';
import { verificationViews } from '../../platform/verificationView.node';
import { IOSHumanVerificationGate } from './IOSHumanVerificationGate';
import { ERROR, LAYOUT, READY, resolveIOSVerificationOrigin } from './verificationMessages';

const grant = { verificationToken: 't'.repeat(24), expiresInSeconds: 60 };
let form: { token: string; spend: () => void };

function Form(props: Partial<HumanVerificationGateProps>) {
  const [token, setToken] = useState('');
  form = { token, spend: () => act(() => setToken('')) };
  return (
    <IOSHumanVerificationGate
      value={token}
      onChange={(next) => setToken(next)}
      purpose="sms_login"
      disabled={false}
      {...props}
    />
  );
}

const view = () => verificationViews[0]!;
const wait = (ms: number) => act(() => void vi.advanceTimersByTime(ms));

function post(fields: object, { from = view(), suffix = '', length = 0 } = {}) {
  const { purpose, nonce } = Object.fromEntries(new URL(from.verificationURL).searchParams);
  act(() =>
    from.onMessage({
      url: from.verificationURL + suffix,
      data: JSON.stringify({ purpose, nonce, ...fields }).padEnd(length),
    }),
  );
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a token is held until shortly before it expires, and a new page then starts by itself', () => {
  render(<Form />);
  expect(view().takesTouches).toBe(false);
  post({ type: READY }, { length: 2048 });
  wait(20_000);
  expect(view().takesTouches).toBe(true);
  const first = view();
  post(grant);
  post({ type: ERROR }, { from: first });
  wait(54_999);
  screen.getByText('安全验证已通过');
  expect(form.token).toBe(grant.verificationToken);
  wait(1);
  expect(form.token).toBe('');
  expect(view().verificationURL).not.toBe(first.verificationURL);
});

test('a spent token starts a new page, and its timer withdraws no later one', () => {
  render(<Form />);
  post(grant);
  form.spend();
  post({ ...grant, expiresInSeconds: 300 });
  wait(60_000);
  expect(form.token).toBe(grant.verificationToken);
});

const INVALID = '安全验证返回数据无效，请重新验证';

test.each<[string, string, () => void]>([
  ['silence', '安全验证连接超时，请检查网络后重试', () => wait(15_000)],
  ['a failed load', '安全验证连接中断，请重新连接（N01）', () => act(() => view().onFailure())],
  ['the page’s error', '安全验证暂未完成，请重新验证（B01）', () => post({ type: ERROR })],
  ['another address', '安全验证来源无效，请重新验证', () => post(grant, { suffix: '#' })],
  ['another nonce', INVALID, () => post({ ...grant, nonce: 'n'.repeat(16) })],
  ['another purpose', INVALID, () => post({ ...grant, purpose: 'password_recovery' })],
  ['a key too many', INVALID, () => post({ ...grant, type: READY })],
  ['a long message', INVALID, () => post(grant, { length: 2049 })],
  ['a low page', INVALID, () => post({ type: LAYOUT, height: 63 })],
  ['a high page', INVALID, () => post({ type: LAYOUT, height: 301 })],
])('%s ends the attempt, and a tap starts another', (_, sentence, happen) => {
  render(<Form />);
  happen();
  expect(screen.getByRole('alert').textContent).toBe(sentence);
  expect([form.token, verificationViews]).toEqual(['', []]);
  fireEvent.click(screen.getByText('验证失败，点一下重试'));
  post(grant);
  expect(form.token).toBe(grant.verificationToken);
});

test('the token is withdrawn in the background, for another purpose, and when the gate is disabled', () => {
  const { rerender } = render(<Form />);
  post(grant);
  act(() => setAppState('background'));
  screen.getByText('返回应用后重新验证');
  expect(form.token).toBe('');
  act(() => setAppState('active'));
  post(grant);
  rerender(<Form purpose="password_recovery" />);
  expect(view().verificationURL).toContain('purpose=password_recovery');
  post(grant);
  rerender(<Form purpose="password_recovery" disabled />);
  screen.getByText('同意协议后即可开始验证');
  expect([form.token, verificationViews]).toEqual(['', []]);
});

test.each([
  ['its own page', (url: string) => url, [READY, LAYOUT]],
  ['another path', () => `${PRODUCTION_WEB_ORIGIN}/login`, []],
  ['another site', () => 'https://other.example/security-verification', []],
])('the bridge, run twice in %s', (_, address, types) => {
  render(<Form />);
  const { window: page } = new JSDOM('<div class="ztv-auth-card"></div>', {
    url: address(view().verificationURL),
    runScripts: 'outside-only',
  });
  const posted: { type: string }[] = [];
  page.webkit = { messageHandlers: { ztvSecurityVerification: { postMessage: posted.push.bind(posted) } } };
  page.eval(view().injectedScript);
  page.eval(view().injectedScript);
  expect(posted.map(({ type }) => type)).toEqual(types);
  posted.forEach((message) => post(message));
  expect(view().takesTouches).toBe(types.length > 0);
});

test.each(['https://other.example', `${PRODUCTION_WEB_ORIGIN}/path`, ''])(
  '"%s" is no origin to verify on',
  (origin) => {
    expect(resolveIOSVerificationOrigin(origin)).toBeNull();
  },
);
