import { isLookupKey, nativeEntityId } from '../../../core/ids';
import { announce } from '../../../core/journal/announce';
import { exclusive } from '../../../core/journal/exclusive';
import { isKeyOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type ClientContext, scopedRequest } from '../../../core/request/scopedRequest';
import { holds, notAuthorised, requireRight, type Right } from '../../../core/session/requireRight';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { authoringCreationUnavailable } from '../creationRelease';
import { authoringCreationPayload } from './authoringCreationPayload';
import { type AuthoringCreationRecord, createCreationJournal, type CreationOwner } from './creationJournal';
import { type CreatedSubject, readCreatedSubject } from './readCreatedSubject';

export type AuthoringCreationOutcome =
  | { stage: 'empty'; record: null; subject: null }
  | { stage: 'pending'; record: AuthoringCreationRecord; subject: null }
  | { stage: 'confirmed'; record: AuthoringCreationRecord; subject: CreatedSubject };

export interface AuthoringCreationOptions extends CreationOwner, Omit<ClientContext, 'onSessionExpired'> {
  apiUrl: string;
  enabled: boolean;
  storage: TextStorage;
  createKey: () => string;
  /** Ends whatever else the phone keeps about a confirmed creation. While it fails, the record stays. */
  beforeForgetting?: (record: AuthoringCreationRecord) => Promise<void>;
}

export type AuthoringCreationRecovery = ReturnType<typeof createAuthoringCreationRecovery>;

const COLLECTIONS = { activity: 'activities', course: 'courses' } as const;

const unconfirmed = (record: AuthoringCreationRecord | null): AuthoringCreationOutcome =>
  record ? { stage: 'pending', record, subject: null } : { stage: 'empty', record, subject: null };

const keyed = (record: AuthoringCreationRecord) => ({ 'Idempotency-Key': record.creationRequestKey });

/** Creates an activity or a course once. After an unknown outcome it only ever asks for the original. */
export function createAuthoringCreationRecovery(options: AuthoringCreationOptions) {
  const { kind, token, storage, request, isCurrent } = options;
  if (!isKeyOf(COLLECTIONS, kind)) throw new NonpaymentInputError('创建类型无法确认');
  nativeEntityId(options.accountId);
  const path = `/communities/${nativeEntityId(options.communityId)}/${COLLECTIONS[kind]}`;
  const journal = createCreationJournal({ ...options, check });
  const send = scopedRequest({ request, token, check, failureFirst: true }, { retryCount: 0 });
  const enabled = options.enabled === true;
  const mayCreate: Right = (access) => access.isActive && holds(`${kind}.create`)(access);
  let confirmedKey: string | null = null;

  function check(): void {
    if (!token || !isCurrent()) throw new NonpaymentInputError('账号或服务已变化，请返回原账号核对创建记录');
  }

  function assertEnabled(): void {
    if (!enabled) throw new NonpaymentInputError(authoringCreationUnavailable);
  }

  function alone(operation: () => Promise<AuthoringCreationOutcome>) {
    const busy = refusal('正在核对原创建请求，请勿重复操作');
    return exclusive({ storage, space: 'authoring creation', key: journal.key }, busy, operation);
  }

  async function restore(): Promise<AuthoringCreationOutcome> {
    const record = await journal.read();
    if (!record) await journal.assertNoKeylessRecord();
    return unconfirmed(record);
  }

  async function accept(sent: AuthoringCreationRecord, reply: unknown): Promise<AuthoringCreationOutcome> {
    const subject = readCreatedSubject(reply, sent);
    const record = await journal.confirm(sent, subject);
    confirmedKey = record.creationRequestKey;
    return { stage: 'confirmed', record, subject };
  }

  /** `beforeSending` comes last before the request is written down and leaves. If it fails, neither happens. */
  async function create(
    body: unknown,
    beforeSending?: () => Promise<unknown>,
  ): Promise<AuthoringCreationOutcome> {
    assertEnabled();
    const earlier = await restore();
    if (earlier.record) return earlier;
    const fields = authoringCreationPayload(kind, body);
    await requireRight(send, options, mayCreate, notAuthorised);
    const key = options.createKey();
    if (!isLookupKey(key)) throw new NonpaymentInputError('暂时无法建立安全创建请求，请重新打开应用');
    await beforeSending?.();
    const record = await announce(storage, journal.key, () => journal.begin(key, fields));
    try {
      const reply = await send(path, { method: 'POST', body: record.body, headers: keyed(record) });
      return await accept(record, reply);
    } catch {
      // No failure proves that nothing was made.
      return unconfirmed(await journal.read());
    }
  }

  async function lookup(): Promise<AuthoringCreationOutcome> {
    assertEnabled();
    confirmedKey = null;
    const held = await restore();
    if (!held.record) return held;
    const reply = await send(`${path}/creation`, { headers: keyed(held.record) });
    return reply === null ? held : accept(held.record, reply);
  }

  async function acknowledge(requestKey: string): Promise<AuthoringCreationOutcome> {
    const record = await journal.read();
    if (!record?.subjectId || record.creationRequestKey !== requestKey || confirmedKey !== requestKey) {
      throw new NonpaymentInputError('请先核对原创建结果，再开始下一次创建');
    }
    await options.beforeForgetting?.(record);
    await journal.remove();
    confirmedKey = null;
    return unconfirmed(null);
  }

  return {
    enabled,
    restore,
    create: (...given: Parameters<typeof create>) => alone(() => create(...given)),
    lookup: () => alone(lookup),
    acknowledge: (requestKey: string) => alone(() => acknowledge(requestKey)),
    async assertNoPending(): Promise<void> {
      if ((await restore()).record) throw new NonpaymentInputError('请先核对原创建结果，记录已保留');
    },
  };
}
