import { File } from 'expo-file-system';
import {
  type ImagePickerAsset,
  launchImageLibraryAsync,
  requestMediaLibraryPermissionsAsync,
} from 'expo-image-picker';
import { Platform } from 'react-native';

import { withinLimit } from './imageChoice';
import type { ImagePicker } from './ports';

/**
 * Android's copy is a new PNG or JPEG, even where it's called ".webp". The package tells name, type and size of the
 * original.
 */
function factsOfCopy(picked: ImagePickerAsset): Omit<ImagePickerAsset, 'width' | 'height'> {
  if (Platform.OS !== 'android') return picked;
  const copy = new File(picked.uri);
  const isPng = copy.extension === '.png';
  const ending = isPng ? '.png' : '.jpg';
  if (!isPng) copy.rename(copy.name.replace(/\.\w+$/, ending));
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
    return withinLimit(result.assets, request).map((picked) => {
      const { uri, fileName, mimeType, fileSize } = factsOfCopy(picked);
      return {
        uri,
        fileName: fileName ?? undefined,
        mimeType: mimeType ?? undefined,
        fileSize: fileSize ?? undefined,
        width: picked.width,
        height: picked.height,
      };
    });
  },
};
