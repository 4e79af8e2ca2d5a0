import { useEffect, useState } from 'react';
import { Text, View } from 'react-native';

export function Root() {
  const [word, setWord] = useState('');
  useEffect(() => setWord('Zentrova'), []);
  return (
    <View>
      <Text>{word}</Text>
    </View>
  );
}
