import { Text, View } from 'react-native';

import { isConfirmed } from '../../../core/isConfirmed';
import { AndroidEditorButton, AndroidSectionHeading } from '../../../ui/pageChrome';
import { useRecordStyles } from '../../../ui/useRecordStyles';
import { Notice } from '../../../ui/widgets';
import type { ProfileRevision } from './createProfileRevision';

const CHOICES = [
  { choice: 'server', title: '使用服务器资料', warning: '本机未提交的修改将被替换，不会发送保存请求。' },
  {
    choice: 'keep-draft',
    title: '保留草稿重新编辑',
    warning: '保留本机输入，以刚查看的服务器资料作为新起点；仍需你再次点击保存。',
  },
] as const;

/** A failure reaches the member as the revision's own message. */
const quietly = (operation: () => Promise<void>) => () => void operation().catch(() => undefined);

/** What stands in the way of the next save, and the ways out. */
export function AndroidProfileRevisionNotice({ value }: { value: ProfileRevision }) {
  const styles = useRecordStyles();
  const { active, ready, busy, message, record } = value;
  if (!active) return null;
  const { pending, reviewed } = record ?? {};
  return (
    <View style={styles.lines}>
      {(message !== '' || !ready) && <Notice>{message || '正在读取个人资料与本机草稿…'}</Notice>}
      {!ready && <AndroidEditorButton title="重新读取资料" disabled={busy} onPress={quietly(value.reload)} />}
      {pending && (
        <AndroidEditorButton
          title="核对保存结果"
          variant="light"
          disabled={busy}
          onPress={quietly(value.review)}
        />
      )}
      {reviewed && (
        <>
          <AndroidSectionHeading>服务器当前资料</AndroidSectionHeading>
          <Text style={styles.name}>{reviewed.nickname}</Text>
          <Text style={styles.body}>{reviewed.bio || '未填写个人简介'}</Text>
          {pending?.reason === 'unknown' ? (
            <Notice>仍无法确认上次保存结果，原请求与草稿继续保留，不会自动重发。</Notice>
          ) : (
            pending &&
            CHOICES.map(({ choice, title, warning }) => (
              <AndroidEditorButton
                key={choice}
                title={title}
                variant="light"
                disabled={busy}
                onPress={quietly(async () => {
                  if (await isConfirmed(`${title}？`, warning, { text: '确认' })) {
                    await value.acceptReviewed(choice, reviewed);
                  }
                })}
              />
            ))
          )}
        </>
      )}
    </View>
  );
}
