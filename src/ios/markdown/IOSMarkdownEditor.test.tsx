import { render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';

import { fill, isEnabled, press } from '../../core/testing/hands';
import { Button } from '../../ui/widgets';
import { IOSMarkdownEditor } from './IOSMarkdownEditor';

function Form({ maxLength }: { maxLength?: number }) {
  const [value, onChange] = useState('');
  return (
    <>
      <IOSMarkdownEditor label="正文" placeholder="" testID="body" {...{ value, onChange, maxLength }} />
      <Button title="替换" onPress={() => onChange('别的')} />
    </>
  );
}
const text = () => screen.getByLabelText<HTMLTextAreaElement>('正文').value;

test('twenty steps can be undone, and typing ends what could be redone', async () => {
  render(<Form />);
  for (let length = 1; length <= 21; length += 1) fill('正文', '字'.repeat(length));
  for (let step = 0; step < 20; step += 1) await press('撤销');
  expect([text(), isEnabled('撤销')]).toEqual(['字', false]);
  await press('重做');
  expect(text()).toBe('字字');
  fill('正文', '新');
  expect(isEnabled('重做')).toBe(false);
});

test('a format that would be too long changes nothing', async () => {
  render(<Form maxLength={5} />);
  fill('正文', '诗');
  await press('粗体');
  await screen.findByText('内容不能超过 5 字');
  await press('引用');
  expect(text()).toBe('> 诗');
});

test('a link must be https, and a text from outside closes its panel and the history', async () => {
  render(<Form />);
  await press('链接');
  fill('网页链接地址', 'http://a.example');
  await press('插入链接');
  await screen.findByText('无法添加链接');
  fill('网页链接地址', ' https://a.example ');
  await press('插入链接');
  expect(text()).toBe('[链接文字](https://a.example)');
  await press('链接');
  await press('替换');
  expect([screen.queryByText('插入链接'), isEnabled('撤销')]).toEqual([null, false]);
});
