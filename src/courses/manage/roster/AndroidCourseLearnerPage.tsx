/*
 * Shows a course's learners page by page beneath an export control. The outer component decides
 * whether the list may appear at all; the inner one makes the roster controller and draws its
 * state. Button presses go to the controller, which supplies the next state, so nothing about the
 * page or the expanded learner is kept here.
 */
import { Text, View } from 'react-native';

import { apiRequest } from '../../../core/api';
import { useController } from '../../../core/useController';
import { AndroidDataExportControl } from '../../../management/export/AndroidDataExportControl';
import { Button, ButtonRow, Notice, SectionTitle } from '../../../ui/widgets';
import { useCourseCardStyles } from '../courseCardStyles';
import { LAST_ROSTER_PAGE } from './courseLearnerPage';
import {
  androidCourseLearnerPaginationEnabled,
  ROSTER_OFF,
  type RosterIdentity,
  type RosterPorts,
} from './createCourseLearnerPageClient';
import { createRoster } from './createRoster';
import { LearnerEntry } from './LearnerEntry';

interface RosterProps extends RosterIdentity {
  ports?: RosterPorts;
}

/**
 * Names the values that tie a roster to one account and course. They serve both the comparison
 * with the ports and the controller's dependencies.
 */
const IDENTITY = ['accountId', 'token', 'communityId', 'courseId'] as const;

/** Who studies a course. The export above the list proves its own right and doesn't depend on the list. */
export function AndroidCourseLearnerPage(props: RosterProps) {
  const { accountId, token, communityId, courseId, ports } = props;
  const styles = useCourseCardStyles();
  // Ports for another account or course would list learners who don't belong to this screen, so
  // neither the list nor the export is drawn.
  if (ports && IDENTITY.some((name) => ports[name] !== props[name])) {
    return <Notice danger>课程、账号或社群已变化，请重新进入</Notice>;
  }
  // Ports may override the build's setting in either direction. When the result is false,
  // LearnerPage isn't rendered, so its hooks don't run and no roster is made.
  const isEnabled = ports?.enabled ?? androidCourseLearnerPaginationEnabled;
  return (
    <View style={styles.buttons}>
      <AndroidDataExportControl
        accountId={accountId}
        token={token}
        target={{ kind: 'learners', communityId, courseId }}
      />
      {isEnabled ? <LearnerPage {...props} /> : <Notice>{ROSTER_OFF}</Notice>}
    </View>
  );
}

function LearnerPage({ ports, ...identity }: RosterProps) {
  const [{ shown, expandedId, loading, message }, roster] = useController(
    () => createRoster(ports ?? { ...identity, request: apiRequest, isCurrent: () => true }),
    [ports, ...IDENTITY.map((name) => identity[name])],
  );
  const styles = useCourseCardStyles();
  // Without a page number the choice is left to the roster, which is how the refresh button works.
  // Every button is disabled while a load is running.
  const loadButton = (title: string, page?: number, isPossible = true) => (
    <Button
      title={title}
      variant="light"
      disabled={loading || !isPossible}
      onPress={() => void roster.load(page)}
    />
  );
  // Paging stops at both ends: on page 3 of 3 the next button is off because 3 < 3 is false, and
  // past LAST_ROSTER_PAGE it stays off even if the server counts more pages. The refresh button
  // stands outside the shown block, so it's there after a failed first load too.
  return (
    <>
      <SectionTitle>学员学习情况</SectionTitle>
      <Notice>仅显示当前页，未加载的学员不参与本页查找；导出另行核验权限，不修改学员权益。</Notice>
      {loading && <Text style={styles.meta}>正在加载学员名单…</Text>}
      {message !== '' && <Notice danger>{message}</Notice>}
      {shown && (
        <>
          <Text style={styles.meta}>
            {`第 ${shown.page} / ${shown.pageCount} 页 · 当前 ${shown.items.length} 人 · 共 ${shown.total} 人`}
          </Text>
          {shown.total === 0 && <Notice>当前没有课程学员</Notice>}
          {shown.items.map((learner, index) => (
            <LearnerEntry
              key={index}
              learner={learner}
              isExpanded={learner.userId === expandedId}
              onToggle={() => roster.toggle(shown, learner.userId)}
            />
          ))}
          <ButtonRow>
            {loadButton('上一页学员', shown.page - 1, shown.page > 1)}
            {loadButton(
              '下一页学员',
              shown.page + 1,
              shown.page < Math.min(shown.pageCount, LAST_ROSTER_PAGE),
            )}
          </ButtonRow>
        </>
      )}
      {loadButton('刷新学员名单')}
    </>
  );
}
