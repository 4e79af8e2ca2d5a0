import { ensure } from '../../../core/ensure';
import { isUuidText } from '../../../core/ids';
import { deviceCrypto } from '../../../platform/deviceCrypto';
import { files } from '../../../platform/files';
import { untilRestart } from '../../../platform/untilRestart';

export interface ActivityExportFile {
  uri: string;
  write: (text: string) => Promise<void>;
  /** Ends the reservation, even when the file can't be deleted. */
  remove: () => Promise<void>;
}

const reserved = untilRestart(new Set<string>());
/** The cleanups that are waiting or running. */
const cleanups = untilRestart(new Set<Promise<void>>());

const isExportName = (name: string) => isUuidText(/^ztv-activity-(.+)\.csv$/i.exec(name)?.[1]);

function cacheRoot(): string {
  const root = files.cacheDirectory();
  ensure(root !== null && root.startsWith('file://') && root.endsWith('/'), '本机导出目录不可用');
  return root;
}

async function removeLeftovers(): Promise<void> {
  ensure(reserved.size === 0, '原系统分享尚未结束，请稍后再试');
  const root = cacheRoot();
  for (const name of (await files.list(root)).filter(isExportName)) {
    ensure(!(await files.info(root + name)).isDirectory, '本机导出目录需要检查，请先清理缓存');
    await files.remove(root + name);
  }
}

/** Deletes what an interrupted export has left in the cache, since it holds names and phone numbers. */
export function cleanupActivityExportFiles(): Promise<void> {
  const cleanup = Promise.allSettled(cleanups).then(removeLeftovers);
  cleanups.add(cleanup);
  return cleanup.finally(() => cleanups.delete(cleanup));
}

/** The whole app holds one file at a time, and no cleanup deletes it meanwhile. */
export function reserveActivityExportFile(): ActivityExportFile {
  ensure(reserved.size === 0 && cleanups.size === 0, '原导出文件正在处理，请稍后重试');
  const name = `ztv-activity-${deviceCrypto.randomUuid()}.csv`;
  ensure(isExportName(name), '无法准备活动导出文件');
  const uri = cacheRoot() + name;
  reserved.add(uri);
  return {
    uri,
    write: (text) => files.writeText(uri, text),
    remove: () => files.remove(uri).finally(() => reserved.delete(uri)),
  };
}
