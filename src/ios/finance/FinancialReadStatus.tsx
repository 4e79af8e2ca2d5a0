import { type PressableProps, StyleSheet, Text } from 'react-native';

import { Pressable } from '../../ui/Pressable';
import { Notice, SectionTitle, SkeletonRows, SpacedButton } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';

interface RetryProps {
  title: string;
  refresh: () => void;
}

interface StatusProps extends RetryProps {
  loaded: boolean;
  error: string;
  /** The screen can be pulled, so only a failure offers to read again. */
  pullToRefresh?: boolean;
}

/** What stands above the content of a read. */
export function FinancialReadStatus({ title, loaded, error, refresh, pullToRefresh = false }: StatusProps) {
  return (
    <>
      <SectionTitle>{title}</SectionTitle>
      {!loaded && <SkeletonRows />}
      {error !== '' && <Notice danger>{error}</Notice>}
      {pullToRefresh ? (
        error !== '' && <FinancialReadRetry title={title} refresh={refresh} />
      ) : (
        <SpacedButton title={`重新读取${title}`} variant="light" onPress={() => refresh()} />
      )}
    </>
  );
}

export function FinancialReadRetry({ title, refresh }: RetryProps) {
  return (
    <FinancialLink
      title="重试"
      aria-label={`重试读取${title}`}
      accessibilityHint="重新读取失败的记录，不会提交业务操作"
      onPress={() => refresh()}
    />
  );
}

export function FinancialLink({ title, ...pressable }: PressableProps & { title: string }) {
  return (
    <Pressable role="button" aria-label={title} hitSlop={8} style={styles.retry} {...pressable}>
      <Text style={useTextStyles().accent}>{title}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  retry: {
    minWidth: 44,
    minHeight: 44,
    alignSelf: 'flex-start',
    alignItems: 'center',
    justifyContent: 'center',
  },
});
