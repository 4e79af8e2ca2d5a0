import { File } from 'expo-file-system';
import {
  type ImagePickerAsset,
  launchImageLibraryAsync,
  requestMediaLibraryPermissionsAsync,
} from 'expo-image-picker';
import { Platform } from 'react-native';

import { files } from './files';
import { joinChunks } from './httpBody';
import { withinLimit } from './imageChoice';
import type { ImagePicker, PickedImage } from './ports';

const NOTES = 0xe1;
const PICTURE = 0xda;

/** A JPEG without its Exif, which tells where a photo was taken. */
function withoutNotes(jpeg: Uint8Array): Uint8Array<ArrayBuffer> {
  const kept = [jpeg.subarray(0, 2)];
  let at = 2;
  for (let end = at; jpeg[at] === 0xff && jpeg[at + 1] !== PICTURE; at = end) {
    end = at + 2 + jpeg[at + 2]! * 256 + jpeg[at + 3]!;
    if (jpeg[at + 1] !== NOTES) kept.push(jpeg.subarray(at, end));
  }
  return joinChunks([...kept, jpeg.subarray(at)]);
}

/**
 * Android's copy is a new PNG or JPEG, even where it's called ".webp". The package tells name, type and size of the
 * original, and puts its Exif into the copy.
 */
async function factsOfCopy(picked: ImagePickerAsset): Promise<Omit<ImagePickerAsset, 'width' | 'height'>> {
  if (Platform.OS !== 'android') return picked;
  const copy = new File(picked.uri);
  const isPng = copy.extension === '.png';
  const ending = isPng ? '.png' : '.jpg';
  if (!isPng) {
    copy.rename(copy.name.replace(/\.\w+$/, ending));
    await files.writeBytes(copy.uri, withoutNotes(await copy.bytes()));
  }
  return {
    uri: copy.uri,
    fileName: picked.fileName?.replace(/(\.[^.]*)?$/, ending),
    mimeType: isPng ? 'image/png' : 'image/jpeg',
    fileSize: copy.size,
  };
}

export const imagePicker: ImagePicker = {
  // Android's picker needs no permission. Up to Android 12 the package would ask for all of the storage, which
  // this app doesn't declare, and so be refused every time.
  requestPermission: async () =>
    Platform.OS === 'android' || (await requestMediaLibraryPermissionsAsync()).granted,
  async pick(request) {
    const { multiple, limit, quality, cropAspect } = request;
    const result = await launchImageLibraryAsync({
      mediaTypes: ['images'],
      allowsMultipleSelection: multiple,
      selectionLimit: limit,
      quality,
      allowsEditing: !multiple && cropAspect !== undefined,
      aspect: cropAspect,
    });
    if (result.canceled) return null;
    // The picker of an older phone knows no limit.
    const images: PickedImage[] = [];
    for (const picked of withinLimit(result.assets, request)) {
      const { uri, fileName, mimeType, fileSize } = await factsOfCopy(picked);
      images.push({
        uri,
        fileName: fileName ?? undefined,
        mimeType: mimeType ?? undefined,
        fileSize: fileSize ?? undefined,
        width: picked.width,
        height: picked.height,
      });
    }
    return images;
  },
};
