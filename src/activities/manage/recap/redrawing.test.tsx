import { fireEvent, render, screen } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { expect, test, vi } from 'vitest';

import { press } from '../../../core/testing/hands';
import type * as Chrome from '../../../ui/pageChrome';
import { managedScene } from '../../testing/managedScene';
import { AndroidActivityRecapEditor } from './AndroidActivityRecapEditor';

const drawn = vi.hoisted(() => new Set<string>());
vi.mock('../../../ui/pageChrome', async (original) => {
  const chrome = await original<typeof Chrome>();
  function AndroidAuthoringField(props: ComponentProps<typeof chrome.AndroidAuthoringField>) {
    drawn.add(props.label);
    return <chrome.AndroidAuthoringField {...props} />;
  }
  return { ...chrome, AndroidAuthoringField };
});

test.each([
  ['回顾正文', []],
  ['回顾标题', []],
  ['媒体说明2', ['回顾标题', '媒体地址2', '封面地址2']],
])('a key pressed in %s reaches the preview and leaves the rest of the recap alone', async (label, also) => {
  render(<AndroidActivityRecapEditor {...managedScene('读书会两周年').scope} onBack={vi.fn()} />);
  const field = await screen.findByLabelText(label);
  await press('预览回顾');
  fireEvent.change(field, { target: { value: '重' } });

  drawn.clear();
  fireEvent.change(field, { target: { value: '重写一遍' } });
  await screen.findByText(/重写一遍$/, { ignore: 'textarea' });
  expect([...drawn]).toEqual([...also, label]);
});
