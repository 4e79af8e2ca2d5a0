import { useState } from 'react';
import { Text, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';

import { createAndroidAppearanceStore } from '../../ui/appearance/appearanceStore';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { androidAppearanceStyles } from '../../ui/appearance/preferences';
import { AndroidAppearanceStoreContext } from '../../ui/appearance/useAndroidAppearance';
import { DialogHost } from '../../ui/DialogHost';
import { Button, Screen } from '../../ui/widgets';
import { chromeWidgets } from './chromeWidgets.web';
import { IOSKitPage } from './IOSKitPage.web';
import { Scaffold } from './Scaffold.web';
import { simpleWidgets } from './simpleWidgets.web';
import { setTextSize } from './textSize.web';

const addressQuery = () => new URLSearchParams(location.hash.split('?')[1]);

/** The page's address says how to draw: `#gallery?style=dark&text=2&motion=reduced`. */
function readAddress() {
  const query = addressQuery();
  return {
    style: query.get('style') ?? 'goldglass',
    text: Number(query.get('text')) || 1,
    reduceMotion: query.get('motion') === 'reduced',
    transparency: Number(query.get('transparency') ?? 50),
    frostStrength: Number(query.get('frost') ?? 50),
  };
}

/**
 * Every widget in every state, for people who work on them; `page=scaffold` shows whole pages,
 * `page=ios` the iOS kit, and `design=off` that kit without its design provider.
 */
export function Gallery() {
  const [store] = useState(() => {
    const { text, ...appearance } = readAddress();
    if (text !== 1) setTextSize(text);
    return createAndroidAppearanceStore({
      read: async () => JSON.stringify(appearance),
      write: async () => {},
    });
  });
  return (
    <AndroidAppearanceStoreContext.Provider value={store}>
      <SafeAreaProvider>
        <Page />
        <DialogHost />
      </SafeAreaProvider>
    </AndroidAppearanceStoreContext.Provider>
  );
}

function Page() {
  const query = addressQuery();
  if (query.get('page') === 'scaffold') return <Scaffold />;
  if (query.get('page') !== 'ios') return <Widgets />;
  const { style, reduceMotion, transparency, frostStrength: frost } = readAddress();
  return (
    <IOSKitPage
      designed={query.get('design') !== 'off'}
      appearance={{ style, reduceMotion, transparency, frost }}
    >
      <Choices />
    </IOSKitPage>
  );
}

function Widgets() {
  const styles = useStyles();
  return (
    <Screen>
      <Choices />
      {Object.entries({ ...simpleWidgets, ...chromeWidgets }).map(([name, widgets]) => (
        <View key={name}>
          <Text style={styles.name}>{name}</Text>
          {widgets}
        </View>
      ))}
    </Screen>
  );
}

function Choices() {
  const styles = useStyles();
  const { style, text, reduceMotion } = readAddress();
  const isIOS = addressQuery().get('page') === 'ios';
  const isDesigned = addressQuery().get('design') !== 'off';
  const choices: { label: string; set: Record<string, string>; on: boolean }[] = [
    ...androidAppearanceStyles.map(({ value, label }) => ({
      label,
      set: { style: value },
      on: style === value,
    })),
    ...[1, 2].map((size) => ({ label: `文字 ${size}×`, set: { text: `${size}` }, on: text === size })),
    { label: '减少动态', set: { motion: reduceMotion ? 'full' : 'reduced' }, on: reduceMotion },
    { label: 'iOS 组件', set: { page: isIOS ? 'widgets' : 'ios' }, on: isIOS },
    ...(isIOS ? [{ label: 'iOS 主题', set: { design: isDesigned ? 'off' : 'on' }, on: isDesigned }] : []),
  ];
  const choose = (set: Record<string, string>) => {
    const query = new URLSearchParams({ ...Object.fromEntries(addressQuery()), ...set });
    location.hash = `gallery?${query}`;
    location.reload();
  };
  return (
    <View style={styles.choices}>
      {choices.map(({ label, set, on }) => (
        <Button key={label} title={label} variant={on ? 'gold' : 'light'} onPress={() => choose(set)} />
      ))}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  name: { marginTop: 32, marginBottom: 8, fontSize: 11, letterSpacing: 0.5, color: palette.secondaryText },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
}));
