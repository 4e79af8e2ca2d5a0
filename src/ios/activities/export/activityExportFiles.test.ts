/*
 * Tests that reserving an export file and cleaning up shut each other out, and that a cleanup
 * spares whatever isn't an export file. The checks look at what is really left in the cache
 * directory of the Node file implementation.
 */
import { mkdirSync } from 'node:fs';

import { expect, test, vi } from 'vitest';

import { files, pathOf } from '../../../platform/files.node';
import { cleanupActivityExportFiles, reserveActivityExportFile } from './activityExportFiles';

const root = files.cacheDirectory()!;
const LEFTOVER = `${root}ZTV-activity-0a1b2c3d-0000-4000-8000-00000000abcd.csv`;

test('a cleanup deletes only export files, and nothing is reserved meanwhile', async () => {
  await files.writeText(LEFTOVER, '周');
  await files.writeText(`${root}ztv-activity-notes.csv`, '');
  // Not awaited yet, so the reservation below meets a cleanup that is still running.
  const cleanup = cleanupActivityExportFiles();
  expect(reserveActivityExportFile).toThrow('原导出文件正在处理，请稍后重试');
  await cleanup;
  expect(await files.list(root)).toEqual(['ztv-activity-notes.csv']);
});

test('a held file is safe from cleanups, and is given up even when it cannot be deleted', async () => {
  const file = reserveActivityExportFile();
  await file.write('周');
  expect(reserveActivityExportFile).toThrow('原导出文件正在处理，请稍后重试');
  await expect(cleanupActivityExportFiles()).rejects.toThrow('原系统分享尚未结束，请稍后再试');
  // Fails only once, so the cleanup at the end can delete the file for real. That it isn't refused
  // shows that the failed `remove` gave up the hold.
  vi.spyOn(files, 'remove').mockRejectedValueOnce(new Error('busy'));
  await expect(file.remove()).rejects.toThrow('busy');
  expect((await files.info(file.uri)).exists).toBe(true);
  await cleanupActivityExportFiles();
  expect((await files.info(file.uri)).exists).toBe(false);
});

test('a directory with the name of an export is left alone', async () => {
  // The name fits an export, so only the kind of entry can stop the cleanup.
  mkdirSync(pathOf(LEFTOVER));
  await expect(cleanupActivityExportFiles()).rejects.toThrow('本机导出目录需要检查，请先清理缓存');
});
