import { useState } from 'react';

import { EMPTY_MEDIA, RECAP_LIMITS } from '../../../activities/manage/recap/recapPayload';
import { type Lease, useLease } from '../../../core/currentness/useLease';
import { isConfirmed } from '../../../core/isConfirmed';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { useIOSPanelBack, useIOSRouteFocus, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { Button, Card, Field, Header, Outcome, Screen, SpacedButton } from '../../../ui/widgets';
import type { ActivityPanelProps } from '../operations/useActivityOperations';
import { IOSActivityRecapPreview } from './IOSActivityRecapPreview';
import { RecapMediaFields } from './RecapMediaFields';
import { isIncomplete } from './recapPayload';
import { useRecapEditor } from './useRecapEditor';

export function IOSActivityRecap(props: ActivityPanelProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.context, props.contextVersion, props.activityId])}>
      <Recap {...props} />
    </OpaqueRenderScope>
  );
}

function Recap(props: ActivityPanelProps) {
  const editor = useRecapEditor(props);
  const { form, message, pending, dirty, locked, edit, editMedia, uploadImage, save } = editor;
  const stay = useLease([], { active: useIOSRouteFocus().focused });
  // The preview goes with the stay that it was opened in.
  const [previewedIn, setPreviewedIn] = useState<Lease | null>(null);
  useIOSPanelBack(props.onExit);
  useIOSUnsavedChanges(dirty);

  const discarding =
    (act: () => unknown, ...question: Parameters<typeof isConfirmed>) =>
    async () => {
      if (!dirty || ((await isConfirmed(...question)) && editor.isCurrent())) act();
    };
  const leave = discarding(
    props.onExit,
    '离开回顾编辑？',
    '未保存修改会丢失。',
    { text: '返回' },
    '继续编辑',
  );
  const reread = discarding(editor.load, '重新读取回顾？', '将放弃本地修改。', { text: '确认' });
  const fieldOf = (name: 'title' | 'body', label: string) => ({
    'aria-label': label,
    placeholder: label,
    maxLength: RECAP_LIMITS[name],
    value: form[name],
    editable: !locked,
    onChangeText: (text: string) => edit({ [name]: text }),
  });

  return (
    <Screen>
      <Header
        eyebrow="ACTIVITY RECAP"
        title="活动回顾"
        action={
          <Button title="返回活动经营" variant="light" disabled={pending} onPress={() => void leave()} />
        }
      />
      {message !== '' && <Outcome>{message}</Outcome>}
      <SpacedButton
        title="重新读取回顾"
        variant="light"
        disabled={pending || editor.busy}
        onPress={() => void reread()}
      />
      <Card>
        <Field {...fieldOf('title', '回顾标题')} />
        <Field multiline {...fieldOf('body', '回顾正文')} />
      </Card>
      {form.media.map((item, index) => (
        <RecapMediaFields
          key={index}
          count={form.media.length}
          {...{ item, index, locked, editMedia, uploadImage }}
        />
      ))}
      <Button
        title="添加回顾媒体"
        variant="light"
        disabled={locked || form.media.length >= RECAP_LIMITS.media}
        onPress={() => edit({ media: [...form.media, EMPTY_MEDIA] })}
      />
      <Button title="保存回顾草稿" variant="light" disabled={locked} onPress={() => save('draft')} />
      <Button title="预览活动回顾" variant="light" disabled={locked} onPress={() => setPreviewedIn(stay)} />
      <Button title="发布活动回顾" disabled={locked} onPress={() => save('published')} />
      <IOSActivityRecapPreview
        {...form}
        visible={previewedIn === stay}
        incomplete={isIncomplete(form)}
        onClose={() => setPreviewedIn(null)}
      />
    </Screen>
  );
}
