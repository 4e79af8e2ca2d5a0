import { nativeEntityId } from '../../core/ids';
import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../core/request/scopedRequest';
import { holdsActively, notAuthorised, requireRight } from '../../core/session/requireRight';
import { courseEditVersion, type ManagedCourse } from './managedCourse';
import { readManagedCourse, requireSameCourse, unconfirmedCourse } from './readManagedCourse';
import { type ArticleCourseDraft, articleDraftPayload, requireArticlesSaved } from './saving/articleDraft';

/** Reads a course for someone who has just proved that they may manage it. */
export function createCourseAuthorClient(context: NonpaymentScope, communityId: string, courseId: string) {
  const holder = { accountId: context.accountId, communityId: nativeEntityId(communityId) };
  const path = `/courses/${nativeEntityId(courseId)}`;
  const send = scopedNonpaymentRequest(context);
  const authorize = () => requireRight(send, holder, holdsActively('course.manage'), notAuthorised);
  const read = async () => readManagedCourse(await send(`${path}/manage`), communityId, courseId);
  let isSaving = false;

  async function load(): Promise<ManagedCourse> {
    await authorize();
    return read();
  }

  async function saveArticles(baseline: ManagedCourse, draft: ArticleCourseDraft): Promise<ManagedCourse> {
    const fresh = await load();
    if (courseEditVersion(fresh, unconfirmedCourse) !== courseEditVersion(baseline, unconfirmedCourse)) {
      throw new NonpaymentInputError('课程编辑版本已变化，请重新加载后再保存');
    }
    if (fresh.updatedAt !== baseline.updatedAt) {
      throw new NonpaymentInputError('课程已由其他操作更新，请重新加载后编辑');
    }
    const payload = articleDraftPayload(fresh, draft);
    const reply = await send(path, { method: 'PATCH', body: JSON.stringify(payload) });
    requireArticlesSaved(readManagedCourse(reply, communityId, courseId), payload);
    const saved = await read();
    requireArticlesSaved(saved, payload);
    await authorize();
    return saved;
  }

  return {
    load,
    async operations(): Promise<unknown> {
      await authorize();
      const reply = await send(`${path}/operations`);
      requireSameCourse(recordOf(reply).course, communityId, courseId);
      return reply;
    },
    /** Saves a free draft that has only articles. It keeps no record on the phone. */
    async save(baseline: ManagedCourse, draft: ArticleCourseDraft): Promise<ManagedCourse> {
      if (isSaving) throw new NonpaymentInputError('正在保存原草稿，请勿重复提交');
      isSaving = true;
      try {
        return await saveArticles(baseline, draft);
      } finally {
        isSaving = false;
      }
    },
  };
}
