import { createHash, randomUUID } from 'node:crypto';

import { idOf } from '../ids';
import { pictureUrl } from '../pictures/pictureUrl';
import { addToWorld, type World } from '../world';
import { type Certification, createPeople } from './people';
import { DAY_MS, timeText } from './time';

export interface Account {
  id: string;
  /** The number has 11 digits and no country code. */
  phone: string;
  /** The password is null until the member has set one. */
  password: string | null;
  nickname: string;
  bio: string;
  avatarUrl: string | null;
  /** The pass code that members sign in with and show each other. */
  publicId: string;
  joinedAt: string;
  /** The checked identity that others see as a badge. */
  certification: Certification | null;
}

function createAccounts(now: () => number) {
  const joinedAt = timeText(now() - 500 * DAY_MS);
  const lin: Account = {
    id: idOf('account lin'),
    phone: '13800000001',
    password: 'Zhuzi-2026',
    nickname: '林小满',
    bio: '读书、种菜，也办活动。',
    avatarUrl: pictureUrl('face', '林小满'),
    publicId: 'ZTV100001',
    joinedAt,
    certification: 'individual',
  };
  const chen: Account = {
    id: idOf('account chen'),
    phone: '13800000002',
    password: 'Shanye-2026',
    nickname: '陈知远',
    bio: '周末在山里。',
    avatarUrl: pictureUrl('face', '陈知远'),
    publicId: 'ZTV100002',
    joinedAt,
    certification: null,
  };
  const zhou: Account = {
    id: idOf('account zhou'),
    phone: '13800000003',
    password: null,
    nickname: '周一宁',
    bio: '',
    avatarUrl: null,
    publicId: 'ZTV100003',
    joinedAt,
    certification: null,
  };
  const all = [lin, chen, zhou];
  all.push(...createPeople(now(), all.length));
  // The world's texts are read on first use, by when a nickname may have changed.
  const byFirstNickname = new Map(all.map((account) => [account.nickname, account]));
  return {
    all,
    /** Those that the world began with. */
    original: [...all],
    /** The people of the demo: `lin` owns the first community, `chen` the second, `zhou` is a member. */
    lin,
    chen,
    zhou,
    byId: (id: string) => all.find((account) => account.id === id) ?? null,
    named(nickname: string): Account {
      const account = byFirstNickname.get(nickname);
      if (!account) throw new Error(`Nobody in the world is called '${nickname}'.`);
      return account;
    },
    byPhone: (phone: string) => all.find((account) => account.phone === phone) ?? null,
    /** Makes a newcomer's account, and a nickname if none is given. */
    register(phone: string, nickname: unknown): Account {
      const account: Account = {
        id: randomUUID(),
        phone,
        password: null,
        nickname: typeof nickname === 'string' && nickname ? nickname : `新朋友${phone.slice(-4)}`,
        bio: '',
        avatarUrl: null,
        publicId: `ZTV${100001 + all.length}`,
        joinedAt: timeText(now()),
        certification: null,
      };
      all.push(account);
      return account;
    },
  };
}

export type Accounts = ReturnType<typeof createAccounts>;

/** An account as its owner sees it. */
export function ownView(account: Account) {
  return {
    id: account.id,
    nickname: account.nickname,
    bio: account.bio,
    avatarUrl: account.avatarUrl,
    publicId: account.publicId,
    phoneMasked: `${account.phone.slice(0, 3)}****${account.phone.slice(-4)}`,
    phoneVerified: true,
    passwordConfigured: account.password !== null,
    profileRevision: profileRevisionOf(account),
  };
}

export const profileRevisionOf = ({ id, nickname, bio, avatarUrl }: Account): string =>
  createHash('sha256')
    .update(JSON.stringify([id, nickname, bio, avatarUrl]))
    .digest('hex');

/** The writer of something, as everyone sees them. */
export function publisherView({ accounts }: Pick<World, 'accounts'>, accountId: string) {
  return { id: accountId, nickname: accounts.byId(accountId)?.nickname ?? '已注销用户' };
}

declare module '../world' {
  interface World {
    accounts: Accounts;
  }
}

addToWorld('accounts', ({ now }) => createAccounts(now));
