import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import { AndroidEditorButton, AndroidFlatSection } from '../../ui/pageChrome';
import { ButtonRow, Field } from '../../ui/widgets';
import { PublishFormActions } from '../form/PublishFormActions';
import type { PublishForm } from '../form/usePublishForm';
import { AndroidPaidPostEditor } from '../paid/AndroidPaidPostEditor';
import { PlazaSubmissionOption } from './PlazaSubmissionOption';
import { pickAttachment, pickImages, publishPost } from './postActions';
import { PostAssets } from './PostAssets';
import { isImage } from './postFiles';

export function PostSection({ form }: { form: PublishForm }) {
  const { change, paid, postRecord } = form;
  const { title, body, assets, submitToPlaza } = form.fields;
  const locked = postRecord.blocked || form.busy;
  const picking = { variant: 'light', disabled: locked || assets.length >= MAX_ATTACHMENTS } as const;
  const count = `（${assets.length}/${MAX_ATTACHMENTS}）`;
  const details = [
    ...assets.filter((asset) => !isImage(asset)).map(({ fileName }) => ({ label: '附件', value: fileName })),
    { label: '发布范围', value: submitToPlaza ? '当前社群，发布后申请广场审核' : '当前社群' },
  ];

  return (
    <AndroidFlatSection>
      <Field
        placeholder="标题"
        value={title}
        editable={!locked}
        onChangeText={(text) => change({ title: text })}
      />
      <Field
        multiline
        placeholder="分享观点、方法、案例或社群动态…"
        value={body}
        editable={!locked}
        onChangeText={(text) => change({ body: text })}
      />
      <AndroidPaidPostEditor value={paid} disabled={locked} />
      <ButtonRow>
        <AndroidEditorButton {...picking} title={`选择图片${count}`} onPress={() => void pickImages(form)} />
        <AndroidEditorButton
          {...picking}
          title={`选择附件${count}`}
          onPress={() => void pickAttachment(form)}
        />
      </ButtonRow>
      <PostAssets assets={assets} disabled={locked} change={change} />
      <PlazaSubmissionOption
        allowed={form.may('plaza')}
        selected={submitToPlaza}
        onChange={(selected) => change({ submitToPlaza: selected })}
      />
      <PublishFormActions
        form={form}
        saveDisabled={postRecord.blocked}
        submitDisabled={body.trim() === '' || postRecord.blocked || paid.blocked}
        onSubmit={() => publishPost(form, 'published')}
        preview={{ body: paid.preview(body), images: assets.filter(isImage), details }}
      />
    </AndroidFlatSection>
  );
}
