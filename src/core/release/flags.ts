import { BUSINESS_ENTRY_SETTINGS, PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../settings';
import { runtimeConfig } from './runtimeConfig';

export interface DomesticReleaseConfiguration {
  platform: string;
  profile: string;
  environment: string;
  distribution: string;
  paymentChannel: string;
  apiUrl?: string;
  webUrl?: string;
}

export function isDomesticReleaseConfiguration(config: DomesticReleaseConfiguration): boolean {
  return (
    config.platform === 'android' &&
    config.profile === 'domestic-release' &&
    config.environment === 'production' &&
    config.distribution === 'domestic' &&
    config.paymentChannel === 'wechat' &&
    config.apiUrl === PRODUCTION_API_BASE &&
    (config.webUrl === PRODUCTION_WEB_ORIGIN || config.webUrl === `${PRODUCTION_WEB_ORIGIN}/`)
  );
}

export interface ProductionBusinessConfiguration {
  profile: string;
  acceptanceMode: string;
  environment: string;
  distribution: string;
  paymentChannel: string;
  financialIntent: string;
  apiUrl?: string;
}

export function isAndroidProductionBusiness(config: ProductionBusinessConfiguration): boolean {
  return (
    config.profile === 'domestic-release' &&
    config.acceptanceMode === 'production' &&
    config.environment === 'production' &&
    config.distribution === 'domestic' &&
    config.paymentChannel === 'wechat' &&
    config.financialIntent === 'production_finance' &&
    config.apiUrl === PRODUCTION_API_BASE
  );
}

const build = {
  profile: 'domestic-release',
  environment: runtimeConfig.appEnvironment,
  distribution: runtimeConfig.androidDistribution,
  paymentChannel: runtimeConfig.domesticPaymentChannel,
  apiUrl: runtimeConfig.apiUrl,
};

/** False in a build that points at another server than the production one: such a build moves no money. */
export const androidDomesticReleaseEnabled = isDomesticReleaseConfiguration({
  ...build,
  platform: 'android',
  webUrl: runtimeConfig.webUrl,
});

export const androidProductionBusinessEnabled = isAndroidProductionBusiness({
  ...build,
  acceptanceMode: runtimeConfig.mobileAcceptanceMode,
  financialIntent: runtimeConfig.financialReleaseIntent,
});

export type BusinessEntry = keyof typeof BUSINESS_ENTRY_SETTINGS;

export function resolveBusinessEntryReleaseConfig(
  settings: Partial<Record<BusinessEntry, string>>,
  productionBusinessEnabled: unknown,
): Record<BusinessEntry, boolean> {
  const open = (entry: BusinessEntry) => productionBusinessEnabled === true && settings[entry] === 'true';
  return {
    creation: open('creation'),
    activityDraft: open('activityDraft'),
    activityOrganizer: open('activityOrganizer'),
    assets: open('assets'),
    videoDuration: open('videoDuration'),
    // A video is bound with the duration that the server confirms.
    videoBinding: open('videoBinding') && open('videoDuration'),
    consumerInvoice: open('consumerInvoice'),
    merchantApplication: open('merchantApplication'),
    merchantInvoices: open('merchantInvoices'),
  };
}

export const androidBusinessEntryReleaseConfig = resolveBusinessEntryReleaseConfig(
  BUSINESS_ENTRY_SETTINGS,
  androidProductionBusinessEnabled,
);
