import { StyleSheet, View } from 'react-native';

import { Button, type ButtonProps } from './Button';

/** A button keeps room only above itself. This one is for places where a card or a field follows. */
export function SpacedButton(props: ButtonProps) {
  return (
    <View style={styles.room}>
      <Button {...props} />
    </View>
  );
}

const styles = StyleSheet.create({ room: { marginBottom: 12 } });
