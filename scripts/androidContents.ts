// What the Android build has to hold, and what it mustn't.
import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';

import { transformSync } from 'esbuild';

const ROOT = path.join(import.meta.dirname, '..');

const NOT_FOR_ANDROID =
  /^(sandbox|journeys|android-runs|places|scripts)\/|^src\/.*(\/(testing|gallery|stage)\/|\.(web|node|ios|test)\.tsx?$)/;

/** The app's own Kotlin. Expo finds it by its file's name and imports. */
const OWN_PACKAGE = 'com.zentrova.host.HostPackage';

/** Named like the phone's files, but only the browser, the sandbox, a tool or a test uses them. */
const USED_ELSEWHERE = [
  // The app carries only the digests of the legal texts; the server shows them.
  'auth/legal/documents/',
  'auth/legal/legalBundle.ts',
  'auth/legal/legalText.ts',
  'platform/backListeners.ts',
  'platform/verificationCompute/proofOfWork.ts',
  'platform/verificationCompute/solverWorker.generated.ts',
  'wallet/contract/openSandboxContract.ts',
];

/** Finished and tested, and not dead: nothing in this release calls them yet. */
const WAITING_FOR_A_CALLER = [
  'core/diagnostics/requestDiagnostics.ts',
  'core/paging/scopedPageCache.ts',
  'management/approvals/joinReviewJournal.ts',
  'publishing/drafts/createPublishAttempt.ts',
  'publishing/drafts/useAndroidPublishAttempt.ts',
];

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
  const unreached = readdirSync(path.join(ROOT, 'src'), { recursive: true })
    .map((file) => `src/${String(file).replaceAll(path.sep, '/')}`)
    .filter((file) => /\.tsx?$/.test(file) && !NOT_FOR_ANDROID.test(file))
    .filter((file) => !bundled.has(file) && hasCode(file));
  const excused = [...USED_ELSEWHERE, ...WAITING_FOR_A_CALLER].map((name) => `src/${name}`);
  const missing = unreached.filter((file) => !excused.some((name) => file.startsWith(name)));
  const outdated = excused.filter((name) => !unreached.some((file) => file.startsWith(name)));
  const stray = [...bundled].filter((file) => NOT_FOR_ANDROID.test(file));
  return [
    ...missing.map(
      (file) =>
        `${file} isn't in the bundle. Use it, give it a line in src/app/ios/iosParts.ts, or remove it.`,
    ),
    ...outdated.map((name) => `${name} is in the bundle or gone; take it out of scripts/androidContents.ts.`),
    ...stray.map((file) => `${file} is in the bundle, and doesn't belong on an Android phone.`),
  ];
}

function ask(tool: 'cli' | 'autolinking', ...command: string[]) {
  const file = createRequire(import.meta.url).resolve(`expo/bin/${tool}`);
  const env = { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' };
  return JSON.parse(
    execFileSync(process.execPath, [file, ...command, '--json'], { cwd: ROOT, encoding: 'utf8', env }),
  );
}

interface Linked {
  packageName: string;
  projects?: { packages: string[] }[];
}

/** Asks Expo what it would link: its own modules, and those of React Native. */
export function linkingFaults(): string[] {
  const { modules }: { modules: Linked[] } = ask('autolinking', 'resolve', '-p', 'android');
  const { dependencies } = ask('autolinking', 'react-native-config', '-p', 'android');
  const linked = [...modules.map(({ packageName }) => packageName), ...Object.keys(dependencies)];
  const faults = IOS_ONLY_PACKAGES.filter((name) => linked.includes(name)).map(
    (name) => `${name} is linked into the Android app; exclude it in package.json.`,
  );
  const isOurs = ({ packages }: { packages: string[] }) => packages.includes(OWN_PACKAGE);
  if (!modules.some(({ projects }) => projects?.some(isOurs)))
    faults.push(`Expo doesn't find ${OWN_PACKAGE}.`);
  return faults;
}

/** Asks Expo for the Android project's manifest. */
export function windowFaults(): string[] {
  const { android } = ask('cli', 'config', '--type', 'introspect')._internal.modResults;
  const [window] = android.manifest.manifest.application[0].activity;
  const survived = window.$['android:configChanges'].split('|');
  return ['density', 'fontScale', 'keyboard', 'locale', 'orientation', 'uiMode']
    .filter((change) => !survived.includes(change))
    .map((change) => `Another ${change} closes the window, and with it every form.`);
}
