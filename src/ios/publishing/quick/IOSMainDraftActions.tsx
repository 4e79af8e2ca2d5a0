/*
 * Turns the state of a quick draft into the notices and buttons under its form. It keeps no state
 * of its own: what is shown follows from `draft` at each render, and presses call the draft's own
 * methods. A pending creation adds a sentence on its outcome and buttons to view or query it,
 * while a completed one offers a new draft.
 */
import { Notice, SpacedButton } from '../../../ui/widgets';
import type { IOSDraftActionBarProps } from '../../forms/draftActions';
import { IOSDraftActionBar } from '../../forms/IOSDraftActionBar';
import { Notices } from '../../forms/Notices';
import { mainCreationStatusText } from './mainCreationStatus';
import type { MainPublishRecord } from './mainPublishRecord';
import { isGivenAway } from './quickDraftState';
import type { MainPublishDraft } from './useIOSMainPublishDraft';

interface ActionsProps extends Pick<IOSDraftActionBarProps, 'preview' | 'submit'> {
  draft: MainPublishDraft;
}

/**
 * The order of the checks decides: a conflict at stage 'plaza' gets the conflict sentence, not the
 * plaza one. After that, either a request key or a receipt is enough for the record to be queried.
 */
function pendingSentence(pending: NonNullable<MainPublishRecord['pending']>): string {
  if (pending.conflict) return '这次创建记录存在冲突，请保留草稿并联系支持核对；不会再次发布。';
  if (pending.stage === 'plaza') return '内容已有发布编号，广场投稿结果尚待核对；不会再次投稿。';
  return pending.creationRequestKey || pending.receiptId
    ? '这次发布结果尚待核对，可按原记录查询，不会重复提交。'
    : '这份旧记录没有可查询的发布编号，原草稿已保留；请勿重复发布。';
}

const completedSentence = (status: unknown) =>
  status === 'published'
    ? '这份内容已确认发布，不会再次创建。'
    : `已确认原创建记录，当前状态：${mainCreationStatusText(status)}；不会再次创建或自动发布。`;

const light = (title: string, onPress: () => void, disabled = false) => (
  <SpacedButton variant="light" {...{ title, onPress, disabled }} />
);

/** The notices and buttons under a quick form. */
export function IOSMainDraftActions({ draft, preview, submit }: ActionsProps) {
  const { record, editable, phase, loaded, locked, editableReadable, hasInput, hasSavedDraft } = draft;
  const pending = record?.pending;
  // The buttons for a pending record are held back by 'working', whereas the action bar needs the
  // phase to be 'idle'.
  const isWorking = phase === 'working';
  // The bar's `scopeKey` changes with the owner, either revision or the phase. A handler passed as
  // `undefined` withholds restoring or deleting, and a pending record is viewed through its own
  // button instead.
  return (
    <>
      <Notices
        texts={[
          '草稿仅保存在本机，未填完也可保存；只有最后确认发布才会提交内容。',
          !draft.canPublish && '发布暂未开放，可先保存草稿和预览。',
        ]}
      />
      <Notices answer texts={[draft.message]} />
      <Notices
        texts={[
          draft.foreignDraft &&
            '已保存的同类草稿属于其他社群或完整表单。请回到对应页面恢复，或填写后确认覆盖。',
          !!record?.fullEditor && '原输入与原本机草稿均已保留，请继续完整表单；不会从简表重复发布。',
        ]}
      />
      {record?.fullEditor && light('新建另一份简表草稿', draft.startNew, phase !== 'idle')}
      {!(loaded && editableReadable) && light('重新读取本机草稿', draft.reload)}
      {pending && <Notice>{pendingSentence(pending)}</Notice>}
      <IOSDraftActionBar
        {...{ hasInput, hasSavedDraft, preview, submit }}
        scopeKey={JSON.stringify([draft.owner, record?.revision, editable?.revision, phase])}
        disabled={phase !== 'idle'}
        draftDisabled={locked || !editableReadable}
        onSave={draft.save}
        onRestore={isGivenAway(record) ? undefined : draft.restore}
        onDelete={locked ? undefined : draft.remove}
      />
      {pending && light('查看待核对内容', draft.restore, !loaded || isWorking)}
      {!!(pending?.creationRequestKey || pending?.receiptId) &&
        light('查询原发布记录', draft.queryOriginal, isWorking || !draft.canRecover || pending.conflict)}
      {draft.completed && (
        <>
          <Notice>{completedSentence(record?.lastSubjectStatus)}</Notice>
          {light('新建另一份草稿', draft.startNew, locked)}
        </>
      )}
    </>
  );
}
