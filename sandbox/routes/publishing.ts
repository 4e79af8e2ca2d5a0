/*
 * Creates posts in a community and submits existing content to the plaza. Both handlers start with
 * managedCommunity, which ties the request to a community and a capability. A new post goes into
 * one of two lists, published or unpublished, and a submission can only name content from the
 * published one. A submission is answered as pending at once, while a callback queued in
 * world.later acts on the verdict.
 */
import { randomUUID } from 'node:crypto';

import { isFilledText } from '../../src/core/text';
import { found } from '../answers';
import { refuse, routes } from '../route';
import { type Post, postView } from '../world/posts';
import { paidPartOf, setPostFiles } from '../world/postUploads';
import { managedCommunity } from './communities';

const SUBJECT_TYPES = ['post', 'activity', 'course'] as const;

/** New posts, and the way to the plaza. Texts are kept exactly as they come, and a request sent twice counts twice. */
export const publishingRoutes = routes({
  'POST /communities/{id}/posts': ({ account, params, body: sent }, world) => {
    const community = managedCommunity(world, params.id, account, 'content.publish');
    const { title, body, status, attachmentIds = [], paidContent } = sent;
    // An empty title passes, since only its type and length are checked, but the body must hold
    // text.
    const hasTexts =
      typeof title === 'string' && title.length <= 200 && isFilledText(body) && body.length <= 50_000;
    if (!hasTexts || (status !== 'published' && status !== 'draft')) {
      throw refuse(400, 'VALIDATION_ERROR', '标题或正文无效');
    }
    // Paid content needs a second capability, and it is checked before anything is built.
    if (paidContent !== undefined) managedCommunity(world, params.id, account, 'content.manage');

    const id = randomUUID();
    const post: Post = {
      id,
      communityId: community.id,
      authorId: account.id,
      title,
      body,
      contentColumn: '',
      featured: false,
      createdAt: world.timestamp(),
      likes: { by: new Set(), others: 0 },
      saves: { by: new Set(), others: 0 },
      attachments: [],
      paid: paidPartOf(paidContent),
    };
    // The post is in neither list yet, so a refusal thrown here leaves no half-made post behind.
    setPostFiles(world, post, attachmentIds, account);
    // Only a draft carries a status field.
    if (status === 'draft') world.unpublishedPosts.push(Object.assign(post, { status: 'draft' as const }));
    else world.posts.all.push(post);
    return postView(world, post, account);
  },

  'POST /plaza/submissions': ({ account, body }, world) => {
    const community = managedCommunity(world, String(body.communityId), account, 'plaza.submit');
    const subjectType = SUBJECT_TYPES.find((type) => type === body.subjectType);
    const subjects = { post: world.posts.all, activity: world.activities.all, course: world.courses.all };
    // An unknown type, an unknown id and content of another community all end in the same answer.
    const subject = found(
      subjectType &&
        subjects[subjectType].find(
          ({ id, communityId }) => id === body.subjectId && communityId === community.id,
        ),
      'POST_NOT_FOUND',
      '内容不存在',
    );
    const submission = { submissionId: randomUUID(), subjectType: subjectType!, subjectId: subject.id };

    // The callback keeps the subject itself and reads its title when the verdict comes. Approval
    // puts the submission at the front of the plaza, while a notification goes out either way.
    world.later.add('plaza review', (verdict) => {
      if (verdict === 'approved') world.plaza.all.unshift({ ...submission, approvedAt: world.timestamp() });
      // Only posts have an author here. That author is told even when someone else submitted the
      // post; for an activity or a course the submitter is told.
      const isPost = 'authorId' in subject;
      world.notifications.tell(isPost ? subject.authorId : account.id, {
        category: 'content',
        title: verdict === 'approved' ? '广场投稿已通过' : '广场投稿未通过',
        body: isPost ? subject.title || subject.body.slice(0, 40) : subject.title,
        action: { screen: isPost ? 'postDetail' : submission.subjectType, entityId: subject.id },
      });
    });
    return {
      ...submission,
      community: { id: community.id, name: community.name },
      submittedByUserId: account.id,
      status: 'pending_review',
    };
  },
});
