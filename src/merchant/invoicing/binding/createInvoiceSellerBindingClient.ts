/*
 * Takes a seller binding from a first read to a proved write. A write compares the state the
 * member saw with a fresh one, is saved in the journal and only then posted. Its record is removed
 * after both the receipt and one more read match it; a failure between saving and that point
 * leaves it for `recover`. The calls that touch the server or the journal go through `run`, which
 * admits them by journal key, forgets the seen state on failure and turns foreign errors into
 * binding errors.
 */
import type {
  RequestScope,
  RequestScopeGuard,
  ScopeTicket,
} from '../../../core/currentness/requestScopeGuard';
import { exclusive } from '../../../core/journal/exclusive';
import type { ApiRequest, ApiRequestOptions } from '../../../core/request/apiClient';
import { ONCE_AND_FRESH, scopedRequest } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { isFilledText } from '../../../core/text';
import { parseUrl } from '../../../core/url';
import { invoicingPath } from '../invoicingPorts';
import { bindingConflict, bindingFailure, InvoiceSellerBindingError, staleBinding } from './bindingError';
import {
  type BindingOwner,
  type BindingWrite,
  createBindingJournal,
  readInvitationInput,
} from './bindingJournal';
import {
  applicationVersion,
  bindingRecord,
  bindingVersion,
  type InvoiceSellerBindingState as State,
  readInvoiceBindingSubmitInput,
  readInvoiceSellerBindingState,
} from './bindingState';

export interface InvoiceSellerBindingOptions {
  /** Only binds the pending record; `request` decides where requests go. */
  apiUrl: string;
  scope: ScopeTicket;
  guard: RequestScopeGuard;
  /** Null once the screen is gone, replaced or in the background. */
  currentScope: () => RequestScope | null;
  request: ApiRequest;
  storage: TextStorage;
  /**
   * Has to return a UUID; anything else fails as invalid before the submission is saved or sent.
   */
  newKey: () => string;
  writesEnabled?: () => boolean;
  now?: () => number | undefined;
  onSessionExpired?: () => void;
}

export const sellerBindingPath = (communityId: string) => `${invoicingPath(communityId)}/seller-binding`;

function ownerOf(
  apiUrl: string,
  { accountId, communityId, sessionKey, generation }: ScopeTicket,
): BindingOwner {
  const url = parseUrl(apiUrl);
  if (!url) throw new InvoiceSellerBindingError('invalid', '开票绑定的接口配置暂不可用');
  // Bases with and without a final slash become the same origin, and so lead to the same pending
  // record.
  const origin = url.href.replace(/\/$/, '');
  // Comparing the whole address also rules out a query, a fragment or credentials in it. The ids
  // are limited to plain characters because they go into the journal key and the owner fields
  // unchanged.
  const isSound =
    origin === `https://${url.host}/api/v1` &&
    [accountId, communityId].every((id) => /^[A-Za-z0-9_-]{1,96}$/.test(id)) &&
    isFilledText(sessionKey) &&
    Number.isSafeInteger(generation);
  if (!isSound) throw new InvoiceSellerBindingError('invalid', '开票绑定的账号、社群或接口配置暂不可用');
  return { origin, accountId, communityId };
}

const undecided = (message: string) => new InvoiceSellerBindingError('pending', message);
const approvalChanged = () => bindingConflict('授权条件或已审核版本已变化，请刷新核对');

/**
 * A state without a snapshot fails too, since undefined never equals a fingerprint.
 */
function requireSameEntity({ snapshot }: State, fingerprint: string): void {
  if (snapshot?.fingerprint !== fingerprint)
    throw bindingConflict('经营主体资料已变化，请联系平台核对原申请');
}

const canInvite = ({ canAuthorize, nextAction }: State) =>
  canAuthorize && (nextAction === 'WAIT_INVITATION' || nextAction === 'SCAN_AUTHORIZATION');

/**
 * Needs the approval of the exact version and entity that the write names: a write for version 2
 * doesn't pass once version 3 is approved.
 */
const isApprovedFor = ({ reviewStatus, application }: State, { fingerprint, body }: BindingWrite) =>
  reviewStatus === 'APPROVED' &&
  application?.reviewStatus === 'APPROVED' &&
  application.version === body.expectedVersion &&
  application.snapshot.fingerprint === fingerprint;

/** Reads and writes one community's seller binding. No refusal of the server removes a pending record. */
export function createInvoiceSellerBindingClient(options: InvoiceSellerBindingOptions) {
  const scope = { ...options.scope };
  // `ownerOf` throws here, so no client comes into being for an unusable base, account or
  // community.
  const journal = createBindingJournal(ownerOf(options.apiUrl, scope), options.storage, check);
  const path = sellerBindingPath(scope.communityId);
  const life = new AbortController();
  const send = scopedRequest(
    { request: options.request, token: scope.sessionKey, check },
    { ...ONCE_AND_FRESH, signal: life.signal },
  );
  /** What the member has seen. A write starts only from here, and any failure takes it away. */
  let seen: State | null = null;

  // Handed to the journal above before `life` exists, which works as long as nothing calls it
  // until the client is set up.
  function check(): void {
    const present = life.signal.aborted ? null : options.currentScope();
    if (!present || !options.guard.isCurrent(scope, present)) throw staleBinding();
  }

  function requireWritable(): void {
    check();
    // Writing is off by default: a missing callback counts the same as one that returns false.
    if (options.writesEnabled?.() !== true) {
      throw new InvoiceSellerBindingError('disabled', '当前版本不提交开票绑定，可先查看申请进度');
    }
  }

  async function run<T>(operation: () => Promise<T>): Promise<T> {
    check();
    const busy = () => new InvoiceSellerBindingError('busy', '正在核对原申请，请勿重复提交');
    // The lock uses the journal's key, so calls for one owner meet in it even when they come from
    // separate clients.
    return exclusive({ space: 'seller binding', key: journal.key }, busy, async () => {
      try {
        return await operation();
      } catch (failure) {
        // After a failure the member has to read the state again before another write can start.
        seen = null;
        // Comes before the failure is sorted out: if the account changed while a request was under
        // way, its late 401 ends as stale and isn't reported as the end of the present session.
        check();
        if (failure instanceof InvoiceSellerBindingError) throw failure;
        const error = bindingFailure(failure);
        if (error.reason === 'session') options.onSessionExpired?.();
        throw error;
      }
    });
  }

  const stateFrom = async (target: string, request: ApiRequestOptions) =>
    readInvoiceSellerBindingState(await send(target, request), scope.communityId, options.now?.());

  async function readState(): Promise<State> {
    seen = await stateFrom(path, { method: 'GET' });
    return seen;
  }

  // A submission must raise the version: with 2 expected, a receipt at 3 fits, while 2 only shows
  // the earlier application. It must also carry this account as submitter. An invitation leaves
  // the application as it is, so there the version must be equal.
  function isReceiptOf({ application }: State, { operation, fingerprint, body }: BindingWrite): boolean {
    if (application?.snapshot.fingerprint !== fingerprint) return false;
    if (operation === 'invitation') return application.version === body.expectedVersion;
    return application.submittedBy === scope.accountId && application.version > body.expectedVersion;
  }

  async function dispatch(write: BindingWrite, state: State): Promise<State> {
    // Asked again because reads and the journal write have been awaited since the first check, and
    // the stay or the switch may have changed meanwhile.
    requireWritable();
    requireSameEntity(state, write.fingerprint);
    const isInvitation = write.operation === 'invitation';
    if (isInvitation && !(canInvite(state) && isApprovedFor(state, write))) throw approvalChanged();

    const target = isInvitation ? `${path}/invitation` : path;
    const receipt = await stateFrom(target, { method: 'POST', body: JSON.stringify(write.body) });
    requireSameEntity(receipt, write.fingerprint);
    if (!isReceiptOf(receipt, write)) throw undecided('原申请回执尚未匹配，请继续核对，不要重新提交');

    const after = await readState();
    requireSameEntity(after, write.fingerprint);
    const isSameApplication = after.application?.id === receipt.application?.id;
    // A later version is fine, an earlier one isn't: after a receipt at 3, a read at 3 or 4 passes
    // and a read at 2 means the progress hasn't caught up.
    if (!isSameApplication || applicationVersion(after) < applicationVersion(receipt)) {
      throw undecided('原申请进度尚未同步，请继续核对，不要重新提交');
    }
    // Has to stay behind the checks above. Removed earlier, the record and its request key would
    // be gone while the outcome was still open.
    await journal.remove();
    return after;
  }

  /** The state that the member saw and the one that holds now, provided that a write may begin. */
  async function prepare(sentences: { pending: string; unseen: string }) {
    requireWritable();
    // There is room for one record per owner, so a new write now would overwrite the undecided one
    // and lose its key.
    if (await journal.readPending()) throw undecided(sentences.pending);
    // Taken before `readState`, which replaces `seen` with the fresh state and would leave nothing
    // to compare.
    const before = seen;
    if (!before) throw bindingConflict(sentences.unseen);
    return { before, fresh: await readState() };
  }

  async function submit(input: unknown): Promise<State> {
    const { confirmed, expectedVersion: given } = bindingRecord(input, ['expectedVersion', 'confirmed']);
    if (confirmed !== true)
      throw new InvoiceSellerBindingError('confirmation', '请先确认当前经营主体后再提交');
    const expectedVersion = bindingVersion(given);
    const { before, fresh } = await prepare({
      pending: '已有原申请待核对，请继续原申请，不要重新提交',
      unseen: '请先刷新并确认当前经营主体资料',
    });
    // Both states must carry the given version: if the member saw 2 and the server now has 3, the
    // consent was for older particulars.
    const isSameVersion = [before, fresh].every((state) => applicationVersion(state) === expectedVersion);
    if (!fresh.canSubmit || !isSameVersion || !before.snapshot) {
      throw bindingConflict('申请条件或版本已变化，请刷新后重新确认');
    }
    const { fingerprint } = before.snapshot;
    requireSameEntity(fresh, fingerprint);
    const body = readInvoiceBindingSubmitInput({ expectedVersion, requestKey: options.newKey(), confirmed });
    const write: BindingWrite = { fingerprint, operation: 'submit', body };
    // Saved before posting, so that when the answer is lost `recover` can repeat the request with
    // the same key instead of making a second application.
    await journal.persist(write);
    return dispatch(write, fresh);
  }

  async function refreshInvitation(input: unknown): Promise<State> {
    const body = readInvitationInput(input);
    const { before, fresh } = await prepare({
      pending: '已有原申请待核对，请继续原申请',
      unseen: '请先刷新并核对已审核的经营主体',
    });
    // Only the state the member saw is measured here; the fresh one gets the same version test in
    // `isApprovedFor` below.
    if (!before.snapshot || applicationVersion(before) !== body.expectedVersion) {
      throw bindingConflict('已审核版本已变化，请刷新核对');
    }
    const write: BindingWrite = { fingerprint: before.snapshot.fingerprint, operation: 'invitation', body };
    requireSameEntity(fresh, write.fingerprint);
    if (!canInvite(before) || !canInvite(fresh) || !isApprovedFor(fresh, write)) {
      throw bindingConflict('尚未具备扫码授权条件，请按平台提示处理');
    }
    await journal.persist(write);
    return dispatch(write, fresh);
  }

  async function recover(): Promise<State> {
    const write = await journal.readPending();
    // Read with or without a pending write, so a caller with nothing to recover simply gets the
    // present state.
    const state = await readState();
    if (!write) return state;
    if (write.operation === 'submit') return dispatch(write, state);
    // An invitation has no key, so it can't be asked for again without making another one.
    requireSameEntity(state, write.fingerprint);
    if (!isApprovedFor(state, write)) throw approvalChanged();
    return state;
  }

  return {
    read: () => run(readState),
    hasPending: () => run(async () => (await journal.readPending()) !== null),
    submit: (input: { expectedVersion: number; confirmed: boolean }) => run(() => submit(input)),
    refreshInvitation: (input: { expectedVersion: number }) => run(() => refreshInvitation(input)),
    /** Sends a kept submission again, with its own key. */
    recover: () => run(recover),
    // Final: the aborted signal makes `check` throw in later calls and in those still waiting for
    // an answer.
    dispose(): void {
      seen = null;
      life.abort();
    },
  };
}

export type InvoiceSellerBindingClient = ReturnType<typeof createInvoiceSellerBindingClient>;
