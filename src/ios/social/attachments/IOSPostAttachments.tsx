import { Image, type ImageStyle, type StyleProp, StyleSheet, Text, View } from 'react-native';

import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { safeAttachmentUrl } from '../../../social/attachments/attachmentUrl';
import {
  attachmentSize,
  attachmentType,
  canOpenAttachment,
  type VisibleAttachment,
} from '../../../social/attachments/postAttachments';
import { useIOSDesign } from '../../../ui/ios/design';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, Notice } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import type { SocialPost } from '../socialPost';
import { createAttachmentOpener, entryKey } from './createAttachmentOpener';

export interface IOSPostAttachmentsProps {
  /** Another object cancels the opening of a file, so don't build it while drawing. */
  post: SocialPost;
  token: string;
  imageStyle: StyleProp<ImageStyle>;
  visibility?: 'all' | 'paid' | 'preview';
  onAccessRevoked?: () => void;
}

/** The address of a picture that anyone may see; null for what gets a card. */
function inlineUrl(entry: VisibleAttachment): string | null {
  const isPicture = !entry.paid && entry.attachment.kind === 'image' && canOpenAttachment(entry);
  return isPicture ? safeAttachmentUrl(entry.attachment.publicUrl) : null;
}

function statusLine(entry: VisibleAttachment): string {
  if (entry.attachment.status === 'pending') return '附件仍在安全检测中';
  if (entry.attachment.status === 'rejected') return '附件未通过安全检测';
  if (canOpenAttachment(entry)) return '点按核验权限后由系统打开，不会自动下载';
  return attachmentType(entry.attachment) ? '附件暂不可用' : '暂不支持此附件格式';
}

export function IOSPostAttachments(props: IOSPostAttachmentsProps) {
  const { post, token, imageStyle, visibility = 'all' } = props;
  const { colors, radius } = useIOSDesign().theme;
  const text = useTextStyles();
  const { focused } = useIOSRouteFocus();
  const latest = useLatest(props);
  const [{ pending, error, target }, opener] = useController(
    () => createAttachmentOpener({ post, token, onAccessRevoked: () => latest.current.onAccessRevoked?.() }),
    [post, token, focused],
  );
  const entries = post.attachments.filter(
    ({ paid }) => visibility === 'all' || paid === (visibility === 'paid'),
  );

  function buttonTitle(entry: VisibleAttachment): string {
    if (pending === entryKey(entry)) return '正在核验附件…';
    if (target === entryKey(entry)) return '重试打开附件';
    return entry.paid ? '打开付费附件' : '打开文件';
  }

  function draw(entry: VisibleAttachment) {
    const key = entryKey(entry);
    const uri = inlineUrl(entry);
    if (uri) return <Image key={key} source={{ uri }} aria-label="图文附件" style={imageStyle} />;
    const { attachment, paid } = entry;
    return (
      <View key={key} style={[styles.card, { borderColor: colors.separator, borderRadius: radius.control }]}>
        <Text numberOfLines={2} style={text.callout}>
          {attachment.fileName}
        </Text>
        <Text style={text.footnote}>
          {attachmentType(attachment) ?? '未知类型'} · {attachmentSize(attachment.byteSize)}
          {paid && ' · 付费附件'}
        </Text>
        <Text style={text.footnote}>{statusLine(entry)}</Text>
        <Button
          title={buttonTitle(entry)}
          variant="light"
          disabled={!focused || pending !== '' || !canOpenAttachment(entry)}
          onPress={() => void opener.openFile(entry)}
        />
        {target === key && <Notice danger>{error}</Notice>}
      </View>
    );
  }

  return (
    <>
      {entries.map(draw)}
      {post.paidContent?.unlocked === false && <Text style={text.footnote}>付费附件需解锁后查看</Text>}
    </>
  );
}

const styles = StyleSheet.create({ card: { padding: 12, gap: 4, borderWidth: StyleSheet.hairlineWidth } });
