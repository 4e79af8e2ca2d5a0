/*
 * Creates uniquely named CSV files in the cache directory and later clears away those that were
 * left there. A set of live URIs joins the two: a file enters it on creation and leaves it after
 * the removal attempt, and the clean-up refuses to run while the set holds anything.
 */
import { queued } from '../../core/journal/exclusive';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { files } from '../../platform/files';
import { untilRestart } from '../../platform/untilRestart';

/**
 * Decides what the clean-up may delete, so names made below must match it or their files would
 * stay behind.
 */
const OWN_NAME = /^ztv-members-(?:[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}|\d+)\.csv$/i;

/** Handed out and not removed yet: a share sheet may still be reading them. */
const liveFiles = untilRestart(new Set<string>());

function cacheDirectory(): string {
  const directory = files.cacheDirectory();
  if (!directory?.startsWith('file://') || !directory.endsWith('/')) throw new Error('本机导出目录不可用');
  return directory;
}

export type MemberExportFile = ReturnType<typeof memberExportFile>;

export function memberExportFile() {
  const name = `ztv-members-${createAndroidSecureUuid()}.csv`;
  if (!OWN_NAME.test(name)) throw new Error('无法准备成员导出文件');
  const uri = cacheDirectory() + name;
  liveFiles.add(uri);
  return {
    uri,
    write: (text: string) => files.writeText(uri, text),
    // `finally` releases the URI even if removal fails, so a later clean-up isn't blocked and can
    // try that file again.
    remove: () => files.remove(uri).finally(() => liveFiles.delete(uri)),
  };
}

/** Removes the phone numbers that an export left behind when the app died. */
export const cleanupMemberExportFiles = (): Promise<void> =>
  queued({ space: 'member export', key: 'clean-up' }, async () => {
    if (liveFiles.size > 0) throw new Error('原系统分享尚未结束，请稍后再试');
    const directory = cacheDirectory();
    for (const name of await files.list(directory)) {
      if (!OWN_NAME.test(name)) continue;
      const { exists, isDirectory } = await files.info(directory + name);
      if (exists && isDirectory) throw new Error('本机导出目录需要检查，请先清理缓存');
      if (exists) await files.remove(directory + name);
    }
  });
