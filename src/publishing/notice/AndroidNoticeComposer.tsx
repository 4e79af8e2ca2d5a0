import { apiRequest } from '../../core/api';
import { useController } from '../../core/useController';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../navigation/useLatest';
import { AndroidPageSummary } from '../../ui/pageChrome';
import { Button, Card, Checkbox, Field, Outcome } from '../../ui/widgets';
import type { Publisher } from '../publishPermission';
import { createNoticeComposer, maySendNotice } from './createNoticeComposer';
import { NoticeRecipients } from './NoticeRecipients';

export function AndroidNoticeComposer(props: Publisher & { token: string }) {
  const { accountId, communityId, token } = props;
  const latest = useLatest(props);
  const [state, composer] = useController(
    () =>
      createNoticeComposer({
        ...props,
        request: apiRequest,
        onRefreshAccess: (id) => latest.current.onRefreshAccess(id),
      }),
    [accountId, communityId, token],
  );
  const { title, body, confirmed, message, ...recipients } = state;
  const { members, searching, publishing } = recipients;
  const isChanged = title !== '' || body !== '' || members.length > 0 || publishing;
  useAndroidPendingChanges('publish', isChanged, composer.discard, publishing);

  return (
    <Card>
      <Field
        placeholder="通知标题"
        accessibilityLabel="通知标题"
        maxLength={160}
        value={title}
        editable={!publishing}
        onChangeText={(text) => composer.edit({ title: text })}
      />
      <Field
        multiline
        placeholder="通知内容"
        accessibilityLabel="通知内容"
        maxLength={4000}
        value={body}
        editable={!publishing}
        onChangeText={(text) => composer.edit({ body: text })}
      />
      <NoticeRecipients {...recipients} composer={composer} />
      <Checkbox
        label="我已确认通知内容和接收范围"
        checked={confirmed}
        disabled={publishing || searching}
        onChange={composer.confirm}
      />
      <AndroidPageSummary>通知将发送给所选范围的当前有效成员，请确认后发布。</AndroidPageSummary>
      {message !== '' && <Outcome inPlace>{message}</Outcome>}
      <Button
        title={publishing ? '正在发布通知…' : '确认发布通知'}
        disabled={!maySendNotice(state)}
        onPress={() => void composer.send()}
      />
    </Card>
  );
}
