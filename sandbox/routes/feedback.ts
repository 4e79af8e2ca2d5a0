/*
 * Takes feedback with optional pictures and later answers it. A picture is announced first, which
 * yields a reference and an upload grant. Sending the feedback exchanges each reference for its
 * object key, provided that the file has arrived. The stored feedback then waits in world.later
 * until a verdict makes answer fill in the reply and announce it.
 */
import { randomUUID } from 'node:crypto';

import { is } from '../../src/core/shape';
import { pageOf } from '../answers';
import { refuse, routes } from '../route';
import { announcedPicture } from '../storage/announcedPicture';
import type { World } from '../world';
import { type Feedback, feedbackAnswered } from '../world/feedback';
import type { Verdict } from '../world/later';

/**
 * In a request, imageUrls holds the references given out by the attachment route, six at most.
 */
const submission = is.record({
  category: is.oneOf(['suggestion', 'bug', 'complaint', 'payment', 'content', 'other']),
  title: is.text(2, 160),
  body: is.text(5, 5000),
  imageUrls: is.list(is.string, 0, 6),
});

/** What members tell the platform's staff, who answer later. */
export const feedbackRoutes = routes({
  'GET /me/feedback': (request, { feedback }) =>
    pageOf(
      request,
      feedback.all.filter(({ userId }) => userId === request.account.id),
    ),

  'POST /feedback/attachments/init': ({ account, body }, { feedback, storage }) => {
    // The folder carries the account id, and the size limit is 10 MiB, or 10,485,760 bytes.
    const picture = announcedPicture(body, {
      folder: `feedback/${account.id}`,
      endings: { 'image/jpeg': 'jpg', 'image/png': 'png' },
      maxBytes: 10 * 1024 * 1024,
    });
    const reference = `fdoc1.${randomUUID()}.${randomUUID()}`;
    // This entry ties the reference to its owner and file; uploadedKey can't accept a reference
    // without it.
    feedback.attachments.set(reference, { userId: account.id, objectKey: picture.objectKey });
    return { reference, upload: storage.grant(picture) };
  },

  'POST /feedback': ({ account, body }, world) => {
    const sent = submission.require(body, () => refuse(400, 'VALIDATION_ERROR', '反馈内容无效'));
    const createdAt = world.timestamp();
    // The imageUrls below replace the references spread from the request. A picture that is
    // refused throws while this object is built, so no feedback is stored.
    const feedback: Feedback = {
      ...sent,
      id: randomUUID(),
      userId: account.id,
      status: 'submitted',
      imageUrls: sent.imageUrls.map((reference) => uploadedKey(world, account.id, reference)),
      adminReply: null,
      repliedAt: null,
      resolvedAt: null,
      createdAt,
      updatedAt: createdAt,
    };
    world.feedback.all.unshift(feedback);
    world.later.add('feedback reply', (verdict) => answer(world, feedback, verdict));
    return feedback;
  },
});

function uploadedKey({ feedback, storage }: World, userId: string, reference: string): string {
  const attachment = feedback.attachments.get(reference);
  // An unknown reference, one of another member and a file that hasn't arrived all get the same
  // refusal.
  if (attachment?.userId !== userId || !storage.arrived(attachment.objectKey)) {
    throw refuse(400, 'VALIDATION_ERROR', '证据图片尚未上传');
  }
  return attachment.objectKey;
}

function answer(world: World, feedback: Feedback, verdict: Verdict): void {
  // Any verdict other than 'approved' closes the feedback. Both outcomes carry a reply and its
  // time, but only a resolved one gets resolvedAt.
  const isResolved = verdict === 'approved';
  feedback.status = isResolved ? 'resolved' : 'closed';
  feedback.adminReply = isResolved
    ? '已收到并转给相关同事处理，感谢你的反馈。'
    : '经核实，暂未发现所述问题。';
  feedback.updatedAt = feedback.repliedAt = world.timestamp();
  feedback.resolvedAt = isResolved ? feedback.repliedAt : null;
  // The event comes last so that its listeners find the status, reply and times already set.
  feedbackAnswered.emit(feedback, world);
}
