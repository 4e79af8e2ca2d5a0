import { expect, test } from 'vitest';

import { BUILD_SETTINGS, BUSINESS_ENTRY_SETTINGS } from '../settings';
import {
  androidBusinessEntryReleaseConfig,
  androidDomesticReleaseEnabled,
  androidProductionBusinessEnabled,
  isDomesticReleaseConfiguration,
  resolveBusinessEntryReleaseConfig,
} from './flags';
import {
  allowsFinancialReleaseWrites,
  assertSafePublicRuntimeConfig,
  commerceClientPlatform,
  readRuntimeConfig,
} from './runtimeConfig';

test('without settings of its own a build is the domestic release', () => {
  expect([androidDomesticReleaseEnabled, androidProductionBusinessEnabled]).toEqual([true, true]);
  expect(Object.values(androidBusinessEntryReleaseConfig)).toEqual(Array(9).fill(true));
});

test('a setting that nobody knows gives the harmless value', () => {
  const misspelt = Object.fromEntries(Object.keys(BUILD_SETTINGS).map((name) => [name, ' ']));
  const harmless = {
    appEnvironment: 'development',
    androidDistribution: 'domestic',
    domesticPaymentChannel: 'wechat',
    mobileAcceptanceMode: 'safe_display',
    financialReleaseIntent: 'read_only_acceptance',
  };
  expect(readRuntimeConfig(misspelt)).toEqual(harmless);
  expect(readRuntimeConfig({ appEnvironment: 'Production' })).toEqual(harmless);
});

test.each([
  [{ apiUrl: '  ' }, '正式环境 EXPO_PUBLIC_API_URL 必须使用 HTTPS'],
  [{ webUrl: 'http://www.zentrova.example' }, '正式环境 EXPO_PUBLIC_WEB_URL 必须使用 HTTPS'],
  [{ appEnvironment: 'preview', apiUrl: 'http://10.0.0.1' }, undefined],
  [{}, undefined],
])('start-up with %o', (change, refusal) => {
  const start = () => assertSafePublicRuntimeConfig(readRuntimeConfig({ ...BUILD_SETTINGS, ...change }));
  if (refusal) expect(start).toThrow(refusal);
  else expect(start).not.toThrow();
});

test('a build that points elsewhere is no release', () => {
  const { apiUrl, webUrl } = BUILD_SETTINGS;
  const release = {
    platform: 'android',
    profile: 'domestic-release',
    environment: 'production',
    distribution: 'domestic',
    paymentChannel: 'wechat',
    apiUrl,
    webUrl,
  };
  expect(isDomesticReleaseConfiguration({ ...release, webUrl: `${webUrl}/` })).toBe(true);
  expect(isDomesticReleaseConfiguration({ ...release, apiUrl: `${apiUrl}/` })).toBe(false);
  expect(allowsFinancialReleaseWrites('production_finance', 'production', apiUrl, false)).toBe(true);
  expect(allowsFinancialReleaseWrites('production_finance', 'production', apiUrl, undefined)).toBe(false);
  expect(commerceClientPlatform('ios', 'google_play')).toBe('ios');
  expect(commerceClientPlatform('web', 'google_play')).toBe('android');
});

test('business entries open one by one', () => {
  const settings = { ...BUSINESS_ENTRY_SETTINGS, videoDuration: 'false' };
  const closed = Object.entries(resolveBusinessEntryReleaseConfig(settings, true)).filter(
    ([, open]) => !open,
  );
  expect(closed.map(([entry]) => entry)).toEqual(['videoDuration', 'videoBinding']);
  expect(Object.values(resolveBusinessEntryReleaseConfig(settings, 'true'))).not.toContain(true);
});
