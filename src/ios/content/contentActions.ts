import { apiRequest } from '../../core/api';
import { ensure } from '../../core/ensure';
import { exclusive } from '../../core/journal/exclusive';
import { isSameJsonText, recordOf } from '../../core/json';
import { PAGE_SIZE } from '../../core/paging/pages';
import { accessContextPath } from '../../core/session/memberAccess';
import {
  availableContentActions,
  type ContentAction,
  contentManagementWritesEnabled,
  plan,
  REASON_WANTED,
  reasonFor,
} from './contentActionRules';
import {
  type ContentCommand,
  contentManagementJournal,
  type ContentTarget,
} from './contentManagementJournal';
import type { ManagedContentRow } from './managedContentRows';
import {
  contentManagerIn,
  ManagedContentAccessError,
  readManagedContentPage,
  reportExpiry,
  SENT_ONCE,
} from './readManagedContentPage';

export interface ContentActionScope extends ContentTarget {
  token: string;
}

interface Call extends ContentActionScope {
  signal: AbortSignal;
  isCurrent: () => boolean;
}

const lockOf = ({ accountId, communityId, kind, targetId }: ContentTarget) => ({
  space: 'content actions',
  key: JSON.stringify([accountId, communityId, kind, targetId]),
});

/** The record as it's now, from the first of these pages that has it. */
async function lookup(call: Call, pages: number[]) {
  for (const page of new Set(pages)) {
    const request = { ...call, actorId: call.accountId, page, pageSize: PAGE_SIZE };
    const { items } = await readManagedContentPage(request, call.signal, call.isCurrent);
    const row = items.find(({ id }) => id === call.targetId);
    if (row) return { row, sourcePage: page };
  }
  throw new Error('原内容已离开这一页，请保留原记录并刷新列表核对');
}

/** A pinned post moves to the first page. One that lost its pin moves down, to where the list shows it now. */
async function readBack(call: Call, { sourcePage, postId }: ContentCommand, shownPage = sourcePage) {
  const found = await lookup(call, [sourcePage, ...(call.kind === 'posts' ? [1] : []), shownPage]);
  ensure(found.row.postId === postId, '原内容归属已变化，请保留记录核对');
  return found;
}

async function authorize({ token, accountId, communityId, signal, isCurrent }: Call): Promise<void> {
  const check = () => ensure(!signal.aborted && isCurrent(), '页面已变化，本次操作已停止');
  check();
  const context = await apiRequest(accessContextPath(communityId), { ...SENT_ONCE, signal }, token);
  check();
  if (contentManagerIn(context, communityId) !== accountId) {
    throw new ManagedContentAccessError('内容管理权限已变化，本次操作已停止');
  }
}

function validateCommand({ kind, targetId }: ContentTarget, command: ContentCommand): void {
  const { action, original, postId, reason } = command;
  ensure(
    availableContentActions(kind, original).includes(action) &&
      (kind !== 'posts' || postId === targetId) &&
      reasonFor(kind, action, reason) !== null,
    '原内容操作与归属不符，请保留记录核对',
  );
}

const matches = ({ kind }: ContentTarget, { action, reason }: ContentCommand, record: unknown) =>
  Object.entries(plan(kind, action, reason).expected).every(
    ([name, value]) => recordOf(record)[name] === value,
  );

function acknowledges(target: ContentTarget, command: ContentCommand, reply: unknown): boolean {
  const { id, communityId, postId, deleted } = recordOf(reply);
  const isPost = target.kind === 'posts';
  if (isPost && command.action === 'delete') return deleted === true;
  const belongs = isPost ? communityId === target.communityId : postId === command.postId;
  return id === target.targetId && belongs && matches(target, command, reply);
}

/** Writes the action down, sends it once, and confirms it by its reply and by reading the record back. */
export async function executeContentAction(
  scope: ContentActionScope,
  row: ManagedContentRow,
  action: ContentAction,
  reasonText: string,
  sourcePage: number,
  signal: AbortSignal,
  isCurrent: () => boolean,
) {
  const { token, kind, targetId } = scope;
  const call = { ...scope, signal, isCurrent };
  const journal = contentManagementJournal(scope);
  const isWanted = () => !signal.aborted && isCurrent();
  const mayGoOn = () => contentManagementWritesEnabled() && isWanted();
  const gate = () => ensure(mayGoOn(), '内容修改尚未开放或页面已变化');

  async function prepare(): Promise<ContentCommand> {
    ensure(
      row.id === targetId && availableContentActions(kind, row).includes(action),
      '该操作不适用于当前内容状态',
    );
    const reason = reasonFor(kind, action, reasonText);
    ensure(reason !== null, REASON_WANTED);
    const fresh = await lookup(call, [sourcePage]);
    gate();
    ensure(isSameJsonText(fresh.row, row), '内容已更新，请重新审阅后操作');
    const { postId, status, pinned, featured } = row;
    const original = { status, pinned, featured };
    let command = await journal.begin({ action, postId, sourcePage, reason, original }, mayGoOn);
    try {
      validateCommand(scope, command);
      gate();
      await authorize(call);
      gate();
      command = await journal.advance(command, 'submitted');
      gate();
      return command;
    } catch (failure) {
      await journal.advance(command, 'cancelled').catch(() => {});
      throw failure;
    }
  }

  async function send(submitted: ContentCommand) {
    const { segment, body } = plan(kind, action, submitted.reason);
    const options = { ...SENT_ONCE, signal, method: 'POST', body: body && JSON.stringify(body) };
    const reply = await apiRequest(`/${kind}/${encodeURIComponent(targetId)}/${segment}`, options, token);
    ensure(acknowledges(scope, submitted, reply), '原操作响应尚未确认，请查询当前状态，不要重新提交');
    // Only a stored reply lets a later query settle the command, so it's kept even for a page that is gone.
    const command = await journal.advance(submitted, 'acknowledged');
    ensure(isWanted(), '页面已变化，原响应已保留');
    const found = await readBack(call, command);
    ensure(matches(scope, command, found.row), '当前状态与原响应不一致，请保留记录继续核对');
    return { ...found, command: await journal.advance(command, 'confirmed') };
  }

  gate();
  const busy = () => new Error('这条内容正在处理，请勿重复提交');
  return exclusive(lockOf(scope), busy, async () => {
    try {
      return await send(await prepare());
    } catch (failure) {
      if (isWanted()) reportExpiry(failure, 'CONTENT_COMMAND_SESSION_EXPIRED');
      throw failure;
    }
  });
}

/** Only reads. A command without a reply stays open: someone else may have brought the same state about. */
export function queryContentAction(
  scope: ContentActionScope,
  signal: AbortSignal,
  isCurrent: () => boolean,
  shownPage?: number,
) {
  const busy = () => new Error('这条内容正在处理，请勿重复查询');
  return exclusive(lockOf(scope), busy, async () => {
    const journal = contentManagementJournal(scope);
    let { latest: command } = await journal.read();
    ensure(command, '没有需要核对的原操作记录');
    validateCommand(scope, command);
    const found = await readBack({ ...scope, signal, isCurrent }, command, shownPage);
    if (command.phase === 'prepared') command = await journal.advance(command, 'cancelled');
    if (command.phase === 'acknowledged' && matches(scope, command, found.row)) {
      command = await journal.advance(command, 'confirmed');
    }
    return { ...found, command, confirmed: command.phase === 'confirmed' };
  });
}
