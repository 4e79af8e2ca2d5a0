import type { ImageRequest } from './ports';

/** As many of the chosen pictures as the request allows. */
export function withinLimit<T>(chosen: readonly T[], { multiple, limit }: ImageRequest): T[] {
  return chosen.slice(0, multiple ? limit || undefined : 1);
}

/** The size of the largest part of a picture that has the shape asked for. */
export function croppedSize({ width, height }: { width: number; height: number }, request: ImageRequest) {
  if (request.multiple || !request.cropAspect) return { width, height };
  const ratio = request.cropAspect[0] / request.cropAspect[1];
  return {
    width: Math.min(width, Math.ceil(height * ratio)),
    height: Math.min(height, Math.ceil(width / ratio)),
  };
}
