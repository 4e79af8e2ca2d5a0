import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { apiRequest } from '../core/api';
import { accessContextPath } from '../core/session/memberAccess';
import { press, type } from '../core/testing/hands';
import { connectSandbox } from '../core/testing/sandbox';
import type { AccessContext } from '../navigation/access';
import { createMemoryStore, setSecureStore } from '../platform/secureStore.node';
import type * as Chrome from '../ui/pageChrome';
import type * as Checks from '../ui/widgets/Checkbox';
import { PublishScreen } from './PublishScreen';

const drawn = vi.hoisted((): string[] => []);
vi.mock('../ui/pageChrome', async (original) => {
  const chrome = await original<typeof Chrome>();
  function AndroidEditorButton(props: Chrome.AndroidEditorButtonProps) {
    drawn.push(props.title);
    return <chrome.AndroidEditorButton {...props} />;
  }
  return { ...chrome, AndroidEditorButton };
});
vi.mock('../ui/widgets/Checkbox', async (original) => {
  const checks = await original<typeof Checks>();
  function Checkbox(props: Checks.CheckboxProps) {
    drawn.push(props.label);
    return <checks.Checkbox {...props} />;
  }
  return { Checkbox };
});

test.each([
  { field: '标题', steps: [], still: /设置为付费图文|投稿广场|选择图片/ },
  { field: '活动主题', steps: ['活动', '添加票种', '添加报名字段'], still: /票种\d|字段\d|\d\d:\d\d/ },
  { field: '通知标题', steps: ['通知'], still: /全体/ },
])('a key pressed in $field leaves the rest of its form alone', async ({ field, steps, still }) => {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const token = await sandbox.signIn();
  const read = () =>
    apiRequest(accessContextPath(communities.reading.id), {}, token) as Promise<AccessContext>;
  const given = { accountId: accounts.lin.id, token, access: await read(), navigate: vi.fn() };
  await act(async () => render(<PublishScreen {...given} onRefreshAccess={read} />));
  for (const step of steps) await press(await screen.findByText(step));
  await screen.findByPlaceholderText(field);
  expect(drawn.join()).toMatch(still);

  drawn.length = 0;
  type(field, '读');
  expect(screen.getByPlaceholderText(field)).toHaveProperty('value', '读');
  expect(drawn.filter((name) => still.test(name))).toEqual([]);
});
