import { textOf } from '../core/text';
import type { User } from '../navigation/user';

/** What a member shows of themselves. The session holds its user as the server sent them, so nothing of it is sure. */
export const ownTexts = ({ nickname, bio, avatarUrl }: Pick<User, 'nickname' | 'bio' | 'avatarUrl'>) => ({
  nickname: textOf(nickname),
  bio: textOf(bio),
  avatarUrl: textOf(avatarUrl),
});
