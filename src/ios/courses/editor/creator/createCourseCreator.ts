/*
 * Keeps the form of a new course in observable state and carries it through creation, recovery and
 * the start of the next course. State and operations belong to the creator, while `under` binds
 * the actions to one stay and drops late results once that stay is over. `load` has to succeed
 * first, since edits, cover picking and creation are accepted only when the form is loaded, idle
 * and free of other work. A creation ends as created, back at idle, or as unknown when the stored
 * record can't rule out that the request left. The stored record, not this state, decides which of
 * these holds after a failure.
 */
import { createViewState } from '../../../../core/createViewState';
import { createOperations } from '../../../../core/currentness/createOperations';
import { ensure } from '../../../../core/ensure';
import { isConfirmed } from '../../../../core/isConfirmed';
import { readFailure } from '../../../failureSentences';
import { mainCreationFlags } from '../../../publishing/creationPolicy';
import { mainEditableStorage } from '../../../publishing/drafts/mainEditableDraft';
import { mainCreationStatusText } from '../../../publishing/quick/mainCreationStatus';
import { type CourseAuthorDraftRecord, courseAuthorDraftStorage } from '../drafts/courseAuthorDraftStorage';
import { createArticleCourse } from '../model/createArticleCourse';
import {
  canBeQueried,
  courseCreationPendingMessage,
  type CreatedCourse,
  createFullCourse,
  CREATION_SHUT,
  recoverFullCourse,
} from './courseCreation';
import { BLANK_FORM, formIn, hasNewInput, type NewCourseForm } from './newCourseForm';
import { pickCourseCover } from './pickCourseCover';

export interface CreatorState {
  form: NewCourseForm;
  phase: 'idle' | 'creating' | 'unknown' | 'created';
  /**
   * Stays false after a failed read, so nothing can be edited or submitted while a pending
   * creation might sit unread in storage.
   */
  loaded: boolean;
  /**
   * Can be set while the phase is still unknown: a record with both a receipt and the pending flag
   * gives exactly that.
   */
  created: CreatedCourse | null;
  /** The pending creation can be asked about. */
  recoverable: boolean;
  /** The plain record on the phone, for the device draft to offer. */
  offered: NewCourseForm | null;
}

/** One stay of the screen in front of the author, with one session. */
interface CreatorStay {
  token: string;
  isCurrent: () => boolean;
  onCreated: (courseId: string) => void;
}

const confirmedAs = (status: string) => `已确认课程记录：${mainCreationStatusText(status)}`;

function greeting({
  pending,
  creation,
  receiptId,
  confirmedStatus = 'draft',
}: CourseAuthorDraftRecord): string {
  // The order matters, because one record can meet several conditions. A conflict outranks the
  // pending flag, and a pending record with a receipt still gets the pending message.
  if (creation?.conflict) return '原课程创建记录不一致，已停止重复创建；请保留草稿联系支持核对';
  if (pending) return courseCreationPendingMessage;
  return receiptId ? `${confirmedAs(confirmedStatus)}；不会自动再次创建` : '已恢复本机课程草稿；尚未发布';
}

/** The form of a course that doesn't exist yet, up to its creation. */
export function createCourseCreator(accountId: string, communityId: string, first: NewCourseForm) {
  const storage = courseAuthorDraftStorage(accountId, communityId);
  const operations = createOperations(readFailure('当前账号未获准创建此课程，请检查权限和资料'));
  // Leaves out `loaded` on purpose of `startAnother`: spreading this over a loaded state keeps it
  // loaded, so the new blank form can be edited at once.
  const blank = { phase: 'idle', created: null, recoverable: false, offered: null } as const;
  const { getSnapshot, subscribe, change } = createViewState<CreatorState>({
    ...blank,
    form: first,
    loaded: false,
  });
  const recordOf = (form: NewCourseForm): CourseAuthorDraftRecord => ({
    version: 1,
    accountId,
    communityId,
    ...form,
    pending: false,
    receiptId: null,
  });

  function takeRecord(record: CourseAuthorDraftRecord, isSlotEmpty: boolean): string | void {
    const { pending, receiptId, confirmedStatus: status = 'draft' } = record;
    const form = formIn(record);
    // A record that was sent or confirmed takes over the form regardless of what was handed over,
    // and the phase it sets blocks a second creation.
    if (pending || receiptId) {
      const created = receiptId ? { id: receiptId, status } : null;
      change({ form, created, phase: pending ? 'unknown' : 'created', recoverable: canBeQueried(record) });
      return greeting(record);
    }
    // The blank record that a fresh start leaves is no draft, and must not replace what was handed over.
    if (!hasNewInput(form)) return;
    change({ offered: form });
    // With something in the device draft's slot, the stored form is merely offered and the current
    // form stays. Only an empty slot lets it move straight into the form.
    if (!isSlotEmpty) return;
    change({ form });
    return greeting(record);
  }

  function under({ token, isCurrent, onCreated }: CreatorStay) {
    const { run, askAndRun, say } = operations.under(isCurrent);
    const context = { token, accountId, communityId };
    function isEditable(): boolean {
      const { busy, asking } = operations.getSnapshot();
      // An open question counts as busy too, so the form can't be edited while the author is being
      // asked to confirm it.
      return isCurrent() && getSnapshot().loaded && getSnapshot().phase === 'idle' && !busy && !asking;
    }

    const load = () =>
      run(
        async (running) => {
          change({ loaded: false });
          const record = await storage.read();
          // A slot that can't be read counts as empty and doesn't fail the load. A failed read of
          // the course record does fail it.
          const slot = await mainEditableStorage(accountId, 'course')
            .read()
            .catch(() => null);
          if (!running.isCurrent()) return;
          const message = record ? takeRecord(record, !slot) : undefined;
          // Comes after the record was taken over, so `isEditable` can't turn true while the old
          // form or phase is still showing.
          change({ loaded: true });
          return message;
        },
        () => '本机课程草稿读取失败，请重试；为避免重复创建，暂不提交',
      );

    async function pickCover(): Promise<void> {
      if (!isEditable()) return;
      await run(async (running) => {
        const coverFile = await pickCourseCover(running.isCurrent);
        if (!coverFile) return;
        change({ form: { ...getSnapshot().form, coverFile } });
        return '已选择本机封面，尚未上传；创建课程后可确认上传到该课程。';
      }, readFailure('无法选择封面，请检查本机图片'));
    }

    async function create(): Promise<void> {
      if (!isEditable()) return;
      if (!mainCreationFlags().publish) return say(CREATION_SHUT);
      const { form } = getSnapshot();
      try {
        // Run for its checks alone: the result is dropped, and input it rejects ends here, before
        // the author is asked anything.
        createArticleCourse(form.metadata, form.chapters);
      } catch (error) {
        return say(readFailure('请检查课程资料')(error));
      }
      // Each change puts a new form object into the state, so the identity check makes the answer
      // count only for the very form that was on screen when the question was asked.
      const ask = async () =>
        (await isConfirmed(
          '保存多章节课程草稿？',
          '将按当前填写的分类、价格、章节和课时保存未发布草稿；不会发布或收款。',
          { text: '确认保存草稿' },
          '继续编辑',
        )) && getSnapshot().form === form;

      await askAndRun(ask, async (running) => {
        change({ phase: 'creating' });
        try {
          const created = await createFullCourse(context, recordOf(form), running.signal, running.isCurrent);
          change({ phase: 'created', created });
          onCreated(created.id);
        } catch (error) {
          // Only the record knows whether the request may have left. One that can't be read may be pending.
          const stored = await storage.read().catch(() => undefined);
          if (!running.isCurrent()) return;
          // A failed read gives undefined and counts as open. No record at all gives null, which
          // is not open, so the phase returns to idle and the error is rethrown. A stored record
          // is open exactly when it's pending.
          const isOpen = stored === undefined || stored?.pending;
          change({
            phase: isOpen ? 'unknown' : 'idle',
            recoverable: !!stored?.pending && canBeQueried(stored),
          });
          if (isOpen) return courseCreationPendingMessage;
          throw error;
        }
      });
    }

    async function recover(): Promise<void> {
      if (!getSnapshot().recoverable || !mainCreationFlags().recovery) return;
      await run(
        async (running) => {
          const created = await recoverFullCourse(context, running.signal, running.isCurrent);
          if (!created) return '暂未查到这次课程创建结果，原草稿已保留；不要重新创建';
          change({ phase: 'created', created });
          // A course found in another status, for example already published, is reported in the
          // message but not passed to `onCreated`.
          if (created.status === 'draft') onCreated(created.id);
          return `${confirmedAs(created.status)}；没有再次创建或发布`;
        },
        () => '原课程资料尚未确认，已保留草稿，请稍后查询，不要重复创建',
      );
    }

    async function startAnother(): Promise<void> {
      const { phase, created } = getSnapshot();
      if (phase !== 'created' || !created) return;
      await askAndRun(
        () =>
          isConfirmed(
            '新建另一门课程？',
            '已创建的课程不会被删除。本机将开始一份空白草稿，不会自动创建或发布。',
            {
              text: '开始新草稿',
            },
          ),
        async () => {
          // Storage goes first and refuses if its record no longer carries this receipt. The state
          // is reset only afterwards, so a failure leaves the created course on display.
          await storage.startNew(recordOf(BLANK_FORM), created.id);
          change({ ...blank, form: BLANK_FORM });
          return '已开始新的本机草稿，尚未创建或发布';
        },
        () => '本机草稿暂无法更新，请稍后重试',
      );
    }

    return {
      load,
      pickCover,
      create,
      recover,
      startAnother,
      // Ignored without a message when the form isn't editable. `fields` gets the current form and
      // returns just what changes.
      edit(fields: (form: NewCourseForm) => Partial<NewCourseForm>): void {
        const { form } = getSnapshot();
        if (isEditable()) change({ form: { ...form, ...fields(form) } });
      },
    };
  }

  return {
    getSnapshot,
    subscribe,
    operations,
    under,
    /** The stay has ended. A creation that it cut off may have reached the server. */
    interrupt(): void {
      // Read before the phase is changed, because the callback below still needs to know whether a
      // creation was cut off.
      const wasCreating = getSnapshot().phase === 'creating';
      if (wasCreating) change({ phase: 'unknown', recoverable: true });
      operations.interrupt(({ message }) => (wasCreating ? courseCreationPendingMessage : message));
    },
    // Rejects for a pending or confirmed creation, and also when the record can't be read. No
    // record or a plain draft passes.
    async requireNoCreation(): Promise<void> {
      const record = await storage.read();
      ensure(!record?.pending && !record?.receiptId, '原课程创建记录仍需核对');
    },
  };
}
