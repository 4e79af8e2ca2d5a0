import { randomBytes } from 'node:crypto';

import { isKeyOf, isSafeInteger } from '../../src/core/json';
import { refuse } from '../route';
import type { Announced } from '../world/storage';

interface PictureRules {
  folder: string;
  /** The types that are taken, each with the ending of its files. */
  endings: Record<string, string>;
  maxBytes: number;
}

/** The picture that a request announces, under a fresh key in the folder. */
export function announcedPicture(body: Record<string, unknown>, rules: PictureRules): Announced {
  const { mimeType, byteSize } = body;
  if (!isKeyOf(rules.endings, mimeType) || !isSafeInteger(byteSize, 1, rules.maxBytes)) {
    throw refuse(400, 'VALIDATION_ERROR', '图片格式或大小不符合要求');
  }
  const objectKey = `${rules.folder}/${randomBytes(8).toString('hex')}.${rules.endings[mimeType]}`;
  return { objectKey, mimeType, byteSize };
}
