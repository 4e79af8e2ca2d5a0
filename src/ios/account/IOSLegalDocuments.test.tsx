/*
 * Tests that a refused link is reported until the next try and that a double press opens a single
 * document.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { button, press } from '../../core/testing/hands';
import { openedUrls, setCanOpen } from '../../platform/links.node';
import { IOSLegalDocuments } from './IOSLegalDocuments';

test('a refusal shows until the next try, and two quick presses open one document', async () => {
  render(<IOSLegalDocuments webUrl="https://site.example//" />);
  setCanOpen(() => false);
  await press('查看完整隐私政策');
  screen.getByText('暂时无法打开协议，请检查网络后重试。');

  setCanOpen(() => true);
  // Both clicks come before React can render the buttons as disabled, so the operation itself has
  // to turn the second away.
  await act(async () => {
    button('查看完整用户协议').click();
    button('查看完整隐私政策').click();
  });
  expect(openedUrls).toEqual(['https://site.example/legal/terms']);
  expect(screen.queryByText(/暂时无法打开/)).toBeNull();
});
