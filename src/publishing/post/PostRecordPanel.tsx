import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidEditorButton, AndroidSemanticText } from '../../ui/pageChrome';
import { Card, Notice } from '../../ui/widgets';
import type { PublishForm } from '../form/usePublishForm';
import { reviewPreviousPost } from './postActions';

/** Tells why the post form is locked, and offers what can unlock it. */
export function PostRecordPanel({ form }: { form: PublishForm }) {
  const styles = useStyles();
  const { busy, navigate } = form;
  const { checking, error, pending, reload } = form.postGuard;
  if (checking) return <Notice>正在核对上次发布记录…</Notice>;
  if (error !== '') {
    return (
      <>
        <Notice danger>{error}</Notice>
        <AndroidEditorButton title="重新检查发布记录" disabled={busy} onPress={() => void reload()} />
      </>
    );
  }
  if (!pending) return null;

  const { title, body, attachmentIds } = pending.draft;
  return (
    <Card style={styles.card}>
      <AndroidSemanticText style={styles.strong}>
        发布记录待确认，草稿已保留，暂不能再次发布。
      </AndroidSemanticText>
      {title !== '' && <AndroidSemanticText numberOfLines={2}>{title}</AndroidSemanticText>}
      <AndroidSemanticText numberOfLines={3} style={styles.quiet}>
        {body}
      </AndroidSemanticText>
      {attachmentIds.length > 0 && (
        <AndroidSemanticText
          style={styles.quiet}
        >{`已保留 ${attachmentIds.length} 个附件记录`}</AndroidSemanticText>
      )}
      {pending.postId ? (
        <AndroidEditorButton
          title="核对已创建内容"
          disabled={busy}
          onPress={() => void reviewPreviousPost(form)}
        />
      ) : (
        <Notice>尚未取得内容编号，请先在我的内容中核对，不要重复发布。</Notice>
      )}
      <AndroidEditorButton title="查看我的内容" variant="light" onPress={() => navigate('myContent')} />
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  card: { gap: 6 },
  strong: { fontWeight: '700' },
  quiet: { color: palette.secondaryText },
}));
