import { useRef, useState } from 'react';

import { AndroidMerchantDeliveryIntentSelector } from '../../../management/delivery/AndroidMerchantDeliveryIntentSelector';
import { AndroidAuthoringField, AndroidFlatSection } from '../../../ui/pageChrome';
import { Field, Notice } from '../../../ui/widgets';
import { PublishFormActions } from '../../form/PublishFormActions';
import { AndroidAuthoringRecoveryActions } from '../AndroidAuthoringRecoveryActions';
import { hasTitleAndBody } from '../creationBodies';
import { courseDelivery, roughFen } from '../deliveryFacts';
import type { QuickSectionProps } from '../useQuickCreation';
import { AndroidCourseInitialCover, type CoverState } from './AndroidCourseInitialCover';
import { AndroidCourseInitialFields } from './AndroidCourseInitialFields';
import { initialCourseOptions } from './courseInitialOptions';
import { courseInitialPreview, courseInitialPreviewImages } from './courseInitialPreview';

export function CourseSection({ form, quick }: QuickSectionProps) {
  const { accountId, token, communityId, fields, change, busy, pricesEditable } = form;
  const { creation, locked } = quick;
  const { title, body, price, lessonTitle, courseOptions: options = initialCourseOptions() } = fields;
  const [cover, showCover] = useState<CoverState>({ busy: false, blocked: false, reference: null });
  const latestCover = useRef(cover);
  // The next course gets a chooser of its own, which finds the cover's slot free.
  const [round, setRound] = useState(0);
  const isSettled = (state: CoverState) =>
    !state.busy && !state.blocked && (options.coverUrl === '' || options.coverUrl === state.reference);

  const details = [
    { label: '价格（元）', value: price },
    { label: '创建方式', value: '保存课程概览草稿后编辑章节与课件，尚未发布' },
    ...(lessonTitle ? [{ label: '保留的旧稿首节标题', value: lessonTitle }] : []),
    ...courseInitialPreview(options),
  ];
  const images = isSettled(cover) ? courseInitialPreviewImages(options, communityId) : [];

  return (
    <AndroidFlatSection>
      <Field
        placeholder="课程主题"
        maxLength={160}
        value={title}
        editable={!busy}
        onChangeText={(text) => change({ title: text })}
      />
      <Field
        multiline
        placeholder="课程介绍"
        value={body}
        editable={!busy}
        onChangeText={(text) => change({ body: text })}
      />
      <AndroidCourseInitialFields
        value={options}
        disabled={locked}
        onChange={(courseOptions) => !locked && change({ courseOptions })}
        coverControl={
          <AndroidCourseInitialCover
            key={round}
            {...{ accountId, token, communityId }}
            value={options.coverUrl}
            disabled={busy || creation.busy || form.local.busy}
            associationCourseId={creation.subject?.id}
            onChange={(coverUrl) => change({ courseOptions: { ...options, coverUrl } })}
            onStateChange={(state) => {
              latestCover.current = state;
              showCover(state);
            }}
          />
        }
      />
      <AndroidAuthoringField
        label="价格（元）"
        placeholder="价格（元）"
        keyboardType="decimal-pad"
        value={price}
        editable={pricesEditable && !busy}
        onChangeText={(text) => change({ price: text })}
      />
      {pricesEditable ? (
        <AndroidMerchantDeliveryIntentSelector
          {...courseDelivery(roughFen(price))}
          value={fields.merchantDeliveryIntent}
          onChange={(merchantDeliveryIntent) => change({ merchantDeliveryIntent })}
        />
      ) : (
        <Notice>当前仅支持发布免费课程；收费功能暂未开放。</Notice>
      )}
      <AndroidAuthoringField
        label="旧稿首节标题（保留，不自动生成课件）"
        placeholder="第一节标题"
        value={lessonTitle}
        editable={!busy}
        onChangeText={(text) => change({ lessonTitle: text })}
      />
      <Notice>
        先保存课程概览草稿，再打开原内容编辑章节及图文、视频、音频、文件课件；完成预览后才能发布。本机草稿不会被自动删除。
      </Notice>
      <AndroidAuthoringRecoveryActions
        value={creation}
        kind="course"
        typed={fields}
        onOpen={(id) => form.navigate('courseManageDetail', id)}
        onEnd={() => {
          if (options.coverUrl !== '') change({ courseOptions: { ...options, coverUrl: '' } });
          setRound((before) => before + 1);
        }}
        onReset={form.resetEditor}
      />
      <PublishFormActions
        form={form}
        submitLabel="保存概览并编辑课件"
        submitDisabled={!hasTitleAndBody(fields) || creation.blocked || !isSettled(cover)}
        onSubmit={() => quick.publishCourse(isSettled(latestCover.current))}
        preview={{ body, images, details }}
      />
    </AndroidFlatSection>
  );
}
