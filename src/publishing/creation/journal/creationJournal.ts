import { isLookupKey, isUuidText } from '../../../core/ids';
import { isKeyOf, parseJsonRecord, recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { publishStorageIdentity, publishStorageScope } from '../../../core/session/publishStorage';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { authoringCreationPayload, type CreationKind } from './authoringCreationPayload';

export interface CreationOwner {
  accountId: string;
  communityId: string;
  kind: CreationKind;
}

export const statusOf = (kind: CreationKind) =>
  is.string.where((status) => isKeyOf(STATUS_LABELS[kind], status));

const recordShape = ({ accountId, communityId, kind }: CreationOwner, apiOrigin: string) =>
  is
    .exact({
      version: is.equal(2),
      apiOrigin: is.equal(apiOrigin),
      accountId: is.equal(accountId),
      communityId: is.equal(communityId),
      kind: is.equal(kind),
      creationRequestKey: isLookupKey,
      /** The very text that was sent. */
      body: is.string,
      subjectId: is.nullable(isUuidText),
      subjectStatus: is.nullable(statusOf(kind)),
    })
    .where(({ subjectId, subjectStatus }) => (subjectId === null) === (subjectStatus === null))
    .where((record) => {
      const { creationRequestKey, ...fields } = recordOf(parseJsonRecord(record.body));
      authoringCreationPayload(kind, fields);
      return creationRequestKey === record.creationRequestKey;
    });

export type AuthoringCreationRecord = Checked<typeof recordShape>;

interface JournalOptions extends CreationOwner {
  apiUrl: string;
  storage: TextStorage;
  isCurrent: () => boolean;
  /** Throws once the caller is gone. */
  check: () => void;
}

/** The one creation of a kind that an account has under way in a community. */
export function createCreationJournal(options: JournalOptions) {
  const { apiUrl, accountId, communityId, kind, storage, check } = options;
  const scope = publishStorageScope({ ...options, prefix: 'authoring-create' });
  const shape = recordShape(options, scope.origin);
  const damaged = refusal('原创建记录无法读取，请保留记录并联系管理员');

  function parse(text: string | null): AuthoringCreationRecord | null {
    if (text === null) return null;
    try {
      return shape.require(JSON.parse(text), damaged);
    } catch {
      throw damaged();
    }
  }

  async function read(): Promise<AuthoringCreationRecord | null> {
    check();
    const text = await scope.read();
    check();
    return parse(text);
  }

  async function write(record: AuthoringCreationRecord): Promise<AuthoringCreationRecord> {
    await scope.write(JSON.stringify(record));
    check();
    return record;
  }

  function begin(creationRequestKey: string, fields: object) {
    const body = JSON.stringify({ ...fields, creationRequestKey });
    const owner = { apiOrigin: scope.origin, accountId, communityId, kind };
    return write({ version: 2, ...owner, creationRequestKey, body, subjectId: null, subjectStatus: null });
  }

  /** Notes what a request has made, provided that it's still the request on record. */
  async function confirm(record: AuthoringCreationRecord, made: { id: string; status: string }) {
    const stored = parse(await storage.read(scope.key));
    if (stored?.creationRequestKey !== record.creationRequestKey || stored.body !== record.body) {
      throw new NonpaymentInputError('原创建记录已变化，请返回原记录核对');
    }
    return write({ ...record, subjectId: made.id, subjectStatus: made.status });
  }

  /** Earlier versions sent no key, so nobody can ask what became of their requests. */
  async function assertNoKeylessRecord(): Promise<void> {
    const owner = { apiUrl, accountId, communityId };
    const attempt = publishStorageIdentity({ ...owner, kind, prefix: 'publish-attempt' });
    const keys = [attempt.key, attempt.legacyKey];
    if (kind === 'course') keys.push(publishStorageIdentity({ ...owner, prefix: 'course-create' }).legacyKey);
    for (const key of keys) {
      check();
      if ((await storage.read(key)) !== null) {
        throw new NonpaymentInputError('存在旧版无请求键的创建记录，已保留。请先核对原记录，不要重复创建。');
      }
    }
    check();
  }

  return { key: scope.key, read, begin, confirm, remove: scope.remove, assertNoKeylessRecord };
}
