import { createListeners } from '../platform/listeners';

/** Tells of each author whom the member has just blocked, so that the lists behind the post let go of theirs. */
export const blockedAuthors = createListeners<string>();
