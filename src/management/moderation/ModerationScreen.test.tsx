import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { pressFarBelow } from '../../ui/testing/pressFarBelow';
import { connectManager } from '../testing/connectManager';
import { ModerationScreen } from './ModerationScreen';

test('a moderator stays among the reports once one is handled, and is shown why one is not', async () => {
  const { scope, faults } = await connectManager();
  render(<ModerationScreen {...scope} navigate={vi.fn()} />);
  await screen.findAllByText('驳回举报');
  expect(await pressFarBelow('驳回举报', '举报已处理', '确认')).toBe(900);
  faults.once('POST /reports/{id}/review', { refuse: 500 });
  const unsure = '操作结果还没确认，请刷新查看原记录，先不要重复提交';
  expect(await pressFarBelow('驳回举报', unsure, '确认')).toBe(0);
});
