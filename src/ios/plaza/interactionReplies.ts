import { is } from '../../core/shape';

export const unconfirmed = () => new Error('互动结果未确认，请刷新后核对');

const toggle = is.record({ active: is.boolean, count: is.integer(0) });

/** The answer to a like or a save. */
export const readToggle = (reply: unknown) => toggle.require(reply, unconfirmed);

/** How the reader stands to a post, by the post as it was read back. */
export const readPostStanding = (reply: unknown, postId: string, communityId: string) =>
  is
    .record({
      id: is.equal(postId),
      communityId: is.equal(communityId),
      likedByMe: is.boolean,
      savedByMe: is.boolean,
      likeCount: is.integer(0),
    })
    .require(reply, unconfirmed);
