import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { sameRoute } from '../../navigation/routes';
import { useIsShown } from '../../navigation/SceneLayer';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { keyboard } from '../../platform/keyboard';
import { useOwnKeyboardRoom } from '../../ui/KeyboardRoom';

/** How much of the frame the keyboard covers. All three are measured in the window. */
export function androidCommentKeyboardInset(top: number, height: number, keyboardTop: number): number {
  const isMeasured = [top, height, keyboardTop].every(Number.isFinite);
  if (!isMeasured || top < 0 || height <= 0 || keyboardTop <= 0) return 0;
  return Math.min(height, Math.max(0, Math.ceil(top + height - keyboardTop)));
}

export interface AndroidCommentKeyboardFrameProps {
  children: ReactNode;
  /** Something is being written. */
  enabled: boolean;
  postId: string;
  /** A change measures anew. */
  scopeKey: string;
}

/** Holds the page of a post, and ends where the keyboard begins while a comment is written. */
export function AndroidCommentKeyboardFrame(props: AndroidCommentKeyboardFrameProps) {
  const { children, enabled, postId, scopeKey } = props;
  const navigation = useContext(AndroidNavigationContext);
  const { width, height, fontScale } = useWindowDimensions();
  const frame = useRef<View>(null);
  const measure = useRef(() => {});
  const [inset, setInset] = useState(0);
  useOwnKeyboardRoom(useIsShown() && enabled);

  useEffect(() => {
    if (!enabled) return;
    let edge = keyboard.topEdge();
    let latest = 0;
    // The page stays mounted behind an author's, where the keyboard belongs to someone else.
    const isHere = () =>
      !navigation || sameRoute(navigation.currentRoute(), { screen: 'postDetail', entityId: postId });
    measure.current = () => {
      const own = ++latest;
      const keyboardTop = isInForeground() && isHere() ? edge : null;
      if (keyboardTop === null) setInset(0);
      else {
        frame.current?.measureInWindow((_x, top, _width, frameHeight) => {
          if (own === latest) setInset(androidCommentKeyboardInset(top, frameHeight, keyboardTop));
        });
      }
    };
    const stopKeyboard = keyboard.onChange((next) => {
      edge = next;
      measure.current();
    });
    const stopStates = appLifecycle.onState(() => {
      edge = keyboard.topEdge();
      measure.current();
    });
    measure.current();
    return () => {
      stopKeyboard();
      stopStates();
      latest = -1;
      measure.current = () => {};
      setInset(0);
    };
  }, [enabled, navigation, postId, scopeKey, width, height, fontScale]);

  return (
    <View ref={frame} onLayout={() => measure.current()} style={{ flex: 1, paddingBottom: inset }}>
      {children}
    </View>
  );
}
