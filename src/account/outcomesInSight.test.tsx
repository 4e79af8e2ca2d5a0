import { render, screen } from '@testing-library/react';
import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../sandbox/faults';
import { ownView } from '../../sandbox/world/accounts';
import { type } from '../core/testing/hands';
import { connectSandbox } from '../core/testing/sandbox';
import type { User } from '../navigation/user';
import { AndroidBlockedUsersScreen } from './blocked/AndroidBlockedUsersScreen';
import { AndroidAccountDeletionScreen } from './deletion/AndroidAccountDeletionScreen';
import { FeedbackScreen } from './feedback/FeedbackScreen';
import { NotificationSettingsScreen } from './notificationSettings/NotificationSettingsScreen';
import { SecurityScreen } from './security/SecurityScreen';
import { pressFarBelow } from '../ui/testing/pressFarBelow';

interface Form {
  page: (member: { accountId: string; token: string; user: User; navigate: () => void }) => ReactElement;
  button: string;
  typed?: Record<string, string>;
  fault?: [route: string, fault: Fault];
  yes?: string;
  sentence: string;
  /** Where the page then is. */
  offset?: number;
}

const settings: Pick<Form, 'page' | 'button'> = {
  page: (member) => <NotificationSettingsScreen {...member} />,
  button: '允许系统通知',
};

test.each<Form>([
  { ...settings, sentence: '通知偏好已保存；关闭系统通知不影响站内动态。', offset: 900 },
  {
    ...settings,
    fault: ['PUT /me/notification-preferences', { lost: 'before' }],
    sentence: '网络连接不稳定，请检查网络后重试',
  },
  {
    page: (member) => <FeedbackScreen {...member} />,
    typed: { 标题: '图片打不开', 详细说明: '点开以后一直是空白。' },
    button: '提交平台受理',
    sentence: '反馈已提交，平台处理后会更新进度并发送站内消息。',
  },
  {
    page: (member) => <SecurityScreen {...member} onUserUpdated={vi.fn()} onLogout={vi.fn()} />,
    typed: { 当前密码: 'Cuowu-2026', '新密码至少10位，包含三类字符': 'Xinde-2027' },
    button: '更新密码',
    sentence: '密码校验未通过或登录已失效，请核对当前密码或重新登录。',
  },
  {
    page: (member) => <AndroidAccountDeletionScreen {...member} onLogout={vi.fn()} />,
    typed: { '输入 DELETE 确认注销': 'DELETE' },
    button: '核对身份并继续注销',
    fault: ['POST /me/account-deletion', { refuse: 409 }],
    yes: '确认注销',
    sentence: '注销条件尚未确认，请先核对未完成交易和社群管理交接，或联系平台。不会自动重发申请。',
  },
  {
    page: (member) => <AndroidBlockedUsersScreen {...member} />,
    button: '解除屏蔽',
    yes: '解除屏蔽',
    sentence: '已解除屏蔽。',
  },
])('$button is answered in sight: $sentence', async (form) => {
  const { signIn, world, faults } = connectSandbox();
  const { chen } = world.accounts;
  const member = { accountId: chen.id, token: await signIn(chen), user: ownView(chen), navigate: vi.fn() };
  render(form.page(member));
  await screen.findAllByText(form.button);
  for (const [placeholder, text] of Object.entries(form.typed ?? {})) type(placeholder, text);
  if (form.fault) faults.once(...form.fault);
  expect(await pressFarBelow(form.button, form.sentence, form.yes)).toBe(form.offset ?? 0);
});
