import { createHash } from 'node:crypto';

import { bundledAsset } from '../bundle';
import type { Device } from '../device';
import { expoModule, SharedObject } from './expoClasses';

const DIRECTORIES = { documentDirectory: 'file:///data/files/', cacheDirectory: 'file:///data/cache/' };

/** The folder of downloads, as the system's picker names what lies there. */
const DOWNLOADS = 'content://com.android.externalstorage.documents/document/primary%3ADownload%2F';
/** An app whose documents come as a stream, without a length. Android lets any app do so. */
const CLOUD = 'content://com.example.cloud.documents/document/';

/** What Android takes a file for, by its ending. Some names are its own, and differ from version to version. */
const TYPES: Record<string, string> = {
  bmp: 'image/x-ms-bmp',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  m4a: 'audio/mpeg',
  m4v: 'video/mp4',
  mov: 'video/mp4',
  mp3: 'audio/mpeg',
  mp4: 'video/mp4',
  pdf: 'application/pdf',
  png: 'image/png',
  wav: 'audio/x-wav',
  webp: 'image/webp',
};
/** A JPEG as far as its notes. The picker's package puts those of the original into its copy. */
function jpegOf(name: string): Buffer {
  const notes = Buffer.from(`Exif\0\0GPS 31.2304 121.4737`);
  const length = Buffer.from([0, notes.length + 2]);
  const [start, exif, scan] = [0xd8, 0xe1, 0xda].map((marker) => Buffer.from([0xff, marker]));
  return Buffer.concat([start!, exif!, length, notes, scan!, Buffer.from(`compressed ${name}`)]);
}

const typeByEnding = (name: string) => TYPES[name.replace(/^.*\./, '').toLowerCase()] ?? null;

interface PickerOptions {
  type: string[];
  multiple: boolean;
  copyToCacheDirectory: boolean;
}

/** Both of Expo's file systems on one disk, and the sheets for files, which the member closes unless given picks. */
export function fileModules(device: Device) {
  const { disk, engine, asked, faults, inSheet, later, sandbox, picks, photos, folder, keepingScreenOn } =
    device;
  const { files, folders } = disk;

  function bytesOf(uri: string): Uint8Array {
    const bytes = files.get(uri);
    if (!bytes) throw engine.error('No such file');
    return bytes;
  }

  /** Leaves half a file where the whole one doesn't fit. Only the app's own disk is ever full. */
  function store(uri: string, bytes: Uint8Array, { tells = true } = {}): void {
    const kept = bytes.subarray(0, uri.startsWith('file:') ? disk.free : undefined);
    files.set(uri, kept);
    if (kept.length < bytes.length && (tells || kept.length === 0))
      throw engine.error('No space left on device');
  }

  class Entry extends SharedObject {
    constructor(public uri: string) {
      super();
    }
    validatePath(): void {}
  }

  class FileSystemFile extends Entry {
    get exists() {
      return files.has(this.uri);
    }
    get size() {
      return files.get(this.uri)?.length ?? null;
    }
    get type() {
      return typeByEnding(this.uri);
    }
    bytes() {
      return later(() => engine.bytes(bytesOf(this.uri)))();
    }
    text() {
      return later(() => Buffer.from(bytesOf(this.uri)).toString())();
    }
    write(content: string | Uint8Array): void {
      // Bytes are handed to a file of the app's own in one go, and nobody asks how many of them it took.
      store(this.uri, Buffer.from(content), { tells: typeof content === 'string' });
    }
    /** As many bytes as the source says that it has. A stream says none, so it's empty, and nobody is told. */
    copy(to: FileSystemFile) {
      return later(() => store(to.uri, this.uri.startsWith(CLOUD) ? new Uint8Array() : bytesOf(this.uri)))();
    }
    open() {
      const { uri } = this;
      let offset = 0;
      return {
        set offset(position: number) {
          offset = position;
        },
        readBytes(length: number) {
          const bytes = bytesOf(uri).slice(offset, offset + length);
          offset += bytes.length;
          return engine.bytes(bytes);
        },
        writeBytes(bytes: Uint8Array) {
          const kept = Uint8Array.from(bytesOf(uri));
          kept.set(bytes, offset);
          files.set(uri, kept);
        },
        close() {},
      };
    }
    rename(name: string): void {
      const bytes = bytesOf(this.uri);
      files.delete(this.uri);
      this.uri = this.uri.replace(/[^/]+$/, name);
      files.set(this.uri, bytes);
    }
    delete(): void {
      files.delete(this.uri);
    }
  }

  class FileSystemUploadTask extends SharedObject {
    start(
      url: string,
      { uri }: Entry,
      { httpMethod, headers }: { httpMethod: string; headers: Record<string, string> },
    ) {
      return later(async () => {
        if (keepingScreenOn.size === 0) faults.add('A dark screen would end this upload');
        const body = new Uint8Array(bytesOf(uri));
        const reply = await sandbox.handle(new Request(url, { method: httpMethod, headers, body }));
        return { status: reply.status, headers: {}, body: await reply.text() };
      })();
    }
    cancel(): void {}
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

  /** A file whose type wasn't asked for is grey, and a tap does nothing. */
  const picked = inSheet(({ type, multiple, copyToCacheDirectory }: PickerOptions) => {
    if (copyToCacheDirectory) faults.add('The document picker copies on the thread that draws');
    const assets = picks?.flatMap(({ name, content }) => {
      const uri = (device.isCloud ? CLOUD : DOWNLOADS) + encodeURIComponent(name);
      files.set(uri, typeof content === 'string' ? Buffer.from(content) : content);
      const mimeType = typeByEnding(name) ?? 'application/octet-stream';
      const isOffered = type.includes('*/*') || type.includes(mimeType);
      return isOffered ? { uri, name, mimeType, size: bytesOf(uri).length } : [];
    });
    if (!assets?.length) return { canceled: true, assets: null };
    return { canceled: false, assets: multiple ? assets : assets.slice(0, 1) };
  });
  /** Each is compressed anew, as a PNG or JPEG. Name, type and size are told of the original. */
  const copied = inSheet(() => ({
    canceled: false,
    assets: photos?.map(({ name, mimeType, size }, index) => {
      const ending = /(?:png|gif|bmp|webp)$/.exec(mimeType)?.[0] ?? 'jpeg';
      const uri = `${DIRECTORIES.cacheDirectory}ImagePicker/${index}.${ending}`;
      store(uri, ending === 'png' ? Buffer.from(name) : jpegOf(name));
      return { uri, fileName: name, mimeType, fileSize: size, width: 4000, height: 3000 };
    }),
  }));
  const closed = inSheet(() => ({ canceled: true, assets: null }));
  async function pickDirectoryAsync() {
    const uri = await inSheet(() => folder)();
    if (uri) return { uri };
    throw Object.assign(engine.error('The picker was cancelled'), { code: 'ERR_PICKER_CANCELLED' });
  }
  const unpacked = later((_resource: string, hash: string, type: string) => {
    const uri = `${DIRECTORIES.cacheDirectory}ExponentAsset-${hash}.${type}`;
    files.set(uri, bundledAsset(hash));
    return uri;
  });
  return {
    FileSystem: expoModule({
      ...DIRECTORIES,
      FileSystemFile,
      FileSystemDirectory,
      FileSystemUploadTask,
      pickDirectoryAsync,
    }),
    ExpoAsset: expoModule({ downloadAsync: unpacked }),
    ExponentFileSystem: expoModule({
      ...DIRECTORIES,
      getInfoAsync: later(infoOf),
      makeDirectoryAsync: later((uri: string) => void folders.add(uri)),
      deleteAsync: later((uri: string) => folders.delete(uri) || files.delete(uri)),
      copyAsync: later(({ from, to }: { from: string; to: string }) => store(to, bytesOf(from))),
    }),
    ExpoDocumentPicker: expoModule({ getDocumentAsync: picks ? picked : closed }),
    ExponentImagePicker: expoModule({ launchImageLibraryAsync: photos ? copied : closed }),
    ExpoKeepAwake: expoModule({
      activate: later((tag: string) => void keepingScreenOn.add(tag)),
      deactivate: later((tag: string) => void keepingScreenOn.delete(tag)),
    }),
    ExpoMediaLibrary: expoModule({
      requestPermissionsAsync: later((writeOnly: boolean) => ({ granted: writeOnly })),
      saveToLibraryAsync: later(
        (uri: string) => void asked.push(`album ${Buffer.from(bytesOf(uri)).toString('base64')}`),
      ),
    }),
    ExpoSharing: expoModule({ shareAsync: inSheet((uri: string) => void asked.push(`share ${uri}`)) }),
  };
}
