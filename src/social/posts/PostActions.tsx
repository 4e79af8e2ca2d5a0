import { useState } from 'react';
import { View } from 'react-native';

import { runtimeConfig } from '../../core/release/runtimeConfig';
import { AndroidSocialAction } from '../share/AndroidSocialAction';
import { AndroidSocialOverflow, type SocialOverflowAction } from '../share/AndroidSocialOverflow';
import { AndroidWechatShareAction } from '../share/AndroidWechatShareAction';
import type { PostDetail } from './postDetail';
import type { PostInteractionBinding } from './useAndroidPostInteraction';

export interface PostActionsProps {
  post: PostDetail;
  token: string;
  like: PostInteractionBinding;
  save: PostInteractionBinding;
  /** Unknown until the first comments are there. */
  commentCount?: number;
  busy: boolean;
  shareScope: string;
  shareEnabled: boolean;
  more: readonly SocialOverflowAction[];
  onComment: () => void;
  onMessage: (text: string) => void;
}

/** The row under a post. */
export function PostActions(props: PostActionsProps) {
  const { post, token, like, save, commentCount, busy, shareScope, shareEnabled, more } = props;
  const [isMoreOpen, setMoreOpen] = useState(false);

  const toggled = (interaction: PostInteractionBinding, isOn: boolean, word: string) => {
    const name = isOn ? `取消${word}` : word;
    return {
      label: interaction.needsReview ? `核对${word}` : name,
      active: isOn,
      disabled: busy || interaction.busy,
      onPress: async () => {
        const message = await interaction.toggle();
        if (message) props.onMessage(message);
      },
    };
  };

  return (
    <View style={{ flexDirection: 'row', marginTop: 8 }}>
      <AndroidSocialAction
        icon="like"
        count={like.count ?? post.likeCount}
        {...toggled(like, like.value ?? post.likedByMe, '点赞')}
      />
      <AndroidSocialAction icon="comment" label="评论" count={commentCount} onPress={props.onComment} />
      <AndroidSocialAction
        icon="bookmark"
        count={save.count}
        {...toggled(save, save.value ?? post.savedByMe, '收藏')}
      />
      <AndroidWechatShareAction
        target={{ subjectType: 'post', subjectId: post.id }}
        token={token}
        webUrl={runtimeConfig.webUrl}
        scopeKey={shareScope}
        disabled={busy || !shareEnabled}
      />
      <AndroidSocialAction icon="more" label="更多操作" disabled={busy} onPress={() => setMoreOpen(true)} />
      <AndroidSocialOverflow visible={isMoreOpen} onClose={() => setMoreOpen(false)} actions={more} />
    </View>
  );
}
