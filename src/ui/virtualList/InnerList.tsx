import { type ReactNode, useState } from 'react';
import { StyleSheet } from 'react-native';

import { androidVirtualizedRows } from './androidVirtualizedRows';
import type { RowHeights } from './rowWindow';
import { VirtualList } from './VirtualList';

/** A list of unknown length inside a panel. A few rows just stand there; many scroll in a window of their own. */
export function InnerList({ children }: { children: ReactNode }) {
  const [heights] = useState<RowHeights>(() => new Map());
  return (
    <VirtualList
      nestedScrollEnabled
      persistentScrollbar
      tabIndex={0}
      keyboardShouldPersistTaps="handled"
      style={styles.window}
      rows={androidVirtualizedRows(children)}
      heights={heights}
      startAt={0}
      refreshing={false}
    />
  );
}

const styles = StyleSheet.create({ window: { flexGrow: 0, maxHeight: 400 } });
