// The least that an app of the same packages can start with: a button, a field and a short list.
import { registerRootComponent } from 'expo';
import { useState } from 'react';
import { FlatList, Pressable, Text, TextInput, View } from 'react-native';
import { SafeAreaProvider, SafeAreaView } from 'react-native-safe-area-context';

const rows = Array.from({ length: 100 }, (_, index) => index);

function App() {
  const [count, setCount] = useState(0);
  return (
    <SafeAreaProvider>
      <SafeAreaView style={{ flex: 1 }}>
        <Pressable accessibilityRole="button" onPress={() => setCount(count + 1)}>
          <Text>按钮 {count}</Text>
        </Pressable>
        <TextInput accessibilityLabel="输入" />
        <FlatList
          data={rows}
          keyExtractor={String}
          renderItem={({ item }) => (
            <View style={{ height: 40 }}>
              <Text>第 {item} 行</Text>
            </View>
          )}
        />
      </SafeAreaView>
    </SafeAreaProvider>
  );
}

registerRootComponent(App);
