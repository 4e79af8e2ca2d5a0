/*
 * Puts one post on screen with its detail, sharing, reporting, related resources and paged
 * comments. PostBench settles which post it is and mounts PostInKit under that id. There a
 * controller holds the post and the report's text, a hook holds the comments, and two separate
 * operations run the report and the share. Their messages come back to the page as notices, except
 * the report's, which is shown in its sheet.
 */
import { useState } from 'react';

import { API_URL } from '../../../../core/api';
import { useOperation } from '../../../../core/currentness/useOperation';
import { useController } from '../../../../core/useController';
import { CommentEntry } from '../../../../ios/social/comments/CommentEntry';
import { readerCommentPagingEnabled } from '../../../../ios/social/comments/readerComments';
import { useIOSReaderComments } from '../../../../ios/social/comments/useIOSReaderComments';
import { createPostDetail } from '../../../../ios/social/detail/createPostDetail';
import { IOSPostRelatedResources } from '../../../../ios/social/IOSPostRelatedResources';
import { sendPostReport } from '../../../../ios/social/report/sendPostReport';
import { SocialReportSheet } from '../../../../ios/social/report/SocialReportSheet';
import { socialReportSubmission } from '../../../../ios/social/report/socialReportSubmission';
import { publicContentSharing } from '../../../../ios/social/sharing/publicContentSharing';
import { SocialPostDetail } from '../../../../ios/social/SocialPostDetail';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import { Button, ButtonRow, Field, Notice, Screen, SectionTitle } from '../../../../ui/widgets';
import type { SceneInputs } from '../../iosScreen';

/**
 * A thrown value that isn't an Error is turned into a string, so that it too has a sentence to
 * show.
 */
const sentenceFor = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** One post in the full kit. Without an id in the address, it has a field for one. */
export function PostBench(inputs: SceneInputs) {
  // The address only seeds this state. With an id there the field is hidden, so the post stays the
  // one first opened.
  const [postId, setPostId] = useState(inputs.entityId ?? '');
  // The key mounts PostInKit anew for each id, so a report's text or a comment page can't carry
  // over to another post. Typing an id by hand therefore remounts it at each keystroke, while an
  // empty field mounts nothing.
  return (
    <Screen>
      {!inputs.entityId && <Field placeholder="postId" value={postId} onChangeText={setPostId} />}
      {postId !== '' && <PostInKit key={postId} {...inputs} postId={postId} />}
    </Screen>
  );
}

function PostInKit({ token, accountId, postId, navigate }: SceneInputs & { postId: string }) {
  // The controller depends on the token alone. The postId can be left out because the key in
  // PostBench already gives each id its own mount.
  const [{ post, report, message }, actions] = useController(() => createPostDetail(token, postId), [token]);
  const comments = useIOSReaderComments({
    token,
    accountId,
    postId,
    sessionScope: '',
    enabled: true,
    active: useIOSRouteFocus().focused,
    serverPaging: readerCommentPagingEnabled(),
  });
  const [isReporting, setReporting] = useState(false);
  // Reporting and sharing are separate operations, so that one being busy doesn't disable the
  // other and each message reaches its own place.
  const reporting = useOperation([token], { sentenceFor });
  const sharing = useOperation([token], { sentenceFor, followsForeground: false });
  // A single field feeds both ids: whatever is typed is offered as a course and as an activity.
  const [related, setRelated] = useState('');

  // The journal gets a function that sends the report, not a request already under way, so it can
  // decide whether and when to send. The sheet closes only after submit resolves. If it throws,
  // the line that closes it is skipped, and the sheet stays open with its text and the error.
  const submit = () =>
    reporting.run(async ({ isCurrent }) => {
      const journal = socialReportSubmission({ api: API_URL, accountId, postId });
      await journal.submit(report, isCurrent, () => sendPostReport(token, postId, report));
      setReporting(false);
    });
  const share = () =>
    sharing.run(async ({ isCurrent }) => {
      // "as const" keeps the subject type the literal 'post' instead of a plain string.
      const target = { subjectType: 'post', subjectId: postId } as const;
      return (await publicContentSharing.share({ ...target, scene: 'session', isCurrent })).status;
    });

  // This return has to stay below all the hooks, since React needs the same hooks in the same
  // order on each render, with or without a post.
  if (!post) return null;
  const links = { courseId: related, activityId: related };
  // The three messages keep fixed places in their list, so the index can serve as key, and an
  // empty or null one draws no notice. A page of null counts as page 1, which leaves "previous"
  // disabled until the comments are there: (null ?? 1) === 1 is true, while page 2 enables it.
  return (
    <>
      <SocialPostDetail
        post={post}
        token={token}
        busy={false}
        shareBusy={sharing.busy}
        onLike={() => void actions.toggle('like')}
        onSave={() => void actions.toggle('save')}
        onComment={() => void comments.refresh()}
        onShare={() => void share()}
        onMore={() => setReporting(true)}
        onAuthor={() => navigate('author', post.author.id)}
        onAccessRevoked={() => void actions.refresh()}
        relatedContent={<IOSPostRelatedResources value={links} disabled={false} onOpen={navigate} />}
      />
      {[message, sharing.message, comments.error].map(
        (text, place) => text && <Notice key={place}>{text}</Notice>,
      )}
      <Field placeholder="courseId, activityId" value={related} onChangeText={setRelated} />
      <SectionTitle>useIOSReaderComments</SectionTitle>
      {comments.page !== null && (
        <Notice>
          {comments.page} / {comments.pageCount}
        </Notice>
      )}
      <ButtonRow>
        <Button
          title="previous"
          variant="light"
          disabled={(comments.page ?? 1) === 1}
          onPress={comments.previous}
        />
        <Button title="next" variant="light" disabled={!comments.hasMore} onPress={comments.next} />
      </ButtonRow>
      {comments.items.map((comment) => (
        <CommentEntry key={comment.id} comment={comment} />
      ))}
      <SocialReportSheet
        visible={isReporting}
        detail={report}
        busy={reporting.busy}
        error={reporting.message}
        onChange={(text) => actions.edit('report', text)}
        onClose={() => setReporting(false)}
        onSubmit={() => void submit()}
      />
    </>
  );
}
