// Lets Expo read the app's own TypeScript.
import 'tsx/cjs';
import type { ConfigContext, ExpoConfig } from 'expo/config';
import { AndroidConfig, withAndroidManifest } from 'expo/config-plugins';

import { PRODUCTION_WEB_ORIGIN } from './src/core/settings';

// Pages of the product's site that the app shows itself. Others stay with the browser, above all the legal ones,
// which the app opens there.
const PAGES = 'plaza communities messages notifications account';
const PAGES_WITH_ID = 'app communities community people posts post activities activity courses course learn';

const withLinks = (config: ExpoConfig): ExpoConfig => ({
  ...config,
  android: {
    ...config.android,
    intentFilters: [
      {
        action: 'VIEW',
        autoVerify: true,
        category: ['BROWSABLE', 'DEFAULT'],
        data: [
          { scheme: 'https', host: new URL(PRODUCTION_WEB_ORIGIN).hostname },
          ...PAGES.split(' ').map((word) => ({ path: `/${word}` })),
          ...PAGES_WITH_ID.split(' ').map((word) => ({ pathPrefix: `/${word}/` })),
        ],
      },
    ],
  },
});

// At a change that isn't named, Android closes the window, and all that was typed goes with it. React Native draws
// anew by itself.
const CHANGES =
  'colorMode density fontScale fontWeightAdjustment layoutDirection locale navigation touchscreen';

const withLastingWindow = (config: ExpoConfig): ExpoConfig =>
  withAndroidManifest(config, (mod) => {
    const { $: window } = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults);
    const named = window['android:configChanges']?.split('|') ?? [];
    window['android:configChanges'] = [...new Set([...named, ...CHANGES.split(' ')])].join('|');
    return mod;
  });

export default ({ config }: ConfigContext): ExpoConfig => withLastingWindow(withLinks(config as ExpoConfig));
