import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { AndroidPublishPreviewImage } from './AndroidPublishPreviewImage';

const shown = vi.hoisted((): { onLoad: () => void; onError: () => void }[] => []);
vi.mock('react-native', async (original) => ({
  ...(await original<object>()),
  Image: (props: (typeof shown)[number]) => void shown.push(props),
}));

test('a picture that failed loads afresh, and a late event of the failed attempt means nothing', async () => {
  await act(async () =>
    render(<AndroidPublishPreviewImage uri="https://cdn.example.com/a.png" fileName="a.png" />),
  );
  const first = shown.at(-1)!;
  act(first.onError);
  await press('重试预览：a.png');
  act(first.onLoad);
  expect(screen.queryByText('图片加载中…')).not.toBeNull();
  act(shown.at(-1)!.onLoad);
  expect(screen.queryByText(/图片加载中|无法预览/)).toBeNull();
});
