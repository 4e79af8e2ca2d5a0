import { launchImageLibraryAsync, requestMediaLibraryPermissionsAsync } from 'expo-image-picker';
import { Platform } from 'react-native';

import { withinLimit } from './imageChoice';
import type { ImagePicker } from './ports';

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
    return withinLimit(result.assets, request).map(
      ({ uri, fileName, mimeType, fileSize, width, height }) => ({
        uri,
        fileName: fileName ?? undefined,
        mimeType: mimeType ?? undefined,
        fileSize: fileSize ?? undefined,
        width,
        height,
      }),
    );
  },
};
