import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { takesTouches } from '../core/testing/hands';
import { dialogs } from '../platform/dialogs';
import { DialogHost } from './DialogHost';

const leave = {
  title: '有未保存的内容',
  message: '离开会放弃当前未保存的编辑。可先返回编辑并保存草稿。',
  buttons: [
    { text: '继续编辑', style: 'cancel' as const },
    { text: '放弃并离开', style: 'destructive' as const },
  ],
};
// A modal takes part once it has its role.
const shown = () => screen.findByRole('dialog');
const pressBack = () => fireEvent.keyUp(document, { key: 'Escape' });

test('asks one question after the other and answers with the pressed button', async () => {
  render(<DialogHost />);
  const first = dialogs.show({ ...leave, dismissible: true });
  const choices = ['身份证', '护照', '港澳通行证', '台胞证', '取消'].map((text) => ({ text }));
  const second = dialogs.show({ title: '负责人证件类型', dismissible: true, buttons: choices });

  const dialog = await screen.findByRole('alertdialog', { name: leave.title });
  expect(dialog.textContent).toContain(leave.message);
  expect(screen.queryByText('护照')).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: '放弃并离开' }));
  expect(await first).toBe(1);

  fireEvent.click(await screen.findByRole('button', { name: '取消' }));
  expect(await second).toBe(4);
  expect(screen.queryByRole('alertdialog')).toBeNull();
});

test('a second tap or press on back answers no question that has just appeared', async () => {
  render(<DialogHost />);
  const questions = ['甲', '乙'].map((text) =>
    dialogs.show({ title: text, dismissible: true, buttons: [{ text }] }),
  );
  for (const [at, name] of ['甲', '乙'].entries()) {
    await shown();
    expect(takesTouches(name)).toBe(false);
    pressBack();
    await waitFor(() => expect(takesTouches(name)).toBe(true));
    fireEvent.click(screen.getByRole('button', { name }));
    expect(await questions[at]).toBe(0);
  }
});

test('the same question asked twice has to be answered once', async () => {
  render(<DialogHost />);
  const [first, second] = [1, 2].map(() => dialogs.show({ ...leave, dismissible: true }));
  fireEvent.click(await screen.findByRole('button', { name: '放弃并离开' }));
  expect([await first, await second]).toEqual([null, 1]);
  expect(screen.queryByRole('alertdialog')).toBeNull();
});

test('is dismissed by back or a tap outside only where that is allowed', async () => {
  render(<DialogHost />);
  const outside = () => screen.getByRole('alertdialog').nextElementSibling as Element;

  const byBack = dialogs.show({ ...leave, dismissible: true });
  await shown();
  await waitFor(() => expect(takesTouches('继续编辑')).toBe(true));
  pressBack();
  expect(await byBack).toBeNull();

  const byTap = dialogs.show({ ...leave, dismissible: true });
  await shown();
  fireEvent.click(outside());
  expect(await byTap).toBeNull();

  const firm = dialogs.show({ ...leave, dismissible: false });
  await shown();
  pressBack();
  fireEvent.click(outside());
  fireEvent.click(screen.getByRole('button', { name: '继续编辑' }));
  expect(await firm).toBe(0);
});
