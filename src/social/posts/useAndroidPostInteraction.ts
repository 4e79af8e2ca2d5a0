import { useLayoutEffect, useMemo, useRef } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useViewState } from '../../core/useController';
import { untilRestart } from '../../platform/untilRestart';
import {
  createPostInteraction,
  type InteractionKind,
  type InteractionSnapshot,
  LIKE,
  type PostInteraction,
  SAVE,
} from './createPostInteraction';

export interface PostInteractionBinding extends InteractionSnapshot {
  /** Offers a post that the screen has read; `revision` is what `getRevision` said before that read. */
  accept: (post: unknown, revision: number) => void;
  getRevision: () => number;
  /** Answers the sentence to show; nothing when the toggle was refused or its answer isn't wanted any more. */
  toggle: () => Promise<string | undefined>;
}

/** The member's like of a post. All screens that show the post share it; an empty id does nothing. */
export const useAndroidPostLike = (token: string, postId: string) => useInteraction(LIKE, token, postId);
export const useAndroidSavedPost = (token: string, postId: string) => useInteraction(SAVE, token, postId);

const shared = untilRestart(new Map<string, PostInteraction>());

function interactionOf(kind: InteractionKind, token: string, postId: string): PostInteraction {
  const key = JSON.stringify([token, postId, kind.path]);
  const known = shared.get(key);
  if (known) return known;
  const interaction = createPostInteraction(kind, token, postId, {
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  });
  const entry: PostInteraction = {
    ...interaction,
    subscribe(listener) {
      shared.set(key, entry);
      const stop = interaction.subscribe(listener);
      return () => {
        stop();
        if (!interaction.isWatched() && shared.get(key) === entry) shared.delete(key);
      };
    },
  };
  shared.set(key, entry);
  return entry;
}

function useInteraction(kind: InteractionKind, token: string, postId: string): PostInteractionBinding {
  const interaction = useMemo(() => interactionOf(kind, token, postId), [kind, token, postId]);
  const snapshot = useViewState(interaction);
  const bound = useRef<PostInteraction | null>(null);
  useLayoutEffect(() => {
    bound.current = interaction;
    return () => {
      bound.current = null;
    };
  }, [interaction]);
  return useMemo(
    () => ({
      ...snapshot,
      accept: interaction.accept,
      getRevision: interaction.getRevision,
      toggle: () => interaction.toggle(() => bound.current === interaction),
    }),
    [interaction, snapshot],
  );
}
