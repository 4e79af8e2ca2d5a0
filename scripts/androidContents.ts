// What the Android build has to hold, and what it mustn't.
import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';

import { transformSync } from 'esbuild';

const ROOT = path.join(import.meta.dirname, '..');

const IOS_PRESENTATION = /\/ios\/|\/(IOS|ios|useIOS)[^/]+$|IOS\.tsx?$/;
const NOT_FOR_ANDROID =
  /^(sandbox|journeys|android-runs|places|scripts)\/|^src\/.*(\/(testing|gallery|stage)\/|\.(web|node|ios|test)\.tsx?$)/;

/** Linking one changes the Android app, permissions included, even though its code never runs. */
const IOS_ONLY_PACKAGES = [
  '@react-native-community/datetimepicker',
  'expo-camera',
  'expo-iap',
  'expo-symbols',
  'react-native-screens',
];

/** A file of types is never bundled, and one that only passes names on needn't be. */
function hasCode(file: string): boolean {
  const loader = file.endsWith('.tsx') ? 'tsx' : 'ts';
  const { code } = transformSync(readFileSync(path.join(ROOT, file), 'utf8'), { loader });
  return code.replace(/^(import|export) (\{[^}]*\}|\*)( from "[^"]+")?;$/gm, '').trim() !== '';
}

/** Takes the sources that the bundle's map names, and answers a sentence for each that is missing or stray. */
export function bundleFaults(sources: string[]): string[] {
  const bundled = new Set(sources.map((source) => source.replace(/^\//, '')));
  const missing = readdirSync(path.join(ROOT, 'src'), { recursive: true })
    .map((file) => `src/${String(file).replaceAll(path.sep, '/')}`)
    .filter((file) => /\.tsx?$/.test(file) && IOS_PRESENTATION.test(file) && !NOT_FOR_ANDROID.test(file))
    .filter((file) => !bundled.has(file) && hasCode(file));
  const stray = [...bundled].filter((file) => NOT_FOR_ANDROID.test(file));
  return [
    ...missing.map(
      (file) => `${file} isn't in the bundle: nothing that src/app/ios/iosParts.ts leads to uses it.`,
    ),
    ...stray.map((file) => `${file} is in the bundle, and doesn't belong on an Android phone.`),
  ];
}

/** Asks Expo what it would link: its own modules, and those of React Native. */
export function linkingFaults(): string[] {
  const cli = createRequire(import.meta.url).resolve('expo/bin/autolinking');
  const ask = (command: string) =>
    JSON.parse(
      execFileSync(process.execPath, [cli, command, '-p', 'android', '--json'], {
        cwd: ROOT,
        encoding: 'utf8',
      }),
    );
  const modules: { packageName: string }[] = ask('resolve').modules;
  return [
    ...modules.map(({ packageName }) => packageName),
    ...Object.keys(ask('react-native-config').dependencies),
  ]
    .filter((name) => IOS_ONLY_PACKAGES.includes(name))
    .map((name) => `${name} is linked into the Android app; exclude it in package.json.`);
}
