import { socialCount } from '../../social/socialFormatters';

export const optionalSocialCount = (value: unknown): number | undefined => socialCount(value) ?? undefined;

export const socialSavedCount = (post: { saveCount?: unknown }) => optionalSocialCount(post.saveCount);

/** A reply that leaves the number of saves out keeps the one last known. */
export function retainSocialSavedCount<Post extends { saveCount?: unknown }>(
  post: Post,
  previous: unknown,
): Post {
  const saveCount = optionalSocialCount(previous);
  return post.saveCount !== undefined || saveCount === undefined ? post : { ...post, saveCount };
}
