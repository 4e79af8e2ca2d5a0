import { defineConfig } from 'vitest/config';

const resolve = {
  alias: [{ find: /^react-native$/, replacement: 'react-native-web' }],
  extensions: [
    '.node.ts',
    '.node.tsx',
    '.web.ts',
    '.web.tsx',
    '.web.js',
    '.mjs',
    '.js',
    '.ts',
    '.tsx',
    '.json',
  ],
  mainFields: ['module', 'main'],
};
// `vi.waitFor` does the same, by testSetup.ts.
const poll = { interval: 5, timeout: 5000 };
const server = { deps: { inline: [/react-native/, /react-navigation/, /expo/] } };
const define = { __DEV__: 'true', 'process.env.EXPO_OS': '"web"' };

export default defineConfig({
  test: {
    // Each worker loads everything for itself: more of them cost much and save little.
    maxWorkers: '50%',
    projects: [
      {
        resolve,
        define,
        test: {
          name: 'unit',
          environment: 'node',
          isolate: false,
          setupFiles: ['./scripts/testSetup.ts'],
          testTimeout: 20_000,
          expect: { poll },
          include: ['{src,sandbox,scripts,random}/**/*.test.ts'],
          server,
        },
      },
      {
        resolve,
        define,
        test: {
          name: 'screens',
          environment: 'jsdom',
          isolate: false,
          include: ['src/**/*.test.tsx'],
          setupFiles: ['./scripts/testSetup.ts', './scripts/screenTestSetup.ts'],
          testTimeout: 20_000,
          expect: { poll },
          server,
        },
      },
      {
        resolve,
        define,
        test: {
          name: 'journeys',
          environment: 'node',
          isolate: false,
          setupFiles: ['./scripts/testSetup.ts'],
          include: ['journeys/**/*.test.ts'],
          globalSetup: ['./journeys/setup.ts'],
          testTimeout: process.env.SHAKY ? 300_000 : 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 20_000 } },
          server,
        },
      },
      {
        test: {
          name: 'android',
          environment: 'node',
          isolate: false,
          include: ['android-runs/**/*.test.ts'],
          globalSetup: ['./android-runs/setup.ts'],
          testTimeout: 60_000,
          expect: { poll },
        },
      },
    ],
  },
});
