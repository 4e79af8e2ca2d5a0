import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { press } from '../../core/testing/hands';
import { openedUrls, setCanOpen } from '../../platform/links.node';
import { IOSMarkdownPreview } from './IOSMarkdownPreview';

test('only a safe link can be pressed, and a failure to open it shows until the next try', async () => {
  render(<IOSMarkdownPreview source={'- [路线](https://a.cn/1)\n[别点](javascript:alert)'} />);
  const link = screen.getByRole('link');
  expect(link.getAttribute('aria-label')).toBe('路线，打开外部链接');
  setCanOpen(() => false);
  await press(link);
  expect(screen.getByRole('alert').textContent).toBe('暂时无法打开链接，请检查网络后重试');
  setCanOpen(() => true);
  await press(link);
  expect([...openedUrls]).toEqual(['https://a.cn/1']);
  expect(screen.queryByRole('alert')).toBeNull();
});
