import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Buttons side by side, or one below the other where their text is large. */
export function ButtonRow({ children }: { children: ReactNode }) {
  return (
    <View style={styles.row}>
      {Children.map(children, (button) => button && <View style={styles.place}>{button}</View>)}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  place: { flexGrow: 1, flexBasis: 150 },
});
