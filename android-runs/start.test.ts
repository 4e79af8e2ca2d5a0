import { expect } from 'vitest';

import { createRoute } from '../src/navigation/routes';
import { moduleFiles } from './bundle';
import { type Phone, test } from './phone';

/** What may run before the plaza shows: the ground, the plaza's area, and what the shell itself asks of others. */
const START = [
  'app/',
  'core/',
  'navigation/',
  'platform/',
  'ui/',
  'social/',
  // Whether payments are open.
  'wallet/commerceAvailability/',
  // Whether a deleted account has left anything to clean up.
  'activities/retention/useAndroidRegistrationRetentionLifecycle.ts',
  'activities/retention/useFreeActivityRetentionLifecycle.ts',
  'activities/retention/module/names.ts',
].map((name) => `src/${name}`);

/** Android's own widgets stand on these. Nothing else of the iOS presentation may run. */
const SHARED_WITH_IOS = ['src/ui/ios/IOSKeyboardAvoidingFrame.tsx', 'src/ui/ios/routeContext.ts'];

const files = moduleFiles();
const filesRun = (phone: Phone) => [...phone.modulesRun].flatMap((id) => files.get(id) ?? []);

test('the start runs the shell and the plaza, and no other area', async ({ start }) => {
  const phone = start();
  await phone.find(/^点赞/);
  await phone.rest();
  const run = filesRun(phone);
  const own = run.filter((file) => file.startsWith('src/'));
  // Past Vitest, which keeps a passing test's console to itself.
  process.stdout.write(
    `Figure: ${run.length} of ${files.size} modules run before the plaza, ${own.length} of them ours\n`,
  );

  expect(own).toContain('src/social/plaza/PlazaScreen.tsx');
  expect(own.filter((file) => !START.some((allowed) => file.startsWith(allowed)))).toEqual([]);
  expect(own.filter((file) => file.includes('/ios/') && !SHARED_WITH_IOS.includes(file))).toEqual([]);
  // It derives tables for all its digests, which took a fifth of the work to the sign-in.
  expect(run.filter((file) => file.endsWith('@noble/hashes/sha2.js'))).toEqual([]);
});

test('the home of a community asks for the payment providers without loading them', async ({ start }) => {
  const phone = start();
  const { reading } = phone.sandbox.world.communities;
  await phone.open(createRoute('community', reading.id));
  await phone.find(reading.description);
  await phone.rest();

  const ofPayments = filesRun(phone).filter((file) => /^src\/ios\/|expo-iap|\/appStore\b/.test(file));
  expect(ofPayments.sort()).toEqual([
    'src/ios/checkout/hosted/useProviderPayments.ts',
    'src/ios/store/useStorePurchases.ts',
  ]);
});
