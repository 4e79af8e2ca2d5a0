/*
 * Shows a course page and, above it, the lesson that the route names. The outer component refuses
 * malformed ids and ties everything below it to the scope; `CourseLayers` decides what is mounted
 * and visible; `useCourseStack` provides what the pages may ask of the stack. Pages don't switch
 * layers themselves: they cause a call to `navigate`, and the change arrives as a new `route`.
 */
import { type ReactNode, useContext, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { isUuidText } from '../../core/ids';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { useViewState } from '../../core/useController';
import type { SessionScope } from '../../navigation/access';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate } from '../../navigation/routes';
import { SceneLayer } from '../../navigation/SceneLayer';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useLatest } from '../../navigation/useLatest';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { AndroidWechatShareAction } from '../../social/share/AndroidWechatShareAction';
import { Notice, Screen } from '../../ui/widgets';
import { type CourseStack, CourseStackContext } from './courseStackContext';
import { createLessonUnlock } from './createLessonUnlock';

export interface CourseRouteStackProps {
  /** The shell's own function, which finds the way back in the history by itself. */
  navigate: Navigate;
  scope: SessionScope & { courseId: string; apiUrl: string };
  route: { screen: 'courseDetail' } | { screen: 'courseLesson'; lessonId: string };
  renderDirectory: (courseId: string) => ReactNode;
  renderLesson: (courseId: string, lessonId: string) => ReactNode;
}

/** A course and its lessons. The course page stays as it was left while a lesson lies above it. */
export function AndroidCourseRouteStack(props: CourseRouteStackProps) {
  const { accountId, courseId } = props.scope;
  if (!isUuidText(accountId) || !isUuidText(courseId)) {
    return (
      <Screen>
        <Notice>课程信息已更新，请返回重新打开</Notice>
      </Screen>
    );
  }
  // Every field of the scope counts: if only `accessVersion` goes from '1' to '2', the key differs
  // and the pages start afresh instead of keeping state from the old access.
  const scopeKey = JSON.stringify(props.scope);
  return (
    <OpaqueRenderScope identity={scopeKey}>
      <CourseLayers {...props} scopeKey={scopeKey} />
    </OpaqueRenderScope>
  );
}

function CourseLayers(props: CourseRouteStackProps & { scopeKey: string }) {
  const { scope, scopeKey, route, renderDirectory, renderLesson } = props;
  const { courseId, sessionKey: token } = scope;
  const lessonId = route.screen === 'courseLesson' ? route.lessonId : null;
  const isDirectoryInFront = lessonId === null;
  const [hasDirectory, setHasDirectory] = useState(isDirectoryInFront);
  // Setting state while rendering is allowed here because the condition is false on the next pass.
  // A stack opened on a lesson starts without a course page; the first visit mounts it, and from
  // then on it stays mounted, merely hidden, below later lessons.
  if (isDirectoryInFront && !hasDirectory) setHasDirectory(true);
  const stack = useCourseStack(props, lessonId);
  // A lesson that a link opened lies before its course: going back into it would lead in a circle.
  const previous = useContext(AndroidNavigationContext)?.previousRoute();
  useAndroidLocalBack('courseDetail', previous?.screen === 'courseLesson', () => props.navigate('plaza'));

  return (
    <CourseStackContext.Provider value={stack}>
      <View style={styles.layers}>
        {hasDirectory && <SceneLayer visible={isDirectoryInFront}>{renderDirectory(courseId)}</SceneLayer>}
        {!isDirectoryInFront && (
          <SceneLayer visible key={lessonId}>
            {renderLesson(courseId, lessonId)}
          </SceneLayer>
        )}
        {isDirectoryInFront && (
          <View style={styles.share}>
            <AndroidWechatShareAction
              target={{ subjectType: 'course', subjectId: courseId }}
              token={token}
              webUrl={runtimeConfig.webUrl}
              scopeKey={scopeKey}
            />
          </View>
        )}
      </View>
    </CourseStackContext.Provider>
  );
}

function useCourseStack({ navigate, scope }: CourseRouteStackProps, lessonId: string | null): CourseStack {
  const { courseId, sessionKey: token } = scope;
  // The unlock object is made once, but `navigate` may be another function on a later render.
  // Going through `go.current` at the time of the call reaches the latest one.
  const go = useLatest(navigate);
  // The initializer runs once per mount, so the remembered lesson survives the moves between
  // course page and lesson. `forget` is split off and isn't offered to the pages.
  const [{ forget, ...unlock }] = useState(() =>
    createLessonUnlock({
      token,
      courseId,
      request: apiRequest,
      navigate: (...place) => go.current(...place),
    }),
  );
  const { unlockMessage } = useViewState(unlock);
  // Whoever opens a lesson, or leaves the course, is no longer on the way back to the locked one.
  useEffect(() => {
    // Null means that the course page is in front. The remembered lesson must survive that, since
    // `unlockLesson` stores it just before going there.
    if (lessonId !== null) forget();
  }, [forget, lessonId]);
  // Returned as the cleanup: after unmounting, an entitlement check that is still running finds
  // its lesson forgotten and doesn't navigate.
  useEffect(() => forget, [forget]);
  return { ...unlock, unlockMessage };
}

const styles = StyleSheet.create({
  layers: { flex: 1 },
  // At the end of the course page's own header.
  share: { position: 'absolute', top: 8, right: 8, zIndex: 2, width: 48 },
});
