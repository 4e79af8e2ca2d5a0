import { useSteadyCallback } from '../../navigation/useSteadyCallback';
import { AndroidFlatSection } from '../../ui/pageChrome';
import { Field } from '../../ui/widgets';
import { PublishFormActions } from '../form/PublishFormActions';
import type { PublishForm } from '../form/usePublishForm';
import { AndroidPaidPostEditor } from '../paid/AndroidPaidPostEditor';
import { PickButtons } from './PickButtons';
import { PlazaSubmissionOption } from './PlazaSubmissionOption';
import { pickAttachment, pickImages, publishPost } from './postActions';
import { PostAssets } from './PostAssets';
import { isImage } from './postFiles';

export function PostSection({ form }: { form: PublishForm }) {
  const { change, paid, postGuard } = form;
  const { title, body, assets, submitToPlaza } = form.fields;
  const locked = postGuard.blocked || form.busy;
  const onPickImages = useSteadyCallback(() => void pickImages(form));
  const onPickFile = useSteadyCallback(() => void pickAttachment(form));
  const setSubmitToPlaza = useSteadyCallback((selected: boolean) => change({ submitToPlaza: selected }));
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
      <PickButtons
        count={assets.length}
        disabled={locked}
        onPickImages={onPickImages}
        onPickFile={onPickFile}
      />
      <PostAssets assets={assets} disabled={locked} change={change} />
      <PlazaSubmissionOption
        allowed={form.may('plaza')}
        selected={submitToPlaza}
        onChange={setSubmitToPlaza}
      />
      <PublishFormActions
        form={form}
        saveDisabled={postGuard.blocked}
        submitDisabled={body.trim() === '' || postGuard.blocked || paid.blocked}
        onSubmit={() => publishPost(form, 'published')}
        preview={{ body: paid.preview(body), images: assets.filter(isImage), details }}
      />
    </AndroidFlatSection>
  );
}
