import { isDateTime, shortDate } from '../../core/dateTime';
import { recordOf } from '../../core/json';
import { isFilledText, textOf } from '../../core/text';

export interface AuthorProfile {
  id: string;
  nickname: string;
  bio: string | null;
  avatarUrl: string | null;
  memberSince: string;
}

const isOptionalText = (value: unknown): value is string | null | undefined =>
  value == null || typeof value === 'string';

export function readAuthorProfile(reply: unknown, authorId: string): AuthorProfile {
  const { id, nickname, bio, avatarUrl, memberSince } = recordOf(reply);
  if (id !== authorId || !isFilledText(nickname) || !isOptionalText(bio) || !isOptionalText(avatarUrl)) {
    throw new Error('作者资料与请求不匹配');
  }
  return {
    id: authorId,
    nickname,
    bio: bio ?? null,
    avatarUrl: avatarUrl ?? null,
    memberSince: textOf(memberSince),
  };
}

/** The day in the phone's own time zone. */
export function joinedText(memberSince: string): string {
  return isDateTime(memberSince) ? `加入于 ${shortDate(memberSince)}` : '加入时间暂未提供';
}
