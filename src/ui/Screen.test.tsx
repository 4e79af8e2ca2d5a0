import { render, screen } from '@testing-library/react';
import { Text } from 'react-native';
import { expect, test } from 'vitest';

import { Screen } from './Screen';
import { androidVirtualizedRows } from './virtualList/androidVirtualizedRows';

test('a page without pull to refresh says that it is loading, one with it only turns its spinner', () => {
  const { rerender } = render(<Screen refreshing />);
  expect(screen.getByTestId('screen-loading-indicator').textContent).toBe('内容加载中');
  rerender(<Screen refreshing onRefresh={() => {}} />);
  expect(screen.queryByTestId('screen-loading-indicator')).toBeNull();
});

test('groups are opened into rows whose keys stay when rows before them come and go', () => {
  const page = (items: string[]) =>
    androidVirtualizedRows([
      <Text key="title">标题</Text>,
      items.map((item) => <Text key={item}>{item}</Text>),
      <>
        <Text>甲</Text>
        {null}
        <Text>乙</Text>
      </>,
    ]).map((row) => (typeof row === 'object' ? row.key : row));
  const short = page(['1', '2']);
  const long = page(['0', '1', '2']);
  expect(new Set(long).size).toBe(6);
  expect(long.filter((key) => short.includes(key))).toEqual(short);
});
