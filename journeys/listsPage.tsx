// The page of lists.ts: one long list, which can be left, built again and pulled.
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { View } from 'react-native';

import { AndroidEditorButton, AndroidSemanticText } from '../src/ui/pageChrome';
import { Screen } from '../src/ui/Screen';
import { AndroidScrollMemoryContext } from '../src/ui/scrollMemory/AndroidScrollMemoryContext';
import { Card, ContentTypeBadge, RoleBadge } from '../src/ui/widgets';

const [kind, count] = location.hash.slice(1).split('-');

function Row({ index, onPress }: { index: number; onPress: () => void }) {
  return (
    <Card onPress={onPress} testID="row">
      <View style={{ flexDirection: 'row', gap: 8 }}>
        <ContentTypeBadge type="post" showLabel />
        <RoleBadge role="member" />
      </View>
      <AndroidSemanticText>第 {index + 1} 条</AndroidSemanticText>
      <AndroidSemanticText>
        {'周末一起读完一本书，再聊聊各自的想法。'.repeat(1 + ((index * 7) % 5))}
      </AndroidSemanticText>
    </Card>
  );
}

function Lists() {
  const [places] = useState(() => new Map<string, number>());
  const [away, setAway] = useState(false);
  const [pulls, setPulls] = useState(0);
  const [presses, setPresses] = useState(0);
  const press = () => setPresses((before) => before + 1);
  return (
    <View style={{ flex: 1 }}>
      <AndroidEditorButton title={away ? '返回' : '离开'} onPress={() => setAway(!away)} />
      <AndroidSemanticText>{`刷新 ${pulls} 次，点开 ${presses} 次`}</AndroidSemanticText>
      <AndroidScrollMemoryContext.Provider value={places}>
        {!away && (
          <Screen
            virtualized={kind === 'virtualized'}
            androidScrollKey="rows"
            onRefresh={() => setPulls(pulls + 1)}
          >
            {Array.from({ length: Number(count) }, (_, index) => (
              <Row key={index} index={index} onPress={press} />
            ))}
          </Screen>
        )}
      </AndroidScrollMemoryContext.Provider>
    </View>
  );
}

createRoot(document.getElementById('root')!).render(<Lists />);
