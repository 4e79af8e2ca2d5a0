import { useState } from 'react';
import { Image, StyleSheet, Text } from 'react-native';

import { Button, Card, Notice } from '../../ui/widgets';
import { useIOSPresentationScope } from '../forms/useIOSPresentationScope';
import { IOSMarkdownPreview } from '../markdown/IOSMarkdownPreview';
import { PageSheet } from '../PageSheet';
import { useTextStyles } from '../useTextStyles';

type Documents = readonly { fileName: string }[];

interface ProtectedContent {
  diamonds: number | string;
  body?: string;
  documents?: Documents;
}

export interface IOSPublishPreviewProps {
  visible: boolean;
  onClose: () => void;
  title: string;
  body: string;
  /** One line on where the content goes, or on what is shown. */
  destination: string;
  images?: readonly { uri: string }[];
  documents?: Documents;
  details?: readonly string[];
  protectedContent?: ProtectedContent;
  incomplete?: boolean;
  confirmation?: { onConfirm: () => void; busy: boolean; disabled: boolean };
}

/** Shows what a form holds as readers would see it. It sends and stores nothing. */
export function IOSPublishPreview(props: IOSPublishPreviewProps) {
  const { visible, onClose, title, body, destination, protectedContent, incomplete, confirmation } = props;
  const text = useTextStyles();
  const isCurrent = useIOSPresentationScope(visible);
  if (!visible) return null;

  const footer = confirmation && (
    <Button
      title={confirmation.busy ? '正在发布…' : '确认发布'}
      disabled={confirmation.disabled || confirmation.busy || incomplete}
      onPress={() => isCurrent() && confirmation.onConfirm()}
    />
  );
  return (
    <PageSheet
      title="发布预览"
      closeTitle="返回编辑"
      footer={footer}
      onClose={() => isCurrent() && onClose()}
    >
      <Notice>
        {confirmation
          ? '当前仅在本机预览；点击确认发布后才会提交，不会扣除钻石。'
          : '仅在本机预览，不会发布、上传或扣除钻石。'}
      </Notice>
      {(incomplete || !title.trim() || !body.trim()) && (
        <Notice>这是未完成的草稿预览；发布前请补全必填资料。</Notice>
      )}
      <Text style={text.footnote}>{destination}</Text>
      <Card style={styles.card}>
        <Text style={text.headline}>{title.trim() || '未填写标题'}</Text>
        <Lines lines={props.details} />
        <IOSMarkdownPreview source={body} />
        {props.images?.map(({ uri }, at) => (
          <Image
            key={at}
            source={{ uri }}
            resizeMode="contain"
            aria-label={`待发布图片 ${at + 1}`}
            style={styles.image}
          />
        ))}
        <Lines lines={props.documents?.map(({ fileName }) => `附件：${fileName}`)} />
        {protectedContent && <UnlockSection key={destination} {...protectedContent} isCurrent={isCurrent} />}
        <Text style={text.footnote}>点赞 · 评论 · 收藏 · 分享（仅展示，不会发送互动）</Text>
      </Card>
    </PageSheet>
  );
}

function Lines({ lines = [] }: { lines?: readonly string[] }) {
  const { callout } = useTextStyles();
  return lines.map((line, at) => (
    <Text key={at} style={callout}>
      {line}
    </Text>
  ));
}

function UnlockSection({
  diamonds,
  body,
  documents,
  isCurrent,
}: ProtectedContent & { isCurrent: () => boolean }) {
  const [isUnlocked, setUnlocked] = useState(false);
  const view = isUnlocked
    ? '当前预览已解锁读者视角，不会扣除钻石。'
    : '当前预览未解锁读者视角，不展示付费正文。';
  return (
    <>
      <Notice>{`付费 ${!diamonds || diamonds === '0' ? '未设置' : diamonds} 钻解锁 ·${view}`}</Notice>
      {body !== undefined && (
        <Button
          title={isUnlocked ? '预览未解锁效果' : '预览解锁后效果'}
          variant="light"
          onPress={() => isCurrent() && setUnlocked(!isUnlocked)}
        />
      )}
      {isUnlocked && body !== undefined && (
        <>
          <IOSMarkdownPreview source={body} />
          <Lines lines={documents?.map(({ fileName }) => `付费附件：${fileName}`)} />
        </>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10, marginTop: 8 },
  image: { width: '100%', height: 220 },
});
