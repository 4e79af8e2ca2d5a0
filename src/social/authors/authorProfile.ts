import { isRecord } from '../../core/json';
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
  if (
    !isRecord(reply) ||
    reply.id !== authorId ||
    !isFilledText(reply.nickname) ||
    !isOptionalText(reply.bio) ||
    !isOptionalText(reply.avatarUrl)
  ) {
    throw new Error('作者资料与请求不匹配');
  }
  const { nickname, bio, avatarUrl, memberSince } = reply;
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
  const day = new Date(memberSince);
  if (Number.isNaN(day.getTime())) return '加入时间暂未提供';
  return `加入于 ${day.getFullYear()}/${day.getMonth() + 1}/${day.getDate()}`;
}
