import { StyleSheet, View } from 'react-native';

import { Button } from '../../../../ui/widgets';

export interface Freedom {
  up: boolean;
  down: boolean;
  remove: boolean;
}

interface OrderProps extends Freedom {
  noun: '章节' | '课时';
  onMove: (offset: -1 | 1) => void;
  onRemove: () => void;
}

export function OrderButtons({ noun, up, down, remove, onMove, onRemove }: OrderProps) {
  const button = (verb: string, enabled: boolean, onPress: () => void) => (
    <View style={styles.place}>
      <Button title={verb + noun} variant="light" disabled={!enabled} onPress={onPress} />
    </View>
  );
  return (
    <View style={styles.row}>
      {button('上移', up, () => onMove(-1))}
      {button('下移', down, () => onMove(1))}
      {button('删除', remove, onRemove)}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  place: { flexGrow: 1 },
});
