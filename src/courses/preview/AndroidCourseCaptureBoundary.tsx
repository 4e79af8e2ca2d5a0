import { type ReactNode, useEffect, useState } from 'react';
import { ActivityIndicator, Text, View } from 'react-native';

import { useResolvedAppearance } from '../../ui/appearance/useAndroidAppearance';
import { Button, Spoken } from '../../ui/widgets';
import { usePreviewStyles } from './previewStyles';
import { ZtvCourseCaptureBoundary } from './ZtvCourseCaptureBoundary';

const PATIENCE_MS = 5000;

/** Draws its children only under capture protection. Once that has failed, it stays failed. */
export function AndroidCourseCaptureBoundary({
  children,
  onBack,
}: {
  children: ReactNode;
  onBack: () => void;
}) {
  const [state, setState] = useState<'waiting' | 'protected' | 'error'>('waiting');
  const styles = usePreviewStyles();
  const { palette } = useResolvedAppearance();

  useEffect(() => {
    if (state !== 'waiting') return;
    const timer = setTimeout(() => setState('error'), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [state]);

  const withWayBack = (content: ReactNode) => (
    <View style={styles.gate}>
      {content}
      <Button title="返回目录" variant="light" onPress={onBack} />
    </View>
  );

  if (state === 'error') {
    return withWayBack(
      <Spoken role="alert">
        <Text style={styles.gateText}>无法启用系统版权保护，课程暂不能播放。请返回后重试。</Text>
      </Spoken>,
    );
  }
  return (
    <ZtvCourseCaptureBoundary
      onProtectionChange={(report) =>
        setState((now) => (report.protected && now !== 'error' ? 'protected' : 'error'))
      }
    >
      {state === 'protected'
        ? children
        : withWayBack(
            <>
              <ActivityIndicator aria-hidden color={palette.accent} />
              <Text style={styles.gateText}>正在启用课程版权保护…</Text>
            </>,
          )}
    </ZtvCourseCaptureBoundary>
  );
}
