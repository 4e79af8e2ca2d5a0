import { useMemo } from 'react';
import { Text } from 'react-native';

import { Button, Notice, Outcome, SectionTitle } from '../../../ui/widgets';
import { readFailure } from '../../failureSentences';
import { useTextStyles } from '../../useTextStyles';
import {
  type BindingPreview,
  courseVideoBindingEnabled,
  createVideoBinding,
} from './binding/createVideoBinding';
import { isBoundTo } from './binding/readVideoBinding';
import { hasPending, videoBindingStorage } from './binding/videoBindingStorage';
import { LessonSearchSheet } from './LessonSearchSheet';
import { bindingTargets, type CourseOutline } from './targetLessons';
import { useSectionRecord, useStayState, useVideoSection, type VideoSectionProps } from './useVideoSection';

interface BindingProps extends VideoSectionProps {
  course: CourseOutline;
  asset: { id: string; title: string };
}

interface Choices {
  lessonId?: string;
  preview?: BindingPreview;
  isChoosing?: boolean;
}

type Work = (client: ReturnType<typeof createVideoBinding>, signal: AbortSignal) => Promise<string | void>;

/** Gives one ready video of the library to one unpublished video lesson. */
export function IOSCourseVideoBinding(props: BindingProps) {
  if (!courseVideoBindingEnabled()) return <Notice>素材关联暂未开放，已选素材和本机原记录保持不变。</Notice>;
  return <OpenBinding {...props} />;
}

function OpenBinding(props: BindingProps) {
  const { context, course, asset } = props;
  const texts = useTextStyles();
  const { stay, busy, message, failed, isIdle, ...section } = useVideoSection(props, {
    scope: [asset.id],
    version: course.editVersion,
    sentenceFor: readFailure('关联尚未确认，请查询原目标；不要重复提交。'),
  });
  const { record, loaded, unreadable, adopt } = useSectionRecord(videoBindingStorage, context, stay);
  const [{ lessonId, preview, isChoosing }, { change, getSnapshot }] = useStayState<Choices>(stay, {});
  const targets = useMemo(() => bindingTargets(course), [course]);
  const target = targets.find(({ id }) => id === lessonId);
  const enabled = loaded && !busy;

  const run = (reloadAfter: boolean, work: Work) =>
    void section.run(
      ({ signal, isCurrent }) => work(createVideoBinding(context, isCurrent, adopt), signal),
      reloadAfter,
    );

  const query: Work = async (client, signal) =>
    (await client.query(signal)).confirmed
      ? '已核对：原请求的目标课时当前关联原素材，且素材已就绪。'
      : '原目标尚未确认关联原素材，请保留原请求继续核对。';

  const prepare = (id: string) =>
    run(false, async (client, signal) => {
      change({ preview: undefined });
      const answer = await client.prepare(id, asset.id, signal);
      if (getSnapshot().lessonId === id) change({ preview: answer });
    });

  function bind(shown: BindingPreview): void {
    if (getSnapshot().preview !== shown) return;
    run(true, async (client, signal) => {
      change({ preview: undefined });
      const outcome = await client.bind(shown, signal);
      if (outcome.conflict) {
        change({ preview: outcome.preview });
        return '目标或素材已变化，已重新读取。请再次核对后确认，未强行覆盖。';
      }
      return outcome.result.confirmed
        ? '已核对：原目标课时当前关联所选素材，且素材已就绪。'
        : '原目标尚未确认关联所选素材，请继续查询；不要重复提交。';
    });
  }

  return (
    <>
      <SectionTitle>关联到视频课时</SectionTitle>
      <Notice>选择目标并核对后才会提交；已有的课时素材关联可能被替换。</Notice>
      {message !== '' && <Outcome danger={failed}>{message}</Outcome>}
      {unreadable && <Notice danger>本机关联记录无法读取，请保留原记录后处理。</Notice>}
      {record && record.commands.length > 0 && (
        <Button title="查询原关联结果" variant="light" disabled={!enabled} onPress={() => run(true, query)} />
      )}
      {hasPending(record?.commands) ? (
        <Notice>本机有待确认的原关联请求，请先查询原目标，不能新建覆盖请求。</Notice>
      ) : (
        <>
          <Button
            title={target?.label ?? '选择目标视频课时'}
            variant="light"
            disabled={!enabled || targets.length === 0}
            onPress={() => isIdle() && change({ isChoosing: true })}
          />
          {targets.length === 0 && <Notice>请先添加并保存未发布的视频课时。</Notice>}
          <Button
            title="核对目标与素材"
            disabled={!enabled || !target}
            onPress={() => target && prepare(target.id)}
          />
          {preview && target && (
            <>
              <Text style={texts.body}>{`将「${preview.asset.title}」关联到「${target.label}」。`}</Text>
              {isBoundTo(preview.target, preview.asset.id) ? (
                <Notice>当前已关联此素材，无需重复提交。</Notice>
              ) : (
                <>
                  <Notice>
                    {preview.target.state === 'unbound'
                      ? '目标当前没有素材关联。'
                      : '确认后将替换目标当前的素材关联；状态变化时会停止并要求重新核对。'}
                  </Notice>
                  <Button title="确认关联素材" disabled={!enabled} onPress={() => bind(preview)} />
                </>
              )}
            </>
          )}
        </>
      )}
      {isChoosing && (
        <LessonSearchSheet
          texts={{ cancel: '取消选择关联课时', search: '搜索关联课时', list: '关联目标' }}
          lessons={targets}
          enabled={enabled}
          isCurrent={isIdle}
          renderLesson={({ label }, choose) => <Button title={label} variant="light" onPress={choose} />}
          onChoose={(id) => change({ lessonId: id, preview: undefined, isChoosing: false })}
          onClose={() => change({ isChoosing: false })}
        />
      )}
    </>
  );
}
