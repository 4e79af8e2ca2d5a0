import { addFile, typeByName } from './files.node';
import { croppedSize, withinLimit } from './imageChoice';
import { onNewPhone, phoneLog } from './newPhone.node';
import type { ImagePicker, ImageRequest, PickedImage } from './ports';
import { createVisits } from './sheetVisits.node';

export interface ChosenPicture {
  name: string;
  /** Kept as it is: nothing is cropped or compressed here. */
  content: Uint8Array;
  width: number;
  height: number;
  /** What the picker reports in place of the truth. */
  reported?: Partial<PickedImage>;
}

const visits = createVisits<readonly ChosenPicture[] | 'cancel'>('image picker');
let permitted = true;

/** What the member does in the next image picker that opens. */
export const willPickPictures = visits.plan;

/** Whether the member lets the app see the photos; yes at first. */
export const setPhotoPermission = (granted: boolean): void => void (permitted = granted);

/** What each picker was opened with, oldest first. */
export const imageRequests = phoneLog<ImageRequest>();

export const imagePicker: ImagePicker = {
  requestPermission: async () => permitted,
  async pick(request) {
    imageRequests.push(request);
    const chosen = await visits.next();
    if (chosen === 'cancel') return null;
    return withinLimit(chosen, request).map((picture) => ({
      uri: addFile(picture.name, picture.content),
      fileName: picture.name,
      mimeType: typeByName(picture.name),
      fileSize: picture.content.length,
      ...croppedSize(picture, request),
      ...picture.reported,
    }));
  },
};

onNewPhone(() => setPhotoPermission(true));
