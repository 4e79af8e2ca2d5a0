import { chooseFiles } from './fileDialog.web';
import { addBlob } from './fileStore.web';
import { croppedSize, withinLimit } from './imageChoice';
import type { ImagePicker, ImageRequest, PickedImage } from './ports';

export const imagePicker: ImagePicker = {
  // A browser has no such permission: its dialog hands over what the member chooses and no more.
  requestPermission: async () => true,
  async pick(request) {
    const chosen = await chooseFiles(['image/*'], request.multiple);
    if (!chosen) return null;
    const images: PickedImage[] = [];
    // One at a time, since a decoded photo is large.
    for (const file of withinLimit(chosen, request)) images.push(await copyOf(file, request));
    return images;
  },
};

/** Cropped around its middle and compressed. A PNG stays one, for what is transparent in it. */
async function copyOf(file: File, request: ImageRequest): Promise<PickedImage> {
  const picture = await createImageBitmap(file);
  const { width, height } = croppedSize(picture, request);
  const canvas = new OffscreenCanvas(width, height);
  const margin = (whole: number, kept: number) => Math.floor((whole - kept) / 2);
  canvas.getContext('2d')?.drawImage(picture, -margin(picture.width, width), -margin(picture.height, height));
  picture.close();
  const type = file.type === 'image/png' ? file.type : 'image/jpeg';
  const blob = await canvas.convertToBlob({ type, quality: request.quality });
  const fileName = type === file.type ? file.name : file.name.replace(/(\.[^.]*)?$/, '.jpg');
  const uri = await addBlob(fileName, blob, 'cache');
  return { uri, fileName, mimeType: type, fileSize: blob.size, width, height };
}
