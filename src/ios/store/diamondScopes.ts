/*
 * Decides which diamond environment a build and an account may use, and gives either a frozen
 * scope or a disabled selection with its reason. One table supplies both the values that a build
 * is tested against and the fields of the scope. For production, a scope drawn from the build and
 * the account meets the policy in the server's reply, and the general resolver then rules on new
 * purchases. Reconciling old purchases is granted separately, so it can outlast the sale of new
 * ones.
 */
import { holdsFields, isKeyOf, isRecord, recordOf } from '../../core/json';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { PRODUCTION_API_BASE, TEST_API_BASE } from '../../core/settings';
import { is } from '../../core/shape';
import { shutPaths } from '../../platform/shutPaths';
import { APP_ID, isPlainText } from './storeValues';

/**
 * No single address or store environment identifies a mode: 'account-sandbox' shares its API and
 * app environment with production, and its store environment with 'sandbox'. The wallet
 * environment and the intent namespace differ in all three.
 */
export const DIAMOND_ENVIRONMENTS = {
  sandbox: {
    apiUrl: TEST_API_BASE,
    appEnvironment: 'preview',
    storeEnvironment: 'sandbox',
    walletEnvironment: 'test_a_sandbox',
    intentNamespace: 'apple_sandbox_test_a',
  },
  'account-sandbox': {
    apiUrl: PRODUCTION_API_BASE,
    appEnvironment: 'production',
    storeEnvironment: 'sandbox',
    walletEnvironment: 'apple_sandbox',
    intentNamespace: 'apple_sandbox_production_account',
  },
  production: {
    apiUrl: PRODUCTION_API_BASE,
    appEnvironment: 'production',
    storeEnvironment: 'production',
    walletEnvironment: 'production',
    intentNamespace: 'apple_production_v1',
  },
};
type Mode = keyof typeof DIAMOND_ENVIRONMENTS;

/** One environment, for one account. */
export type AppleDiamondScope = ReturnType<typeof scopeOf>;
export type AppleDiamondSelection = AppleDiamondScope | ReturnType<typeof disabled>;

/**
 * The scope is present even when newPurchaseSelection is disabled, so old purchases can still be
 * matched against it.
 */
export interface ProductionWalletAccess {
  scope: AppleDiamondScope;
  newPurchaseSelection: AppleDiamondSelection;
  newPurchasesEnabled: boolean;
  originalReconciliationEnabled: boolean;
}

type Reason =
  | 'disabled'
  | 'invalid-mode'
  | `${'platform' | 'bundle' | 'api' | 'app-environment' | 'server-policy'}-mismatch`
  | 'account-unavailable'
  | 'server-policy-missing'
  | 'production-purchases-disabled';

/**
 * Freezing is shallow, which is enough here because each field is a string.
 */
const scopeOf = (mode: Mode, userId: string) =>
  Object.freeze({ mode, ...DIAMOND_ENVIRONMENTS[mode], bundleId: APP_ID, userId });
const disabled = (reason: Reason) => Object.freeze({ mode: 'disabled' as const, reason });
/**
 * An id with blanks around it is refused rather than trimmed, since scopes are compared by the
 * exact id.
 */
const isCleanAccountId = (value: unknown): value is string => isPlainText(value) && value === value.trim();

const allows = (own: Mode) => (platform: string, mode: string | undefined, apiUrl: string | undefined) =>
  platform === 'ios' && mode === own && apiUrl === DIAMOND_ENVIRONMENTS[own].apiUrl;
export const allowsIOSDiamondSandbox = allows('sandbox');
export const allowsIOSAccountSandbox = allows('account-sandbox');

/**
 * The modes are read at each call, so an answer isn't fixed when the module loads.
 */
function isThisBuild(allowed: typeof allowsIOSDiamondSandbox): boolean {
  const { platform, diamondMode } = shutPaths.modes();
  return allowed(platform, diamondMode, runtimeConfig.apiUrl);
}

export const iosAccountSandboxEnabled = () => isThisBuild(allowsIOSAccountSandbox);
/**
 * Also true in the account sandbox; code that must tell the two apart has to ask
 * iosAccountSandboxEnabled as well.
 */
export const iosDiamondSandboxEnabled = () =>
  iosAccountSandboxEnabled() || isThisBuild(allowsIOSDiamondSandbox);
/** The account sandbox has routes of its own for packs and purchases. */
export const iosDiamondApiPrefix = () => (iosAccountSandboxEnabled() ? '/apple-account-sandbox' : '');

/** Refuses a reply that doesn't prove a wallet apart from the real one. */
export function assertAccountSandboxIsolation(reply: unknown): void {
  const apart = {
    walletEnvironment: 'apple_sandbox',
    spendable: false,
    productionTransactionsEnabled: false,
  };
  if (!holdsFields(reply, apart)) throw new Error('APPLE_ACCOUNT_SANDBOX_ISOLATION_REQUIRED');
}

/**
 * Null means that no formal wallet mode applies, while 'disabled' is an explicit request. On iOS
 * with the production API, mode 'production' in app environment 'preview' gives null, not
 * 'disabled'.
 */
export function selectIOSFormalWalletMode(
  platform: string,
  apiUrl: string | undefined,
  requestedMode: string | undefined,
  appEnvironment: string | undefined,
): 'production' | 'disabled' | null {
  if (platform !== 'ios' || apiUrl !== PRODUCTION_API_BASE) return null;
  if (requestedMode === 'disabled') return 'disabled';
  return requestedMode === 'production' && appEnvironment === 'production' ? 'production' : null;
}

/**
 * The first failed test names the reason, so the order matters: a known mode on Android with a
 * wrong bundle yields 'platform-mismatch'. The account comes after the build, and the server's
 * policy last.
 */
export function resolveAppleDiamondRuntimePolicy(input: unknown = {}): AppleDiamondSelection {
  const { mode, platform, bundleId, apiUrl, appEnvironment, userId, trustedServerPolicy } = recordOf(input);
  if (mode === undefined || mode === 'disabled') return disabled('disabled');
  if (!isKeyOf(DIAMOND_ENVIRONMENTS, mode)) return disabled('invalid-mode');
  const environment = DIAMOND_ENVIRONMENTS[mode];
  if (platform !== 'ios') return disabled('platform-mismatch');
  if (bundleId !== APP_ID) return disabled('bundle-mismatch');
  if (apiUrl !== environment.apiUrl) return disabled('api-mismatch');
  if (appEnvironment !== environment.appEnvironment) return disabled('app-environment-mismatch');
  if (!isCleanAccountId(userId)) return disabled('account-unavailable');

  const scope = scopeOf(mode, userId);
  // A sandbox never runs on a policy of the server's, and production on nothing else.
  if (mode !== 'production') return trustedServerPolicy == null ? scope : disabled('server-policy-mismatch');
  if (trustedServerPolicy == null) return disabled('server-policy-missing');
  // Only production gets this far, and there the mode, the store environment and the wallet
  // environment are the same word, so mode can stand for all three.
  const bound = {
    version: 1,
    mode,
    apiUrl,
    bundleId,
    userId,
    storeEnvironment: mode,
    walletEnvironment: mode,
  };
  // Asking with true and then false tells a policy that fits but stops sales from one that doesn't
  // fit. A policy for another user fails both and gives 'server-policy-mismatch'.
  const says = (newPurchasesEnabled: boolean) =>
    holdsFields(trustedServerPolicy, { ...bound, newPurchasesEnabled });
  if (says(true)) return scope;
  return disabled(says(false) ? 'production-purchases-disabled' : 'server-policy-mismatch');
}

export const matchesAppleDiamondStoreEnvironment = (
  scope: AppleDiamondSelection,
  storeEnvironment: unknown,
) => scope.mode !== 'disabled' && scope.storeEnvironment === storeEnvironment;

/**
 * The candidate must hold the scope's every field, the user and the bundle included, so a scope of
 * another account doesn't match.
 */
export const matchesAppleDiamondRuntimeScope = (scope: AppleDiamondSelection, candidate: unknown) =>
  scope.mode !== 'disabled' && isRecord(candidate) && holdsFields(candidate, scope);

export function getIOSProductionScope(userId: unknown): AppleDiamondScope | null {
  // The runtime configuration's app environment steps in only when the modes leave it undefined.
  const { platform, walletMode, appEnvironment = runtimeConfig.appEnvironment } = shutPaths.modes();
  const mode = selectIOSFormalWalletMode(platform, runtimeConfig.apiUrl, walletMode, appEnvironment);
  return mode === 'production' && isCleanAccountId(userId) ? scopeOf(mode, userId) : null;
}

export function readIOSProductionWalletAccess(reply: unknown, userId: string): ProductionWalletAccess | null {
  const scope = getIOSProductionScope(userId);
  const applePurchasePolicy = is.record({
    version: is.equal(1),
    storeEnvironment: is.equal('production'),
    walletEnvironment: is.equal('production'),
    newPurchasesEnabled: is.boolean,
    originalReconciliationEnabled: is.boolean,
  });
  // The reply must name this user as well as carry the policy; otherwise the result is null, not
  // an error.
  const policy = is
    .record({ userId: is.equal(userId), applePurchasePolicy })
    .read(reply)?.applePurchasePolicy;
  if (!scope || !policy) return null;
  // The scope fills in the fields that the server's policy lacks, such as bundle, API address and
  // user. Those agree by construction, so the policy's newPurchasesEnabled is what settles the
  // outcome.
  const newPurchaseSelection = resolveAppleDiamondRuntimePolicy({
    ...scope,
    platform: 'ios',
    trustedServerPolicy: { ...scope, ...policy },
  });
  // With newPurchasesEnabled false and originalReconciliationEnabled true, the selection is
  // disabled for 'production-purchases-disabled', yet the access isn't null and still permits
  // reconciliation.
  return Object.freeze({
    scope,
    newPurchaseSelection,
    newPurchasesEnabled: newPurchaseSelection.mode === 'production',
    originalReconciliationEnabled: policy.originalReconciliationEnabled,
  });
}
