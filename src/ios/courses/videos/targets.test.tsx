/*
 * Checks the paged list and the lesson picker on their own, with plain props and no sandbox. The
 * first test turns and shrinks a list, the others choose a lesson and close the picker by changing
 * its props.
 */
import { render, screen } from '@testing-library/react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';

import { fill, isEnabled, press } from '../../../core/testing/hands';
import { IOSCourseBatchTargets } from './IOSCourseBatchTargets';
import { IOSCoursePagedList } from './IOSCoursePagedList';

test('a list turns its pages, and falls back to the last that it still has', async () => {
  const list = (length: number) => (
    <IOSCoursePagedList
      label="文件"
      items={Array.from({ length }, (_, index) => `第${index + 1}个`)}
      enabled
      itemKey={(name) => name}
      renderItem={(name, index) => <Text>{`${index}:${name}`}</Text>}
    />
  );
  const { rerender } = render(list(25));
  expect(isEnabled('上一页文件')).toBe(false);
  await press('下一页文件');
  await press('下一页文件');
  // With 25 entries in pages of ten, two presses lead to the third page, 21–25. The renderer gets
  // the index within the whole list, so the last entry has 24.
  screen.getByText('文件 21–25 / 25');
  screen.getByText('24:第25个');
  expect(isEnabled('下一页文件')).toBe(false);
  // Ten entries leave one page, so the list returns to it and drops the paging buttons.
  rerender(list(10));
  screen.getByText('文件 1–10 / 10');
  expect(screen.queryByText('下一页文件')).toBeNull();
});

const video = (id: string, more = {}) => ({
  id,
  title: id,
  type: 'video' as const,
  published: false,
  ...more,
});
const lessons = [
  video('已发布', { published: true }),
  video('有视频', { contentUrl: 'vod://1' }),
  video('Intro'),
  video('结语'),
  video('音频', { type: 'audio' }),
];
/**
 * File b aims at a lesson that already has a video, so it shows as unassigned. The target under
 * "removed" belongs to no listed file and leaves its lesson free.
 */
const given = {
  course: { chapters: [{ id: '1', title: '第一章', lessons }] },
  files: ['a', 'b'].map((name) => ({ fingerprint: name, fileName: `${name}.mp4` })),
  targets: { a: 'Intro', b: '有视频', removed: '结语' },
  enabled: true,
  isCurrent: () => true,
  onSelect: vi.fn(),
};

test('a file can be given an empty lesson that no other file in the list has', async () => {
  render(<IOSCourseBatchTargets {...given} />);
  screen.getByText('第一章 · 3. Intro');
  screen.getByText('尚未选择目标课时');
  await press('选择目标课时 2');
  screen.getByText('目标课时 1–2 / 2');
  expect(isEnabled('已用于其他文件 · Intro')).toBe(false);
  // Blanks around the search text and capitals make no difference.
  fill('搜索目标课时', ' iNTRO ');
  screen.getByText('目标课时 1–1 / 1');
  fill('搜索目标课时', '音频');
  screen.getByText('没有匹配的未发布空视频课时。');
  fill('搜索目标课时', '');
  await press('第一章 · 4. 结语');
  expect(given.onSelect.mock.calls).toEqual([['b', '结语']]);
  expect(screen.queryByText('取消选择')).toBeNull();
});

test.each([{ enabled: false }, { files: given.files.slice(0, 1) }])(
  '%j closes the picker for good',
  async (change) => {
    const { rerender } = render(<IOSCourseBatchTargets {...given} />);
    await press('选择目标课时 1');
    screen.getByLabelText('已选 · Intro');
    rerender(<IOSCourseBatchTargets {...given} {...change} />);
    // Putting the original props back must not reopen a picker that was closed by them.
    rerender(<IOSCourseBatchTargets {...given} />);
    expect(screen.queryByText('取消选择')).toBeNull();
  },
);
