import { getDocumentAsync } from 'expo-document-picker';
import { File, Paths } from 'expo-file-system';
import { copyAsync } from 'expo-file-system/legacy';

import { blankPlace } from './blankPlace';
import { deviceCrypto } from './deviceCrypto';
import { files } from './files';
import type { DocumentPicker, PickedDocument } from './ports';

/** Endings whose type has other names on some phones, after the common one. */
const TYPE_NAMES: Partial<Record<string, readonly string[]>> = {
  bmp: ['image/bmp', 'image/x-ms-bmp'],
  m4a: ['audio/mp4', 'audio/mpeg', 'audio/x-m4a'],
  m4v: ['video/x-m4v', 'video/mp4', 'video/m4v'],
  mov: ['video/quicktime', 'video/mp4'],
  wav: ['audio/wav', 'audio/x-wav'],
};

const namesOf = (type: string): readonly string[] =>
  Object.values(TYPE_NAMES).find((names) => names?.[0] === type) ?? [type];

function commonName(fileName: string, type: string): string {
  const names = TYPE_NAMES[fileName.replace(/^.*\./, '').toLowerCase()];
  return (names?.includes(type) && names[0]) || type;
}

/** More than the longest Exif. */
const START_BYTES = 128 * 1024;

/** Others can download most of what is picked here, and a photo tells where it was taken. */
function forgetPlace(copy: File): void {
  const handle = copy.open();
  try {
    const start = handle.readBytes(START_BYTES);
    if (!blankPlace(start)) return;
    handle.offset = 0;
    handle.writeBytes(start);
  } finally {
    handle.close();
  }
}

/** The package would copy on the thread that draws, which a long video freezes, and leave half a copy behind. */
async function copyToCache(picked: readonly PickedDocument[]): Promise<PickedDocument[]> {
  const copies: PickedDocument[] = [];
  try {
    for (const file of picked) {
      const copy = new File(Paths.cache, deviceCrypto.randomUuid() + (/\.\w+$/.exec(file.name)?.[0] ?? ''));
      copies.push({ ...file, uri: copy.uri });
      await new File(file.uri).copy(copy);
      // Of a stream, such as many a cloud's app gives, the package copies nothing, and tells nobody.
      if (!copy.size) await copyAsync({ from: file.uri, to: copy.uri });
      forgetPlace(copy);
    }
    return copies;
  } catch (failure) {
    await Promise.allSettled(copies.map(({ uri }) => files.remove(uri)));
    throw failure;
  }
}

export const documentPicker: DocumentPicker = {
  async pick(request) {
    // Android's picker refuses an empty filter.
    const type = request.types.length > 0 ? [...new Set(request.types.flatMap(namesOf))] : '*/*';
    const result = await getDocumentAsync({ type, multiple: request.multiple, copyToCacheDirectory: false });
    if (result.canceled) return { canceled: true };
    // What the provider doesn't tell comes as null, whatever the package's types say.
    const picked = result.assets.map(({ uri, name, mimeType, size }) => ({
      uri,
      name,
      mimeType: mimeType ? commonName(name, mimeType) : undefined,
      size: size ?? undefined,
    }));
    return { canceled: false, files: request.copyToCache ? await copyToCache(picked) : picked };
  },
};
