/*
 * Defines the records that free registrations keep on the device, with their keys, limits and
 * checks. One catalogue lists the owners, each owner has an index of entries, and each entry
 * stands for one activity's slot. The shapes tie the levels together: ids are distinct within a
 * list, an index must name its own owner, and both lists are held to a byte limit. Whatever breaks
 * a rule ends in the one `retentionFault`.
 */
import { areDistinct } from '../../../core/areDistinct';
import { isDigest, isLookupKey, isUuidText } from '../../../core/ids';
import { dottedCodePoints } from '../../../core/journal/keySpellings';
import { type Checked, is } from '../../../core/shape';
import { utf8Length } from '../../../core/text';

export const retentionFault = () =>
  new Error('本机报名原记录或索引尚未核对，已停止新提交，请保留原记录后重试');

/**
 * Also narrows types, so callers can use a value without a null check afterwards.
 */
export function ensure(condition: unknown): asserts condition {
  if (!condition) throw retentionFault();
}

/** Sizes are in UTF-8 bytes. */
export const FREE_ACTIVITY_LIMITS = {
  slot: 65_536,
  receipt: 2048,
  index: 65_536,
  catalog: 16_384,
  control: 8192,
  accountEntries: 128,
  accountBytes: 524_288,
  globalEntries: 256,
  globalBytes: 2_097_152,
  accountReserve: 8192,
  globalReserve: 65_536,
  purgeBatch: 16,
} as const;

export const freeActivityUtf8Bytes = utf8Length;

/**
 * Counts the JSON text alone, without the storage key.
 */
export const sizeOf = (record: object) => freeActivityUtf8Bytes(JSON.stringify(record));

const ownerFields = { api: is.matching(/^https:\/\/\S+$/), accountId: isUuidText };
const ownerShape = is.record(ownerFields);
export type FreeActivityOwner = Checked<typeof ownerShape>;
export type OwnedActivity = FreeActivityOwner & { entityId: string };

/** The two fields of an owner, and nothing else of what was given. */
export const checkedOwner = (given: FreeActivityOwner) => ownerShape.require(given, retentionFault);
/**
 * As a JSON array, the two fields can't run into each other. Letter case counts, so an id spelled
 * differently is another owner.
 */
export const ownerKey = ({ api, accountId }: FreeActivityOwner) => JSON.stringify([api, accountId]);

const spelled = ({ api, accountId }: FreeActivityOwner) => [api, accountId].map(dottedCodePoints).join('_');
export const FREE_ACTIVITY_CATALOG_KEY = 'ztv_free_activity_retention_catalog_v3';
export const freeActivityIndexKey = (owner: FreeActivityOwner) =>
  `ztv_free_activity_retention_index_v3_${spelled(owner)}`;
export const freeActivitySlotKey = (activity: OwnedActivity) =>
  `ztv_free_operation_v1_${spelled(activity)}_activity_${dottedCodePoints(activity.entityId)}`;

/**
 * A null `recordId` is valid only while the request is reserved or ready. The two later states
 * follow a confirmed registration, so they must name it.
 */
const entryShape = is
  .exact({
    entityId: isUuidText,
    ticketId: isUuidText,
    requestKey: isLookupKey,
    fingerprint: isDigest,
    recordId: is.nullable(isUuidText),
    state: is.oneOf(['reserved', 'ready', 'scrub_pending', 'readonly']),
    bytes: is.integer(1, FREE_ACTIVITY_LIMITS.slot),
  })
  .where(({ state, recordId }) => recordId !== null || state === 'reserved' || state === 'ready');
export type FreeActivityRetentionEntry = Checked<typeof entryShape>;

// With an id of this length a marker can't outgrow the limit for control records.
const markerShape = is
  .exact({
    state: is.oneOf(['requested', 'confirmed']),
    requestId: is.nullable(is.text(1, 128)),
    identityVerified: is.equal(true),
  })
  .where(({ state, requestId }) => state === 'requested' || requestId !== null);
export type FreeActivityDeletionMarker = Checked<typeof markerShape>;

/**
 * Built for one owner, so an index that names another account is refused even under the right key.
 * Distinct activities let `withEntry` replace exactly one entry.
 */
export const indexShape = ({ api, accountId }: FreeActivityOwner) =>
  is
    .exact({
      version: is.equal(1),
      api: is.equal(api),
      accountId: is.equal(accountId),
      entries: is.list(entryShape).where((entries) => areDistinct(entries.map((entry) => entry.entityId))),
      deletion: is.optional(markerShape),
    })
    .where((index) => sizeOf(index) <= FREE_ACTIVITY_LIMITS.index);
export type OwnerIndex = Checked<typeof indexShape>;

/**
 * A plain scope, without the optional fields, means that the index has been written. Replacing a
 * scope by the bare owner is how the pending mark and `initial` are cleared.
 */
const scopeShape = is.exact({
  ...ownerFields,
  /** The owner entered the catalogue, and its index may not exist yet. */
  indexPending: is.optional(is.equal(true)),
  initial: is.optional(entryShape),
  /** The owner's slots are gone, and its index is being removed. */
  purged: is.optional(is.equal(true)),
});
export type OwnerScope = Checked<typeof scopeShape>;

/**
 * New registrations stop at 16,384 − 8,192 = 8,192 bytes in `checkQuotas`; the rest is left for
 * scopes that a deletion adds.
 */
export const catalogShape = is
  .exact({ version: is.equal(1), scopes: is.list(scopeShape) })
  .where(({ scopes }) => areDistinct(scopes.map(ownerKey)))
  .where((catalog) => sizeOf(catalog) <= FREE_ACTIVITY_LIMITS.catalog);
