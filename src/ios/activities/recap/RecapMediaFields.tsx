import { memo } from 'react';

import { RECAP_LIMITS, type RecapMediaItem } from '../../../activities/manage/recap/recapPayload';
import { Button, Card, Field, SpacedButton } from '../../../ui/widgets';
import type { useRecapEditor } from './useRecapEditor';

const ADDRESS = { autoCapitalize: 'none', autoCorrect: false, inputMode: 'url' } as const;

interface RecapMediaFieldsProps extends Pick<
  ReturnType<typeof useRecapEditor>,
  'locked' | 'editMedia' | 'uploadImage'
> {
  item: RecapMediaItem;
  index: number;
  count: number;
}

/** One picture or video. It isn't drawn again for a key that is pressed elsewhere in the recap. */
export const RecapMediaFields = memo(function RecapMediaFields(props: RecapMediaFieldsProps) {
  const { item, index, count, locked, editMedia, uploadImage } = props;
  const number = index + 1;
  const isImage = item.type === 'image';
  const light = { variant: 'light', disabled: locked } as const;
  const fieldOf = (name: 'url' | 'posterUrl' | 'caption', label: string) => ({
    'aria-label': `${label} ${number}`,
    value: item[name],
    editable: !locked,
    onChangeText: (text: string) => editMedia(index, { [name]: text }),
  });
  return (
    <Card>
      <SpacedButton
        {...light}
        title={`媒体 ${number}：${isImage ? '图片' : '视频'}`}
        onPress={() => editMedia(index, { type: isImage ? 'video' : 'image' })}
      />
      <Field
        {...ADDRESS}
        {...fieldOf('url', '回顾媒体地址')}
        placeholder="安全的视频链接（以 https:// 开头）"
      />
      {isImage && (
        <SpacedButton {...light} title={`上传回顾图片 ${number}`} onPress={() => void uploadImage(index)} />
      )}
      <Field {...ADDRESS} {...fieldOf('posterUrl', '回顾媒体封面')} placeholder="视频封面图片链接（可选）" />
      <Field
        {...fieldOf('caption', '回顾媒体说明')}
        placeholder="媒体说明"
        maxLength={RECAP_LIMITS.caption}
      />
      <Button
        key={count}
        {...light}
        title={`删除回顾媒体 ${number}`}
        onPress={() => editMedia(index, null)}
      />
    </Card>
  );
});
