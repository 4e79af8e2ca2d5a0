/*
 * Plays the two storage buckets, for files and for videos. An upload first has to yield a permit,
 * from a signature in its address for files or from signed headers for videos. Both kinds then go
 * through the same function, which checks the grant, collects the body and stores it only if
 * length and digests agree. Only the file bucket serves objects, to anyone if they are public and
 * otherwise by a link that hasn't expired.
 */
import { found } from '../answers';
import { openRoutes, refuse, Reply, type SandboxRequest, streamed, under } from '../route';
import { FILES, VIDEOS } from '../storage/buckets';
import { collectContent, type Content } from '../storage/content';
import { objectReply } from '../storage/objectReply';
import { signatureOf } from '../storage/signature';
import type { World } from '../world';
import type { Announced, Permit } from '../world/storage';

type ObjectRequest = SandboxRequest<'key'>;

const MOST_CLOCK_SKEW_MS = 15 * 60_000;

const denied = (why: string) => refuse(403, 'AccessDenied', why);
const wronglySigned = (why: string) => refuse(403, 'SignatureDoesNotMatch', why);

/** The permit of an upload to an address that the platform has signed. */
function permitInAddress({ query, headers }: ObjectRequest, { storage }: World): Permit {
  // The signature is only looked up here; receive checks that the permit is for this object and
  // still lasts.
  const permit = storage.signedUploads.get(query.Signature ?? '');
  if (!permit) throw denied('Nobody granted this upload.');
  if (headers.authorization || headers.cookie) throw denied("An account's secrets were sent to the storage.");
  const granted = new Headers(permit.headers);
  // Joins the granted names with the x-oss- names that were sent, so the comparison finds a header
  // that is missing or changed as well as one that was added.
  const signed = [...granted.keys(), ...Object.keys(headers).filter((name) => name.startsWith('x-oss-'))];
  const wrong = signed.find((name) => headers[name] !== granted.get(name));
  if (wrong) throw wronglySigned(`The header '${wrong}' isn't as it was granted.`);
  return permit;
}

/** The permit of an upload that the phone has signed itself. */
function permitInHeaders(request: ObjectRequest, { storage, now }: World): Permit {
  const { headers, params } = request;
  const [, id = '', signature] = /^OSS ([^:]+):(.+)$/.exec(headers.authorization ?? '') ?? [];
  const permit = storage.accessKeys.get(id);
  if (!permit || headers['x-oss-security-token'] !== permit.securityToken) {
    throw denied('The access key or its security token is unknown.');
  }
  // The signed path holds bucket and key, so a signature made for one object doesn't fit another.
  if (signature !== signatureOf(request, `/${VIDEOS.name}/${params.key}`, permit.secret)) {
    throw wronglySigned("The signature isn't that of this request.");
  }
  // A missing or unreadable date gives NaN, for which the comparison is false, so the request is
  // refused. Exactly 15 minutes either way still passes.
  const isTimely = Math.abs(Date.parse(headers.date ?? '') - now()) <= MOST_CLOCK_SKEW_MS;
  if (!isTimely)
    throw refuse(403, 'RequestTimeTooSkewed', "The request's date is far from the storage's clock.");
  return permit;
}

/**
 * The grant is checked before any of the body is read, and the content before it is stored, so a
 * refused upload never becomes an object.
 */
async function receive(
  request: ObjectRequest,
  world: World,
  { announced, expiresAt }: Permit,
): Promise<Reply> {
  if (request.params.key !== announced.objectKey) throw denied('The grant is for another object.');
  // The moment of expiry itself is already too late.
  if (world.now() >= expiresAt) throw denied('The grant has expired.');
  if (request.headers['content-type'] !== announced.mimeType) throw denied('The grant is for another type.');
  const incoming = collectContent();
  try {
    for await (const chunk of request.chunks) incoming.add(chunk);
    const content = incoming.finish();
    checkContent(content, announced, request);
    world.storage.store(announced, content);
    return new Reply(200, null, { etag: `"${content.md5.toUpperCase()}"` });
  } catch (error) {
    // Reached when the body breaks off, a check fails or storing throws; what was collected is
    // dropped and the caller gets the same error.
    incoming.discard();
    throw error;
  }
}

function checkContent(content: Content, announced: Announced, { headers }: ObjectRequest): void {
  // Without a content-length the real size stands in for it and can't disagree. A length that
  // isn't a number becomes NaN, which equals no size, and is refused.
  const sizes = [announced.byteSize, Number(headers['content-length'] ?? content.byteSize)];
  if (sizes.some((size) => size !== content.byteSize)) {
    throw refuse(400, 'InvalidLength', "The body isn't as long as was announced.");
  }
  // Digests that nobody claimed are skipped. Content-MD5 comes in base64 and is turned into hex,
  // the form of the others.
  const digests = [
    [announced.md5, content.md5],
    [announced.sha256, content.sha256],
    [headers['content-md5'] && Buffer.from(headers['content-md5'], 'base64').toString('hex'), content.md5],
  ];
  if (digests.some(([claimed, real]) => claimed && claimed.toLowerCase() !== real)) {
    throw refuse(400, 'InvalidDigest', "The body doesn't have the digest that was announced.");
  }
}

export const fileBucketRoutes = under(
  FILES.origin,
  streamed(
    openRoutes({
      'PUT /{...key}': (request, world) => receive(request, world, permitInAddress(request, world)),

      'GET /{...key}': ({ params, query, headers }, { storage, now }) => {
        // Looked up before access is checked, so a missing object is reported as missing even
        // without a link.
        const object = found(storage.arrived(params.key), 'NoSuchKey', 'There is no such object.');
        const link = storage.signedLinks.get(query.Signature ?? '');
        // The link must be for this very key, as a signature from another object's link is found
        // here too.
        const isLinked = link?.objectKey === params.key && now() < link.expiresAt;
        if (!object.isPublic && !isLinked) throw denied('The object is private.');
        return objectReply(object, headers.range);
      },
    }),
  ),
);

export const videoBucketRoutes = under(
  VIDEOS.origin,
  streamed(
    openRoutes({
      'PUT /{...key}': (request, world) => receive(request, world, permitInHeaders(request, world)),
    }),
  ),
);
