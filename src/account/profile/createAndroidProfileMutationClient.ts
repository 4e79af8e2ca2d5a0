import { exclusive } from '../../core/journal/exclusive';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { scopedFreshRequest } from '../../core/request/scopedRequest';
import type { User } from '../../navigation/user';
import { ownTexts } from '../ownTexts';
import { readOwnProfile } from './ownProfile';
import { verifyProfileAvatarUrl, verifyProfileTexts } from './profileRules';
import type { ProfileScope } from './profileScope';

interface ProfileChange {
  nickname?: string;
  bio?: string;
  avatarUrl?: string;
}

const busy = () => new NonpaymentInputError('正在保存资料，请勿重复提交');
const unconfirmed = () => new NonpaymentInputError('资料保存结果尚未确认，请刷新原资料后核对');

/** Reads and writes the public profile. A write counts once its answer and a fresh read both show what was sent. */
export function createAndroidProfileMutationClient(scope: ProfileScope) {
  const { accountId } = scope;
  const send = scopedFreshRequest(scope);
  const lock = { storage: {}, space: 'profile', key: accountId };

  function showing({ nickname, bio, avatarUrl }: ProfileChange, reply: unknown): User {
    const user = readOwnProfile(reply, accountId, unconfirmed);
    if (nickname !== undefined && (user.nickname !== nickname || (user.bio ?? '') !== bio))
      throw unconfirmed();
    if (avatarUrl !== undefined && user.avatarUrl !== avatarUrl) throw unconfirmed();
    return user;
  }

  const write = (changeOf: (now: ReturnType<typeof ownTexts>) => ProfileChange) =>
    exclusive(lock, busy, async () => {
      const change = changeOf(ownTexts(readOwnProfile(await send('/auth/me'), accountId)));
      showing(change, await send('/auth/me', { method: 'PATCH', body: JSON.stringify(change) }));
      return showing(change, await send('/auth/me'));
    });

  return {
    read: async (): Promise<User> => readOwnProfile(await send('/auth/me'), accountId),

    /** The server wants both texts. One that isn't given stays as it is by now: another phone may have changed it. */
    async save(nickname?: string, bio?: string, avatarUrl?: string): Promise<User> {
      verifyProfileTexts({ nickname: nickname?.trim(), bio: bio?.trim() });
      const avatar = avatarUrl === undefined ? {} : { avatarUrl: verifyProfileAvatarUrl(avatarUrl) };
      return write((now) => ({
        nickname: (nickname ?? now.nickname).trim(),
        bio: (bio ?? now.bio).trim(),
        ...avatar,
      }));
    },

    saveVerifiedAvatar: async (avatarUrl: string): Promise<User> => {
      const change = { avatarUrl: verifyProfileAvatarUrl(avatarUrl) };
      return write(() => change);
    },
  };
}
