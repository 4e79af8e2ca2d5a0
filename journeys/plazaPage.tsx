// The page of bench/plaza.ts: the plaza alone, with its place kept while the reader is away.
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { View } from 'react-native';

import { SceneLayer } from '../src/navigation/SceneLayer';
import { PlazaScreen } from '../src/social/plaza/PlazaScreen';
import { Button } from '../src/ui/widgets';

const token = location.hash.slice(1);

function Plaza() {
  const [away, setAway] = useState(false);
  return (
    <View style={{ flex: 1 }}>
      <SceneLayer visible={!away}>
        <PlazaScreen token={token} access={null} navigate={() => setAway(true)} />
      </SceneLayer>
      <SceneLayer visible={away}>
        <Button title="返回" onPress={() => setAway(false)} />
      </SceneLayer>
    </View>
  );
}

createRoot(document.getElementById('root')!).render(<Plaza />);
