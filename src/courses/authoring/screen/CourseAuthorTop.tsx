/*
 * Draws what stands above the form or the preview: the header, the latest message, the roster, the
 * video tasks, the reload button and notes on the course's condition. Until a baseline is loaded,
 * the parts that describe or open the course are left out, but reloading is still offered. The
 * roster is a modal that opens and closes with `learnersOpen` in the shared state.
 */
import { memo } from 'react';
import { Text } from 'react-native';

import { Modal } from '../../../ui/Modal';
import { AndroidSubpageHeader } from '../../../ui/pageChrome';
import { Button, Card, Header, Notice, Outcome, Screen } from '../../../ui/widgets';
import { useCourseCardStyles } from '../../manage/courseCardStyles';
import { AndroidCourseLearnerPage } from '../../manage/roster/AndroidCourseLearnerPage';
import { AndroidCourseVideoTaskCenter } from '../../videos/tasks/AndroidCourseVideoTaskCenter';
import { coursePriceDisplay } from '../coursePrice';
import type { ManagedCourse } from '../managedCourse';
import type { AuthorPanels } from './authorPage';
import { isBusy, isLocked } from './courseAuthorState';

/** Everything above the form or the preview. */
export const CourseAuthorTop = memo(function CourseAuthorTop(props: AuthorPanels & { onBack?: () => void }) {
  const { scope, state, author, drawn, onBack } = props;
  // `baseline` is null before the first successful load, and stays null if that load fails. The
  // reload button doesn't depend on it, so the author can try again.
  const { baseline, preview, pending, message } = state;
  // Most buttons obey this lock, but reloading obeys the narrower `isBusy`. After a submitted
  // binding, `bindingReloadRequired` locks the page without making it busy, so reloading remains
  // as the way out.
  const locked = isLocked(state);
  // With a save pending, the same `author.reload` looks up that save, and only the button's title
  // differs. It gets `drawn.current` at the press, the generation the author was looking at.
  return (
    <>
      <Header
        eyebrow="COURSE AUTHOR"
        title="课程内容管理"
        action={
          onBack &&
          !preview && <Button title="返回课程列表" variant="light" disabled={locked} onPress={onBack} />
        }
      />
      {state.inFlight && !baseline && <Notice>正在读取课程内容…</Notice>}
      {/* The author stays at the form's foot, unless the save has to be looked up here. */}
      {message !== '' && <Outcome inPlace={!pending}>{message}</Outcome>}
      {baseline && (
        <Button
          title="查看学员名单"
          variant="light"
          disabled={locked || preview}
          onPress={author.openLearners}
        />
      )}
      {state.learnersOpen && (
        <Modal animationType="slide" onRequestClose={author.closeLearners}>
          <Screen androidCompact androidScrollKey="course-learner-page">
            <AndroidSubpageHeader title="课程学员" backLabel="返回课程管理" onBack={author.closeLearners} />
            <AndroidCourseLearnerPage {...scope} />
          </Screen>
        </Modal>
      )}
      {baseline && !preview && <AndroidCourseVideoTaskCenter {...scope} enabled={!locked} />}
      <Button
        title={pending ? '核对上次保存' : '重新加载课程'}
        variant="light"
        disabled={isBusy(state)}
        onPress={() => void author.reload(drawn.current)}
      />
      {state.bindingReloadRequired && (
        <Notice danger>视频关联后尚未取得最新课程，请重新加载成功后再编辑或保存。</Notice>
      )}
      {baseline && !preview && <CourseSummary course={baseline} />}
      {pending && <Notice>上次保存尚未核实，当前仅保留和预览输入，不再发送保存请求。</Notice>}
      {baseline && (
        <Notice>
          {baseline.status === 'published'
            ? '已发布资料和课时保持锁定；可增加计划课时数、追加未发布课时，保存不会公开新课时。'
            : '可编辑资料、调整章节和课时顺序；保存为草稿，不自动发布。'}
        </Notice>
      )}
    </>
  );
});

/**
 * Shows the saved course, not the draft. If 12.5 is typed and the reply to the save is lost, the
 * old price stays here until the lookup finds 12.50.
 */
function CourseSummary({ course }: { course: ManagedCourse }) {
  const styles = useCourseCardStyles();
  return (
    <Card style={[styles.lines, styles.belowButton]}>
      <Text style={styles.title}>{course.title}</Text>
      <Text style={styles.line}>
        当前价格：{coursePriceDisplay(course.priceMinor)} 元 · {course.lessonCount} 节
      </Text>
      <Notice>
        {course.status === 'published'
          ? '已发布课程价格保持锁定；保存追加内容不会自动发布或更改销售状态。'
          : '草稿价格可编辑；保存不会发布课程或更改销售状态。'}
      </Notice>
    </Card>
  );
}
