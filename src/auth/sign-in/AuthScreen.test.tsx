import { act, fireEvent, render, screen } from '@testing-library/react';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { expect, test } from 'vitest';

import { button, isEnabled, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { announcements } from '../../platform/accessibility.node';
import { pressBack } from '../../platform/backButton.node';
import { openedUrls } from '../../platform/links.node';
import { AuthScreen, type AuthScreenProps } from './AuthScreen';

const AGREE_FIRST = '请先阅读并同意用户协议与隐私政策';

const page = (props?: Partial<AuthScreenProps>) => (
  <SafeAreaProvider initialMetrics={initialWindowMetrics}>
    <AuthScreen onAuthenticated={() => {}} {...props} />
  </SafeAreaProvider>
);

test('a press without agreement only reminds, and with it the form has to be complete', () => {
  const { log } = connectSandbox();
  render(page());
  fireEvent.click(button('获取验证码'));
  expect(announcements).toEqual([AGREE_FIRST]);
  expect(getComputedStyle(screen.getByText(AGREE_FIRST)).fontWeight).toBe('700');

  fireEvent.click(screen.getByRole('link'));
  expect(openedUrls).toEqual(['https://www.zentrova.example/legal/privacy']);
  fireEvent.click(screen.getByRole('checkbox'));
  expect(screen.queryByText(AGREE_FIRST)).toBeNull();
  type('请输入手机号', '13800000001');
  expect(isEnabled('获取验证码')).toBe(false);
  expect(log).toEqual([]);
});

test('what the session said stays until something newer is said', () => {
  const { rerender } = render(page());
  rerender(page({ initialMessage: '登录已失效，请重新验证后继续原操作' }));
  screen.getByText('登录已失效，请重新验证后继续原操作');
  fireEvent.click(screen.getByRole('tab', { name: 'Zentrova通行证登录' }));
  expect(screen.queryByText('登录已失效，请重新验证后继续原操作')).toBeNull();
});

test('the back button leads from password recovery to the password, with the phone number kept', () => {
  render(page());
  type('请输入手机号', '13800000001');
  fireEvent.click(screen.getByRole('tab', { name: 'Zentrova通行证登录' }));
  fireEvent.click(button('忘记密码？使用手机号重置'));
  expect(screen.getByLabelText<HTMLInputElement>('找回密码手机号').value).toBe('13800000001');
  act(() => {
    pressBack();
  });
  screen.getByPlaceholderText('登录密码');
  expect(pressBack()).toBe(false);
});
