import { createHash } from 'node:crypto';

import { bundledAsset } from '../bundle';
import type { Device } from '../device';
import { expoModule, SharedObject } from './expoClasses';

const DIRECTORIES = { documentDirectory: 'file:///data/files/', cacheDirectory: 'file:///data/cache/' };

/** Both of Expo's file systems on one disk, and the sheets for files, which the member closes unless given picks. */
export function fileModules({ disk: { files, folders }, engine, asked, later, picks, folder }: Device) {
  function bytesOf(uri: string): Uint8Array {
    const bytes = files.get(uri);
    if (!bytes) throw engine.error('No such file');
    return bytes;
  }

  class Entry extends SharedObject {
    constructor(readonly uri: string) {
      super();
    }
    validatePath(): void {}
  }

  class FileSystemFile extends Entry {
    get exists() {
      return files.has(this.uri);
    }
    get size() {
      return bytesOf(this.uri).length;
    }
    bytes() {
      return later(() => engine.bytes(bytesOf(this.uri)))();
    }
    text() {
      return later(() => Buffer.from(bytesOf(this.uri)).toString())();
    }
    write(content: string | Uint8Array): void {
      files.set(this.uri, Buffer.from(content));
    }
    delete(): void {
      files.delete(this.uri);
    }
  }

  class FileSystemDirectory extends Entry {
    get exists() {
      return folders.has(this.uri) || Object.values(DIRECTORIES).includes(this.uri);
    }
    createFile(name: string) {
      const uri = this.uri.replace(/\/?$/, `/${name}`);
      files.set(uri, new Uint8Array());
      return { uri };
    }
    listAsRecords() {
      const isInside = (uri: string) => uri.replace(/[^/]+$/, '') === this.uri.replace(/\/?$/, '/');
      return [...files.keys(), ...folders]
        .filter(isInside)
        .map((uri) => ({ uri, isDirectory: folders.has(uri) }));
    }
  }

  function infoOf(uri: string, { md5 = false } = {}) {
    const exists = folders.has(uri) || files.has(uri);
    return md5 && exists ? { exists, md5: createHash('md5').update(bytesOf(uri)).digest('hex') } : { exists };
  }

  const picked = later(() => ({
    canceled: false,
    assets: picks?.map(({ name, content }, index) => {
      const uri = `${DIRECTORIES.cacheDirectory}picked-${index}`;
      files.set(uri, Buffer.from(content));
      return { uri, name, mimeType: null, size: bytesOf(uri).length };
    }),
  }));
  const closed = later(() => ({ canceled: true, assets: null }));
  async function pickDirectoryAsync() {
    const uri = await later(() => folder)();
    if (uri) return { uri };
    throw Object.assign(engine.error('The picker was cancelled'), { code: 'ERR_PICKER_CANCELLED' });
  }
  const unpacked = later((_resource: string, hash: string, type: string) => {
    const uri = `${DIRECTORIES.cacheDirectory}ExponentAsset-${hash}.${type}`;
    files.set(uri, bundledAsset(hash));
    return uri;
  });
  return {
    FileSystem: expoModule({ ...DIRECTORIES, FileSystemFile, FileSystemDirectory, pickDirectoryAsync }),
    ExpoAsset: expoModule({ downloadAsync: unpacked }),
    ExponentFileSystem: expoModule({
      ...DIRECTORIES,
      getInfoAsync: later(infoOf),
      makeDirectoryAsync: later((uri: string) => void folders.add(uri)),
      deleteAsync: later((uri: string) => folders.delete(uri) || files.delete(uri)),
    }),
    ExpoDocumentPicker: expoModule({ getDocumentAsync: picks ? picked : closed }),
    ExponentImagePicker: expoModule({ launchImageLibraryAsync: closed }),
    ExpoMediaLibrary: expoModule({
      requestPermissionsAsync: later((writeOnly: boolean) => ({ granted: writeOnly })),
      saveToLibraryAsync: later(
        (uri: string) => void asked.push(`album ${Buffer.from(bytesOf(uri)).toString('base64')}`),
      ),
    }),
    ExpoSharing: expoModule({ shareAsync: later((uri: string) => void asked.push(`share ${uri}`)) }),
  };
}
