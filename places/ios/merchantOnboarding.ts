/*
 * Gives three onboarding stops, each for another community, whose id goes into the path of `at`
 * instead of an `id` field. Two of them name the account to use.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts, communities }) => ({
  onboarding: { at: `bench/onboarding/${communities.reading.id}`, shows: '当前申请与主体' },
  'onboarding-new': {
    at: `bench/onboarding/${communities.birds.id}`,
    as: accounts.named('苇间'),
    open: true,
    steps: ['引用已认证主体'],
    shows: /^已引用认证主体类别/,
  },
  'onboarding-draft': {
    at: `bench/onboarding/${communities.oldtown.id}`,
    as: accounts.named('温爷爷'),
    steps: ['读取平台开户草稿'],
    shows: '将平台简称与经营范围填入本机',
  },
});
