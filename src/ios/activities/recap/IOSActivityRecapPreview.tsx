import { useState } from 'react';
import { Image, Text } from 'react-native';

import type { RecapMediaItem } from '../../../activities/manage/recap/recapPayload';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { safeAttachmentUrl } from '../../../social/attachments/attachmentUrl';
import { Button, Card, Notice } from '../../../ui/widgets';
import { useIOSPresentationScope } from '../../forms/useIOSPresentationScope';
import { IOSMarkdownPreview } from '../../markdown/IOSMarkdownPreview';
import { PageSheet } from '../../PageSheet';
import { useTextStyles } from '../../useTextStyles';
import { previewDate } from '../editor/previewTexts';
import type { RecapForm } from './recapPayload';

export interface IOSActivityRecapPreviewProps extends RecapForm {
  visible: boolean;
  onClose: () => void;
  incomplete: boolean;
  /** For reading a published recap, where otherwise the editor's form is previewed. */
  published?: boolean;
  publishedAt?: string;
}

export function IOSActivityRecapPreview(props: IOSActivityRecapPreviewProps) {
  const { visible, title, body, media, published = false, publishedAt } = props;
  const text = useTextStyles();
  const isCurrent = useIOSPresentationScope(visible);
  if (!visible) return null;

  return (
    <PageSheet
      title={published ? '活动回顾' : '活动回顾预览'}
      closeTitle={published ? '返回活动详情' : '返回回顾编辑'}
      onClose={() => isCurrent() && props.onClose()}
    >
      <Notice>
        {published ? '已发布的活动回顾，本页仅供阅读。' : '仅预览本页内容，不会保存、上传或发布。'}
      </Notice>
      {published && publishedAt ? <Notice>{previewDate(publishedAt, '回顾发布')}</Notice> : null}
      {props.incomplete && <Notice>这是未完成的回顾草稿，保存或发布前请补全资料。</Notice>}
      <Card style={{ gap: 8 }}>
        <Text style={text.headline}>{title.trim() ? title : '回顾标题：待填写'}</Text>
        {body.trim() ? <IOSMarkdownPreview source={body} /> : <Notice>回顾正文：待填写</Notice>}
      </Card>
      {media.length === 0 && <Notice>尚未添加媒体，将以文字回顾展示。</Notice>}
      {media.map((item, index) => (
        <MediaCard
          key={JSON.stringify([index, item.type, item.url, item.posterUrl])}
          number={index + 1}
          {...{ item, isCurrent }}
        />
      ))}
    </PageSheet>
  );
}

interface MediaCardProps {
  item: RecapMediaItem;
  number: number;
  isCurrent: () => boolean;
}

function MediaCard({ item, number, isCurrent }: MediaCardProps) {
  const text = useTextStyles();
  const [picture, setPicture] = useState<'loading' | 'loaded' | 'failed'>('loading');
  // A browser's image loads again whenever one of its handlers changes.
  const onLoad = useSteadyCallback(() => isCurrent() && setPicture('loaded'));
  const onError = useSteadyCallback(() => isCurrent() && setPicture('failed'));
  const isImage = item.type === 'image';
  const uri = safeAttachmentUrl(isImage ? item.url : item.posterUrl);
  return (
    <Card style={{ gap: 8 }}>
      <Text role="heading" style={text.headline}>
        媒体 {number} · {isImage ? '图片' : '视频'}
      </Text>
      {!uri && (
        <Notice>{isImage ? '图片地址尚未提供或不可预览。' : '视频封面尚未提供或地址不可预览。'}</Notice>
      )}
      {uri && picture !== 'failed' && (
        <Image
          source={{ uri }}
          aria-label={`${isImage ? '回顾图片' : '视频封面'} ${number}`}
          resizeMode="contain"
          style={{ width: '100%', height: 220 }}
          {...{ onLoad, onError }}
        />
      )}
      {uri && picture === 'loading' && <Notice>正在载入预览图片…</Notice>}
      {picture === 'failed' && (
        <>
          <Notice>预览图片载入失败，可重试或返回检查地址。</Notice>
          <Button
            title={`重试媒体 ${number} 图片`}
            variant="light"
            onPress={() => isCurrent() && setPicture('loading')}
          />
        </>
      )}
      {!isImage && <Notice>视频仅预览封面，不会播放或下载录像。</Notice>}
      <Text selectable style={text.body}>
        {item.caption.trim() ? item.caption : '媒体说明：未填写'}
      </Text>
    </Card>
  );
}
