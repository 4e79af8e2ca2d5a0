/*
 * Saves, restores, deletes and restarts a quick draft, and hands it to the full editor. Two stores
 * are involved: the journal holds the creation record and the slot holds the editable draft, each
 * with its own revision. An action notes what the form held, asks first where input or a draft
 * would be lost, then works inside `perform` or `confirmAndPerform`. There it passes the expected
 * revisions on or compares them with a fresh read, and gives the outcome to `take`. A pending
 * creation can be shown again but not overwritten, deleted or restarted.
 */
import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import { legacyEditableFields } from '../drafts/legacyEditableFields';
import { emptyMainPublishFields, type MainPublishFields, mainPublishFingerprint } from './mainPublishFields';
import { isGivenAway, savedFields, showing } from './quickDraftState';
import { type QuickDraftStay, type QuickOperation, revisionOf } from './quickDraftStay';

/** The slot is only written while the journal is as the form last saw it. */
async function unchangedJournal({ journal, state }: QuickDraftStay) {
  // Read afresh, since the record in the form's state may be out of date. A record that was given
  // away is refused even at an unchanged revision.
  const record = await journal.read();
  ensure(
    revisionOf(record) === revisionOf(state().record) && !isGivenAway(record),
    '原创建记录已变化，请重新核对',
  );
  return record;
}

export async function save(stay: QuickDraftStay): Promise<void> {
  // The fields are taken before any dialog opens, so the input saved is that of the moment `save`
  // was called.
  const { fields, record: held, editable, editableReadable } = stay.state();
  const { communityId } = stay.scope;
  if (!editableReadable) return;
  if (held?.pending) return stay.say('这次提交结果尚待核对，不能覆盖原草稿');

  async function write({ take, isCurrent }: QuickOperation) {
    const record = await unchangedJournal(stay);
    const saved = await stay.slot.save(
      communityId,
      { editor: 'quick', fields },
      revisionOf(editable),
      isCurrent,
    );
    take({ record, editable: saved, ...showing(fields) });
    return '草稿已保存在本机，尚未提交或发布';
  }

  const own = savedFields(stay.state(), communityId);
  // With an own draft the question is asked only if its fields differ. Without one, any value in
  // the slot belongs elsewhere and also needs consent. An empty slot or an identical own draft is
  // written straight away.
  const replacesAnother = own ? !isSameJsonText(own, fields) : editable?.value;
  if (!replacesAnother) return stay.perform(write);
  await stay.confirmAndPerform(
    '覆盖本机草稿？',
    '将覆盖当前账号的同类本机草稿；其他社群的旧草稿也会被替换。取消保留两边内容，不会修改线上内容或创建记录。',
    write,
  );
}

export async function restore(stay: QuickDraftStay): Promise<void> {
  const { journal, slot, scope } = stay;
  const held = stay.state();
  // A pending record can be shown even when the editable draft is unreadable.
  if (!held.record?.pending && !(held.editableReadable && savedFields(held, scope.communityId))) return;

  await stay.confirmAndPerform(
    '恢复本机草稿？',
    '将用已保存内容替换本页输入；尚未提交或发布。',
    async ({ take, isCurrent }) => {
      const record = await journal.read();
      ensure(revisionOf(record) === revisionOf(held.record), '本机草稿已变化，请重新读取后确认');
      // Pending input comes from the journal, and this branch ends before the slot is read or
      // written.
      if (record?.pending) {
        take({ record, ...showing(record.pending.fields) });
        return '已显示待核对内容，不会自动再次发布';
      }
      let editable = await slot.read();
      ensure(revisionOf(editable) === revisionOf(held.editable), '可编辑草稿已变化，请重新读取');
      if (!editable) {
        // The slot is empty, so an older draft kept in the journal is copied into it. The `null`
        // says that no earlier revision is expected there.
        const older = legacyEditableFields(record);
        ensure(older, '原记录不是可编辑草稿，已保留');
        editable = await slot.save(scope.communityId, { editor: 'quick', fields: older }, null, isCurrent);
      }
      const fields = savedFields({ record, editable }, scope.communityId);
      ensure(fields, '没有可恢复的同社群草稿');
      take({ record, editable, ...showing(fields) });
      return '本机草稿已恢复，可继续编辑';
    },
  );
}

export async function remove(stay: QuickDraftStay): Promise<void> {
  const held = stay.state();
  if (!held.editableReadable) return;
  if (held.record?.pending) return stay.say('这次提交结果尚待核对，不能删除原记录');

  await stay.confirmAndPerform(
    '删除本机草稿？',
    '只删除当前账号的同类可编辑草稿；当前输入、原创建记录和线上内容不变。',
    async ({ take, isCurrent }) => {
      const record = await unchangedJournal(stay);
      const editable = await stay.slot.discard(stay.scope.communityId, revisionOf(held.editable), isCurrent);
      // No `fields` are taken here, so the typed input stays; just the baseline becomes that of an
      // empty form.
      take({ record, editable, baseline: mainPublishFingerprint(emptyMainPublishFields()) });
      return '本机草稿已删除，当前输入仍保留';
    },
  );
}

export async function startNew({ state, journal, confirmAndPerform }: QuickDraftStay): Promise<void> {
  const held = state().record;
  if (held?.pending) return;
  await confirmAndPerform(
    '新建另一份草稿？',
    '当前输入将清空，原创建记录和线上内容仍保留。',
    async ({ take, isCurrent }) => {
      // The journal is awaited before `take` runs, so a failed write leaves the input in place.
      take({
        record: await journal.startNew(revisionOf(held), isCurrent),
        ...showing(emptyMainPublishFields()),
      });
      return '可以开始新的草稿';
    },
  );
}

/** Hands the form to a full editor, once, and answers its fields; null if that didn't happen. */
export async function claimFullEditor(
  { state, journal, perform }: QuickDraftStay,
  expectedFingerprint: string,
) {
  // The operation returns a sentence for the form, so the fields leave through this object. It
  // stays null unless a claim succeeds.
  const result: { claimed: MainPublishFields | null } = { claimed: null };
  await perform(async ({ take, isCurrent }) => {
    const { fields, record: held } = state();
    ensure(mainPublishFingerprint(fields) === expectedFingerprint, '原输入已变化，请重新确认进入完整表单');
    ensure(!held?.pending && !held?.publishedFingerprint, '原创建记录尚待处理，不能另开完整表单重复提交');
    // A record already handed over answers its stored fields again without a second write.
    if (held?.fullEditor) {
      result.claimed = held.fields;
      return;
    }
    const record = await journal.handoff(fields, revisionOf(held), isCurrent);
    take({ record, ...showing(record.fields) });
    result.claimed = record.fields;
    return '原输入已保留，请在完整表单继续；简表不会重复提交';
  });
  return result.claimed;
}
