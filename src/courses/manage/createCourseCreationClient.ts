import { nativeEntityId } from '../../core/ids';
import { oneAtATime } from '../../core/journal/exclusive';
import { isSafeInteger, parseJsonRecord, recordOf } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../core/request/scopedRequest';
import { publishStorageScope } from '../../core/session/publishStorage';
import { holdsActively, notAuthorised, requireRight } from '../../core/session/requireRight';
import type { TextStorage } from '../../core/session/sessionStorage';
import { is } from '../../core/shape';
import {
  type AuthoringCreationOptions,
  type AuthoringCreationOutcome,
  createAuthoringCreationRecovery,
} from '../../publishing/creation/journal/createAuthoringCreationRecovery';
import {
  checkedCreationDraft,
  type CourseCreationDraft,
  courseCreationDraft,
  courseCreationPayload,
  draftOfCreationBody,
  emptyCourseCreationDraft,
} from './courseCreationDraft';
import { type CoursePage, readCoursePage } from './readCoursePage';

export interface CourseCreationState {
  /** "local" is a draft on the phone. "created" holds only for the client that has seen the server's course. */
  state: 'empty' | 'local' | 'pending' | 'created';
  draft: CourseCreationDraft;
  courseId: string | null;
  creationRequestKey?: string;
  subjectStatus?: string;
}

export type CourseCreationClient = ReturnType<typeof createCourseCreationClient>;

function draftState(draft: CourseCreationDraft | null): CourseCreationState {
  return { state: draft ? 'local' : 'empty', draft: draft ?? emptyCourseCreationDraft(), courseId: null };
}

function creationState({ record, subject }: AuthoringCreationOutcome): CourseCreationState | null {
  if (!record) return null;
  return {
    state: subject ? 'created' : 'pending',
    draft: draftOfCreationBody(recordOf(parseJsonRecord(record.body))),
    courseId: record.subjectId,
    creationRequestKey: record.creationRequestKey,
    ...(subject && { subjectStatus: subject.status }),
  };
}

/** Keeps the form of a new course on the phone and creates it once. A recorded creation always wins over the form. */
export function createCourseCreationClient(
  session: NonpaymentScope,
  communityId: string,
  storage: TextStorage,
  options: Pick<AuthoringCreationOptions, 'apiUrl' | 'enabled' | 'createKey' | 'beforeForgetting'>,
) {
  const owner = { accountId: nativeEntityId(session.accountId), communityId: nativeEntityId(communityId) };
  const shared = { ...session, ...options, communityId, storage };
  const stored = publishStorageScope({ ...shared, prefix: 'course-create' });
  const recovery = createAuthoringCreationRecovery({ ...shared, kind: 'course' });
  const send = scopedNonpaymentRequest(session);
  const draftRecord = is.exact({
    version: is.equal(2),
    apiOrigin: is.equal(stored.origin),
    accountId: is.equal(owner.accountId),
    communityId: is.equal(communityId),
    draft: courseCreationDraft,
  });

  function check(): void {
    if (!session.token || !session.isCurrent())
      throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  }

  const alone = oneAtATime(
    { storage, space: 'course draft', key: stored.key },
    check,
    refusal('正在处理课程草稿，请勿重复操作'),
  );

  async function readDraft(): Promise<CourseCreationDraft | null> {
    check();
    const text = await stored.read();
    check();
    if (text === null) return null;
    const damaged = refusal('上次课程创建记录无法确认，请保留记录并联系管理员');
    return draftRecord.require(parseJsonRecord(text), damaged).draft;
  }

  const write = (draft: CourseCreationDraft) =>
    stored.write(JSON.stringify({ version: 2, apiOrigin: stored.origin, ...owner, draft }));

  const stateAfter = async (outcome: Promise<AuthoringCreationOutcome>) =>
    creationState(await outcome) ?? draftState(await readDraft());

  /** A damaged draft is neither replaced nor removed. */
  async function replaceDraft(draft: CourseCreationDraft | null): Promise<CourseCreationState> {
    const recorded = creationState(await recovery.restore());
    if (recorded) return recorded;
    await readDraft();
    if (draft) await write(draft);
    else await stored.remove();
    check();
    return draftState(draft);
  }

  return {
    enabled: recovery.enabled,
    restore: () => stateAfter(recovery.restore()),
    resume: () => alone(() => stateAfter(recovery.lookup())),
    saveLocal: (form: CourseCreationDraft) => alone(() => replaceDraft(checkedCreationDraft(form))),
    discardLocal: () => alone(() => replaceDraft(null)),

    async create(form: CourseCreationDraft): Promise<CourseCreationState> {
      const body = courseCreationPayload(form);
      return alone(async () => {
        const saved = await readDraft();
        // What was saved follows the form, so that it is known again as this course's once that is put away. It does so
        // only as the request leaves: until then, the member may give up what they have typed since.
        const follow = async () => saved && write(form);
        const state = creationState(await recovery.create(body, follow));
        if (!state) throw new NonpaymentInputError('创建结果尚未确认，请保留原记录');
        return state;
      });
    },

    acknowledge: (requestKey: string) =>
      alone(async () => {
        const made = creationState(await recovery.restore());
        await recovery.acknowledge(requestKey);
        // The publish tab creates courses too, and a draft of another one has nothing to do with them.
        const saved = await readDraft();
        if (saved && saved.title.trim() !== made?.draft.title) return draftState(saved);
        await stored.remove();
        return draftState(null);
      }),

    async page(page: number, pageSize = 20): Promise<CoursePage> {
      if (!isSafeInteger(page, 1, 100_000) || !isSafeInteger(pageSize, 1, 100)) {
        throw new NonpaymentInputError('课程分页无效，请重新加载');
      }
      await requireRight(send, owner, holdsActively('course.manage'), notAuthorised);
      const reply = await send(`/communities/${communityId}/courses/page?page=${page}&pageSize=${pageSize}`);
      return readCoursePage(reply, communityId, page, pageSize);
    },
  };
}
