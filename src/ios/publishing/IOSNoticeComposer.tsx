import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { apiRequest } from '../../core/api';
import { useOperation } from '../../core/currentness/useOperation';
import { ensure } from '../../core/ensure';
import { isSafeInteger, recordOf } from '../../core/json';
import { evaluatePublishAccess } from '../../management/managementAccess';
import type { Publisher } from '../../publishing/publishPermission';
import { useIOSDesign } from '../../ui/ios/design';
import { Card, Checkbox, ChoiceRow, Notice, SpacedButton } from '../../ui/widgets';
import { writeFailure } from '../failureSentences';
import { LabelledField } from '../forms/LabelledField';

const AUDIENCES = [
  { value: 'all', label: '全部成员' },
  { value: 'admin', label: '管理团队' },
  { value: 'promoter', label: '推广员' },
  { value: 'creator', label: '创作者' },
];
const UNWRITTEN = { title: '', body: '', confirmed: false };

/** A notice to one audience of a community. It's sent once, after a confirmation and a fresh look at the right. */
export function IOSNoticeComposer({
  token,
  accountId,
  communityId,
  onRefreshAccess,
}: Publisher & { token: string }) {
  const { fontScale } = useWindowDimensions();
  const hasLargeText = useIOSDesign().enabled && fontScale > 1.2;
  const [form, setForm] = useState({ ...UNWRITTEN, audience: 'all' });
  const change = (next: Partial<typeof form>) => setForm((now) => ({ ...now, ...next }));
  const { busy, message, run } = useOperation([], {
    sentenceFor: writeFailure('通知发送失败'),
    followsForeground: false,
  });
  const { audience, confirmed } = form;
  const title = form.title.trim();
  const body = form.body.trim();

  const send = () =>
    run(async ({ isCurrent }) => {
      const access = await onRefreshAccess(communityId);
      if (!isCurrent()) return;
      if (!evaluatePublishAccess(access, accountId, communityId, 'notice').allowed) {
        return '当前账号不能发送通知，请确认所选社群及管理员权限';
      }
      const notice = JSON.stringify({ title, body, confirmed, audiences: [audience], recipientUserIds: [] });
      const path = `/communities/${encodeURIComponent(communityId)}/notices`;
      const { recipientCount } = recordOf(await apiRequest(path, { method: 'POST', body: notice }, token));
      ensure(isSafeInteger(recipientCount, 0), '请在动态中核对通知发送结果，勿重复发送');
      change(UNWRITTEN);
      return `通知已发送给 ${recipientCount} 位当前有效成员。`;
    });

  return (
    <Card>
      <LabelledField
        label="通知标题"
        testID="ios-notice-title"
        maxLength={160}
        editable={!busy}
        value={form.title}
        onChangeText={(text) => change({ title: text })}
      />
      <LabelledField
        label="通知内容"
        testID="ios-notice-body"
        multiline
        maxLength={4000}
        editable={!busy}
        value={form.body}
        onChangeText={(text) => change({ body: text })}
      />
      <ChoiceRow
        choices={AUDIENCES}
        layout={hasLargeText ? 'chips' : 'segments'}
        selected={audience}
        disabled={busy}
        onSelect={(chosen) => change({ audience: chosen, confirmed: false })}
      />
      <Checkbox
        label="确认向所选范围发送通知"
        testID="ios-notice-confirm"
        checked={confirmed}
        disabled={busy}
        onChange={(checked) => change({ confirmed: checked })}
      />
      <SpacedButton
        title={busy ? '发送中…' : '发送通知'}
        testID="ios-notice-send"
        disabled={busy || !confirmed || title.length < 2 || body.length < 2}
        onPress={() => void send()}
      />
      {message !== '' && <Notice>{message}</Notice>}
    </Card>
  );
}
