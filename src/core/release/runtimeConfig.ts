import { BUILD_SETTINGS, PRODUCTION_API_BASE } from '../settings';
import { parseUrl } from '../url';

export type AppEnvironment = 'production' | 'preview' | 'development';
export type AndroidDistribution = 'domestic' | 'google_play';
export type DomesticPaymentChannel = 'wechat' | 'alipay';
export type MobileAcceptanceMode = 'production' | 'safe_display';
export type FinancialReleaseIntent = 'production_finance' | 'read_only_acceptance';

export interface RuntimeConfig {
  appEnvironment: AppEnvironment;
  androidDistribution: AndroidDistribution;
  domesticPaymentChannel: DomesticPaymentChannel;
  mobileAcceptanceMode: MobileAcceptanceMode;
  financialReleaseIntent: FinancialReleaseIntent;
  apiUrl?: string;
  webUrl?: string;
}

// A missing or misspelt setting always gives the value that can do less harm.

export function parseAppEnvironment(value?: string): AppEnvironment {
  return value === 'production' || value === 'preview' ? value : 'development';
}

export function parseAndroidDistribution(value?: string): AndroidDistribution {
  return value === 'google_play' ? value : 'domestic';
}

export function parseDomesticPaymentChannel(value?: string): DomesticPaymentChannel {
  return value === 'alipay' ? value : 'wechat';
}

export function parseMobileAcceptanceMode(value?: string): MobileAcceptanceMode {
  return value === 'production' ? value : 'safe_display';
}

export function parseFinancialReleaseIntent(value?: string): FinancialReleaseIntent {
  return value === 'production_finance' ? value : 'read_only_acceptance';
}

export function readRuntimeConfig(settings: Partial<typeof BUILD_SETTINGS>): RuntimeConfig {
  return {
    appEnvironment: parseAppEnvironment(settings.appEnvironment),
    androidDistribution: parseAndroidDistribution(settings.androidDistribution),
    domesticPaymentChannel: parseDomesticPaymentChannel(settings.domesticPaymentChannel),
    mobileAcceptanceMode: parseMobileAcceptanceMode(settings.mobileAcceptanceMode),
    financialReleaseIntent: parseFinancialReleaseIntent(settings.financialReleaseIntent),
    apiUrl: settings.apiUrl?.trim() || undefined,
    webUrl: settings.webUrl?.trim() || undefined,
  };
}

export const runtimeConfig: RuntimeConfig = readRuntimeConfig(BUILD_SETTINGS);

export const isProductionApi = (apiUrl = runtimeConfig.apiUrl): boolean => apiUrl === PRODUCTION_API_BASE;

/** Refuses a production build that would talk plain HTTP. */
export function assertSafePublicRuntimeConfig(config: RuntimeConfig): void {
  if (config.appEnvironment !== 'production') return;
  const addresses = { EXPO_PUBLIC_API_URL: config.apiUrl, EXPO_PUBLIC_WEB_URL: config.webUrl };
  for (const [setting, address] of Object.entries(addresses)) {
    if (parseUrl(address ?? '')?.protocol !== 'https:') {
      throw new Error(`正式环境 ${setting} 必须使用 HTTPS`);
    }
  }
}

export function assertCurrentRuntimeConfig(): void {
  assertSafePublicRuntimeConfig(runtimeConfig);
}

export type CommerceClientPlatform = 'ios' | 'google_play' | 'android';

export function commerceClientPlatform(platform: string, distribution: string): CommerceClientPlatform {
  if (platform === 'ios') return 'ios';
  return platform === 'android' && distribution === 'google_play' ? 'google_play' : 'android';
}

export function currentCommerceClientPlatform(): CommerceClientPlatform {
  return commerceClientPlatform('android', runtimeConfig.androidDistribution);
}

export function allowsFinancialReleaseWrites(
  intent: string,
  environment: string,
  apiUrl: string | undefined,
  fullSandbox: boolean | undefined,
): boolean {
  return (
    intent === 'production_finance' &&
    environment === 'production' &&
    apiUrl === PRODUCTION_API_BASE &&
    fullSandbox === false
  );
}

export const merchantFinancialOperationFlags = { invoice: false, refund: false } as const;
export const androidRedemptionOperationProtocol: number = 1;
