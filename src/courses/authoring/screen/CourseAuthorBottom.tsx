/*
 * Draws the panels below the form or the preview: the media editor, the video editors, the save,
 * preview and publish actions, and the course operations. All but the operations wait for a loaded
 * baseline. Shared state decides what is enabled, and the panels report back through author
 * callbacks such as `onMediaBusy`, `onChanged` and `onPublisherLock`. Saving and binding also pass
 * the generation on the screen, so that an action offered by an outdated render can be refused.
 */
import { memo } from 'react';
import { View } from 'react-native';

import type { AppScreen } from '../../../navigation/routes';
import { Button, ButtonRow, Notice } from '../../../ui/widgets';
import { AndroidCourseOperations } from '../../manage/operations/AndroidCourseOperations';
import { AndroidVideoBatchEditor } from '../../videos/batch/AndroidVideoBatchEditor';
import { AndroidCourseBindingEditor } from '../../videos/binding/AndroidCourseBindingEditor';
import type { ManagedCourse } from '../managedCourse';
import { AndroidFreeCoursePublisher } from '../publication/AndroidFreeCoursePublisher';
import { AndroidCourseMediaEditor } from './AndroidCourseMediaEditor';
import type { AuthorPanels } from './authorPage';
import { isLocked, isMediaDisabled } from './courseAuthorState';

interface BottomProps extends AuthorPanels {
  ownerScreen: AppScreen;
  allowDeliverySubmission?: boolean;
}

/** Everything below the outline and the list of its files. */
export const CourseAuthorBottom = memo(function CourseAuthorBottom(props: BottomProps) {
  const { ownerScreen, allowDeliverySubmission, ...page } = props;
  const { scope, state, author } = page;
  // The media editor is only mounted while a target is chosen. It's disabled by `isMediaDisabled`
  // and not by `isLocked`, since a chosen target by itself makes `isLocked` true and would shut
  // the editor for as long as it stood.
  const { baseline, mediaTarget } = state;
  return (
    <>
      {baseline && mediaTarget && (
        <AndroidCourseMediaEditor
          context={{ ...scope, ...mediaTarget }}
          baseline={baseline}
          ownerScreen={ownerScreen}
          disabled={isMediaDisabled(state)}
          onBusy={author.onMediaBusy}
          onSaved={author.onChanged}
          onLeave={() => author.selectMedia(null)}
        />
      )}
      {baseline && <VideoEditors {...page} baseline={baseline} />}
      {baseline && <BottomActions {...page} baseline={baseline} />}
      <AndroidCourseOperations
        {...scope}
        ownerScreen={ownerScreen}
        allowDeliverySubmission={allowDeliverySubmission}
        disabled={state.preview || isLocked(state)}
      />
    </>
  );
});

/**
 * Both editors share one rule and one way to begin. If generation 4 is drawn, the first `begin`
 * moves the state to 5, so another one from the same render gets null. After the redraw the open
 * binding keeps the screen locked.
 */
function VideoEditors({ state, author, drawn, baseline }: AuthorPanels & { baseline: ManagedCourse }) {
  const editor = {
    baseline,
    disabled: state.preview || state.dirty || state.pending || isLocked(state),
    begin: (lessonId: string) => author.beginBinding(drawn.current, lessonId),
  };
  return (
    <>
      <AndroidCourseBindingEditor {...editor} />
      <AndroidVideoBatchEditor {...editor} />
    </>
  );
}

/**
 * The save title and the choice of publisher follow the baseline, not the input. A price typed
 * over a free course therefore doesn't swap the publisher until it has been saved.
 */
function BottomActions({
  scope,
  state,
  author,
  drawn,
  baseline,
}: AuthorPanels & { baseline: ManagedCourse }) {
  // Saving is allowed from the preview itself, but not while a lesson is open inside it. `pending`
  // shuts it as well, until the earlier save has been looked up.
  const { dirty, pending, preview, message } = state;
  // An unsettled publication shuts saving and previewing here, and reloading at the top of the
  // page. The publisher has to stay usable then, because its result is asked for there.
  const locked = isLocked(state);
  // The publisher's own lock is no reason to disable it.
  const isLockedByOthers = isLocked({ ...state, publisherBusy: false, publisherUnsettled: false });
  return (
    <View testID="course-author-bottom-actions">
      {/* The top of the page, where every message stands, is far from this button. */}
      {state.lastOperation === 'save' && message !== '' && <Notice>{message}</Notice>}
      <ButtonRow>
        <Button
          title={baseline.status === 'published' ? '保存追加内容' : '保存课程草稿'}
          disabled={!dirty || locked || pending || state.lessonId !== null}
          onPress={() => void author.save(drawn.current)}
        />
        <Button
          title={preview ? '返回课程编辑' : '预览课程'}
          variant="light"
          disabled={locked}
          onPress={() => author.showPreview(!preview)}
        />
      </ButtonRow>
      {baseline.priceMinor === 0 ? (
        <AndroidFreeCoursePublisher
          {...scope}
          baseline={baseline}
          disabled={preview || dirty || pending || isLockedByOthers}
          onLockChange={author.onPublisherLock}
          onPublished={author.onChanged}
        />
      ) : (
        <>
          <Notice>付费课程发布暂未开放；可保存草稿价格和预览，不会启用收费。</Notice>
          <Button title="发布付费课程" disabled />
        </>
      )}
    </View>
  );
}
