import { API_URL } from '../../core/api';
import { isDateTime } from '../../core/dateTime';
import { ensure } from '../../core/ensure';
import { uuid } from '../../core/ids';
import { queued } from '../../core/journal/exclusive';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { dottedCodePoints } from '../../core/journal/keySpellings';
import { isKeyOf, isSameJsonText, recordOf } from '../../core/json';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { CONTENT_STATUS_LABELS, type ManagedContentKind } from '../../management/content/managedContentPage';
import { ACTION_LABELS } from './contentActionRules';
import { STATUSES_OF, validId } from './managedContentRows';

export interface ContentTarget {
  accountId: string;
  communityId: string;
  kind: ManagedContentKind;
  targetId: string;
}

type Phase = 'prepared' | 'submitted' | 'acknowledged' | 'confirmed' | 'cancelled';

const NEXT_PHASES: Record<Phase, Phase[]> = {
  prepared: ['submitted', 'cancelled'],
  submitted: ['acknowledged', 'cancelled'],
  acknowledged: ['confirmed'],
  confirmed: [],
  cancelled: [],
};

const validCommand = is.record({
  action: is.keyOf(ACTION_LABELS),
  postId: validId,
  sourcePage: is.integer(1),
  reason: is.text(0, 500).where((reason) => reason === reason.trim()),
  original: is.record({ status: is.keyOf(CONTENT_STATUS_LABELS), pinned: is.boolean, featured: is.boolean }),
  id: is.matching(/^[0-9a-f-]{36}$/i),
  phase: is.keyOf(NEXT_PHASES),
  createdAt: isDateTime,
});
export type ContentCommand = Checked<typeof validCommand>;

export const isPending = (command: ContentCommand | null) =>
  command !== null && NEXT_PHASES[command.phase].length > 0;

const recordFor = (scope: object) =>
  is.record({
    version: is.equal(1),
    scope: is.readBy(recordOf).where((stored) => isSameJsonText(stored, scope)),
    latest: is.nullable(validCommand),
    history: is.list(validCommand.where((command) => !isPending(command))),
  });
export type ContentCommandRecord = Checked<typeof recordFor>;

/** What this phone has done to one post or comment. Nothing is ever removed from it. */
export function contentManagementJournal({ accountId, communityId, kind, targetId }: ContentTarget) {
  ensure(
    [accountId, communityId, targetId].every((id) => validId.read(id)) && isKeyOf(STATUSES_OF, kind),
    '内容操作归属无法核对',
  );
  const scope = { accountId, communityId, kind, targetId, api: API_URL };
  const key = `ztv_content_command_v1_${dottedCodePoints(JSON.stringify(scope))}`;
  const lock = { storage, space: 'content commands', key };
  const damaged = () => new Error('原内容操作记录无法核对，请保留记录，不要重新提交');
  const stored = createTypedRecord({ storage, key, shape: recordFor(scope), damaged, unsaved: null });
  const load = async (): Promise<ContentCommandRecord> =>
    (await stored.read()) ?? { version: 1, scope, latest: null, history: [] };

  return {
    read: () => queued(lock, load),

    begin: (fields: Omit<ContentCommand, 'id' | 'phase' | 'createdAt'>, stillValid: () => boolean) =>
      queued(lock, async () => {
        const record = await load();
        const { latest, history } = record;
        ensure(!isPending(latest), '这条内容的原操作尚未确认，不能重复提交');
        const createdAt = new Date().toISOString();
        const command = validCommand.read({ ...fields, id: uuid(), phase: 'prepared', createdAt });
        ensure(command && stillValid(), '本次操作已停止，请重新核对内容');
        await stored.write({ ...record, latest: command, history: latest ? [...history, latest] : history });
        return command;
      }),

    advance: (command: ContentCommand, phase: Phase) =>
      queued(lock, async (): Promise<ContentCommand> => {
        const record = await load();
        ensure(isSameJsonText(record.latest, command), '原操作记录已变化，不能覆盖');
        ensure(NEXT_PHASES[command.phase].includes(phase), '原操作阶段不能跳过或重复');
        const latest = { ...command, phase };
        await stored.write({ ...record, latest });
        return latest;
      }),
  };
}
