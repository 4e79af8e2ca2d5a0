/*
 * Checks the ids and assembles the course author screen. With valid ids, one controller holds the
 * state, and the form or preview rows, the media rows and the panels above and below are drawn
 * from it and act on its author. The same state tells the navigation hooks when going back is
 * handled here and when there are changes that could be lost.
 */
import { isUuidText } from '../../../core/ids';
import { useController } from '../../../core/useController';
import type { AppScreen } from '../../../navigation/routes';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { Button, Notice, Screen } from '../../../ui/widgets';
import { coursePreviewRows } from '../draftPreview/coursePreviewRows';
import { useCourseFormRows } from '../form/useCourseFormRows';
import { useAuthorPanels } from './authorPage';
import { CourseAuthorBottom } from './CourseAuthorBottom';
import type { CourseAuthorScope } from './courseAuthorState';
import { CourseAuthorTop } from './CourseAuthorTop';
import { createCourseAuthor } from './createCourseAuthor';
import { mediaTargetRows } from './mediaTargetRows';

export interface CourseAuthorProps extends CourseAuthorScope {
  allowDeliverySubmission?: boolean;
  /** Given by a screen that shows this one inside itself. */
  onBack?: () => void;
  /** The route that it's shown on. */
  ownerScreen?: AppScreen;
}

export function AndroidCourseAuthorScreen(props: CourseAuthorProps) {
  const { accountId, token, communityId, courseId, onBack } = props;
  // Returning early is possible because this component calls no hooks. They live in
  // `CourseAuthor`, which is never mounted with an id that isn't a UUID, so no controller is
  // created and nothing is requested.
  if (!isUuidText(communityId) || !isUuidText(courseId)) {
    return (
      <Screen>
        <Notice danger>暂时无法打开课程，请返回课程列表重试</Notice>
        {onBack && <Button title="返回课程列表" onPress={onBack} />}
      </Screen>
    );
  }
  // A change in any of the four values gives another identity, even a new token for the same
  // course.
  return (
    <OpaqueRenderScope identity={[accountId, token, communityId, courseId].join(':')}>
      <CourseAuthor {...props} />
    </OpaqueRenderScope>
  );
}

function CourseAuthor(props: CourseAuthorProps) {
  const { accountId, token, communityId, courseId, onBack, ownerScreen = 'courseManageDetail' } = props;
  const scope = { accountId, token, communityId, courseId };
  const [state, author] = useController(() => createCourseAuthor(scope));
  const { preview, learnersOpen, dirty, inFlight, mediaBusy, publisherBusy } = state;
  // The header button and the navigation hook share this callback, so both ways out pass through
  // `author.back`, which asks about unsaved edits before `onBack` runs.
  const back = useSteadyCallback(() => void author.back(onBack));
  // Back is handled here while the roster or the preview is open, or when a surrounding screen
  // gave `onBack`.
  useAndroidLocalBack(ownerScreen, learnersOpen || preview || onBack !== undefined, back);
  useAndroidPendingChanges(ownerScreen, dirty, author.discard, inFlight || mediaBusy || publisherBusy);
  // The hook runs on every render, even in the preview, to keep the order of hooks. The rows
  // themselves are only built when `formRows` is called below.
  const formRows = useCourseFormRows(state, author);
  const page = { scope, state, author };
  // The rows take `page`, which has the draft. The panels get a state without it.
  const panels = useAuthorPanels(page);

  // A row that is scrolled far away is taken down. Panels with work of their own stand above and below the rows.
  return (
    <Screen
      virtualized
      androidScrollKey={preview ? 'course-preview' : 'course-edit'}
      keptAbove={<CourseAuthorTop {...panels} onBack={onBack && back} />}
      keptBelow={
        <CourseAuthorBottom
          {...panels}
          ownerScreen={ownerScreen}
          allowDeliverySubmission={props.allowDeliverySubmission}
        />
      }
    >
      {preview ? coursePreviewRows(page) : formRows()}
      {mediaTargetRows(page)}
    </Screen>
  );
}
