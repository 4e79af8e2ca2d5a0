import { randomBytes } from 'node:crypto';

import { FILES, VIDEOS } from '../storage/buckets';
import { collectContent, type Content } from '../storage/content';
import { addToWorld } from '../world';
import { timeText } from './time';

const LIFETIME_MS = 15 * 60_000;

interface ObjectFacts {
  objectKey: string;
  mimeType: string;
  /** Anyone may read a public object at its `publicUrl`. The others need a `link`. */
  isPublic?: boolean;
}

/** What the client has announced. The storage refuses other bytes, as far as these facts can tell. */
export interface Announced extends ObjectFacts {
  byteSize: number;
  md5?: string;
  sha256?: string;
}

export type StoredObject = ObjectFacts & Content;

export interface Permit {
  expiresAt: number;
  announced: Announced;
}

declare module '../world' {
  interface World {
    /** The cloud's object storage, to which the phone sends files past the platform's server. */
    storage: ReturnType<typeof createStorage>;
  }
}

addToWorld('storage', ({ now }) => createStorage(now));

function createStorage(now: () => number) {
  const objects = new Map<string, StoredObject>();
  const signedUploads = new Map<string, Permit & { headers: Record<string, string> }>();
  const signedLinks = new Map<string, { expiresAt: number; objectKey: string }>();
  const accessKeys = new Map<string, Permit & { secret: string; securityToken: string }>();

  function store({ objectKey, mimeType, isPublic }: ObjectFacts, content: Content): void {
    objects.get(objectKey)?.discard();
    objects.set(objectKey, { objectKey, mimeType, isPublic, ...content });
  }

  return {
    /** Allows an upload, and answers the `upload` of a grant. The PUT must carry the type and `moreHeaders`. */
    grant(announced: Announced, moreHeaders: Record<string, string> = {}) {
      const { objectKey, mimeType } = announced;
      const headers = { 'content-type': mimeType, ...moreHeaders };
      const { signature, url, expiresAt } = sign(objectKey, now());
      signedUploads.set(signature, { announced, headers, expiresAt });
      return { method: 'PUT', uploadUrl: url, headers, objectKey, expiresAt: timeText(expiresAt) };
    },

    /** Allows the upload of a video, and answers the `credentials` with which the phone signs it. */
    grantVideo(announced: Announced) {
      const [id, secret, securityToken] = [`STS.${randomText(12)}`, randomText(22), randomText(120)];
      const expiresAt = now() + LIFETIME_MS;
      accessKeys.set(id, { announced, secret, securityToken, expiresAt });
      return {
        uploadAddress: encoded({
          Endpoint: VIDEOS.endpoint,
          Bucket: VIDEOS.name,
          FileName: announced.objectKey,
        }),
        uploadAuth: encoded({
          AccessKeyId: id,
          AccessKeySecret: secret,
          SecurityToken: securityToken,
          Expiration: timeText(expiresAt),
        }),
        expiresAt: timeText(expiresAt),
      };
    },

    /** The object, once all of it has come and passed the checks; until then null. */
    arrived: (objectKey: string): StoredObject | null => objects.get(objectKey) ?? null,

    publicUrl: addressOf,

    /** An address under which a private object can be read for a while. */
    link(objectKey: string) {
      const { signature, url, expiresAt } = sign(objectKey, now());
      signedLinks.set(signature, { objectKey, expiresAt });
      return { url, expiresAt: timeText(expiresAt) };
    },

    /** Stores an object that the world has from the start, or that the server makes itself. */
    keep(facts: ObjectFacts, bytes: Uint8Array): void {
      const content = collectContent();
      content.add(bytes);
      store(facts, content.finish());
    },

    // Only the storage's own routes use the rest.
    store,
    signedUploads,
    signedLinks,
    accessKeys,
  };
}

const randomText = (bytes: number) => randomBytes(bytes).toString('hex');

const encoded = (fields: object) => Buffer.from(JSON.stringify(fields)).toString('base64');

function addressOf(objectKey: string): string {
  return `${FILES.origin}/${objectKey.split('/').map(encodeURIComponent).join('/')}`;
}

function sign(objectKey: string, now: number) {
  const signature = randomText(20);
  const expiresAt = now + LIFETIME_MS;
  const url = `${addressOf(objectKey)}?Expires=${Math.floor(expiresAt / 1000)}&Signature=${signature}`;
  return { signature, url, expiresAt };
}
