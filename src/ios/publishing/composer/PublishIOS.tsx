import { ScrollView } from 'react-native';

import type { Navigate } from '../../../navigation/routes';
import { PlazaSubmissionOption } from '../../../publishing/post/PlazaSubmissionOption';
import { Thumbnail } from '../../../publishing/post/PostAssets';
import {
  Button,
  ButtonRow,
  Card,
  ChoiceRow,
  Empty,
  Header,
  Outcome,
  Screen,
  SpacedButton,
} from '../../../ui/widgets';
import { MAX_POST_ATTACHMENTS } from '../documents/inspectDocument';
import { IOSNoticeComposer } from '../IOSNoticeComposer';
import { ComposerFields } from './ComposerFields';
import { type ComposerMode, isComplete } from './composerForm';
import { DraftProtection, type DraftProtectionProps } from './DraftProtection';
import { type Composer, type ComposerInputs, OFFERED_MODES, useComposer } from './useComposer';

interface PublishProps extends ComposerInputs, Pick<DraftProtectionProps, 'onSelectCommunity'> {
  navigate: Navigate;
}

const MODE_LABELS = { post: '图文', activity: '活动', course: '课堂', notice: '通知' };

/** The publish tab. It sends each creation once, and keeps no journal of it. */
export function PublishIOS({ navigate, onSelectCommunity, ...inputs }: PublishProps) {
  const composer = useComposer(inputs);
  const { author, mode, message, permits } = composer;
  if (composer.isProtected) return <DraftProtection {...{ composer, onSelectCommunity }} />;

  const card =
    mode === 'notice' ? (
      <IOSNoticeComposer key={`${author.accountId} ${author.communityId}`} {...author} />
    ) : (
      <ComposerCard {...{ composer, mode }} />
    );
  return (
    <Screen>
      <Header eyebrow="PUBLISH" title="发布" />
      {author.communityId ? (
        <>
          <ChoiceRow
            choices={OFFERED_MODES.map((value) => ({
              value,
              label: MODE_LABELS[value],
              obstacle: permits(value) ? undefined : '未授权',
            }))}
            selected={mode}
            onSelect={(next) => void composer.selectMode(next)}
          />
          {message !== '' && <Outcome>{message}</Outcome>}
          {permits(mode) && card}
        </>
      ) : (
        <>
          <Empty>请先在“社群”中加入或创建社群，再根据身份权限发布内容。</Empty>
          <Button title="前往社群" variant="gold" onPress={() => navigate('communities')} />
        </>
      )}
    </Screen>
  );
}

function ComposerCard({ composer, mode }: { composer: Composer; mode: ComposerMode }) {
  const { form, busy, change } = composer;
  const { assets } = form;
  const isPost = mode === 'post';
  const disabled = busy || !isComplete(mode, form);
  return (
    <Card>
      <ComposerFields mode={mode} fields={form} onEdit={(name, text) => change({ [name]: text })} />
      {isPost && (
        <SpacedButton
          title={`选择图片（${assets.length}/${MAX_POST_ATTACHMENTS}）`}
          variant="light"
          disabled={assets.length >= MAX_POST_ATTACHMENTS}
          onPress={() => void composer.pickImages()}
        />
      )}
      {isPost && assets.length > 0 && (
        <ScrollView horizontal tabIndex={0} contentContainerStyle={{ gap: 8 }}>
          {assets.map((image, place) => (
            <Thumbnail key={place} {...image} />
          ))}
        </ScrollView>
      )}
      <PlazaSubmissionOption
        allowed={composer.permits('plaza')}
        selected={form.submitToPlaza}
        onChange={(submitToPlaza) => change({ submitToPlaza })}
      />
      <ButtonRow>
        {isPost && (
          <Button
            title="保存草稿"
            variant="light"
            disabled={disabled}
            onPress={() => composer.publishPost('draft')}
          />
        )}
        <Button
          title={busy ? '正在发布…' : `发布${MODE_LABELS[mode]}`}
          disabled={disabled}
          onPress={() => (isPost ? composer.publishPost('published') : composer.publishItem(mode))}
        />
      </ButtonRow>
    </Card>
  );
}
