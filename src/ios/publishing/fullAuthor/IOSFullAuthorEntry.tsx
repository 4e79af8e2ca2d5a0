import { useEffect, useState } from 'react';

import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { ensure } from '../../../core/ensure';
import { isConfirmed } from '../../../core/isConfirmed';
import { useLatest } from '../../../navigation/useLatest';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Notice, SpacedButton } from '../../../ui/widgets';
import { previewAmount, previewCount, previewDate } from '../../activities/editor/previewTexts';
import { IOSPublishPreview } from '../IOSPublishPreview';
import { type MainPublishFields, mainPublishFingerprint } from '../quick/mainPublishFields';
import { KIND_NOUNS } from '../quick/publishQuickForm';
import type { MainPublishDraft } from '../quick/useIOSMainPublishDraft';
import { holdsDraft, isStillSeed, readFullAuthorDraft, seedFullAuthorDraft } from './fullAuthorDraft';
import { type FullAuthor, FullEditorSheet } from './FullEditorSheet';

interface EntryProps extends FullAuthor {
  permitted: boolean;
  draft: MainPublishDraft;
  onStateChange: (state: { open: boolean; dirty: boolean }) => void;
}

const FAILED = '完整草稿暂无法打开，原输入和记录均保留；请稍后重试，不要重复发布。';

const CONTINUING = {
  question:
    '已有完整表单草稿，将继续该原稿，不用简表覆盖它。简表全部输入及原本机草稿另行保留，不创建线上内容。',
  yes: '继续已有完整草稿',
  done: '已有完整草稿和原请求保持不变；简表输入仍保留，未自动覆盖。',
};
const BEGINNING = {
  question:
    '将保存简表全部原输入并带入完整表单。未填写的设置需继续补全；原广场选项保留，不自动投稿或创建线上内容。',
  yes: '保留并进入',
  done: '已带入简表原输入，请补全其余设置；不会自动创建、发布或投稿广场。',
};

const detailsOf = (fields: MainPublishFields) => [
  fields.location,
  previewDate(fields.startsAt, '原开始时间'),
  previewAmount(fields.price, '原价格'),
  previewCount(fields.capacity, '原名额', '人', 100_000),
  `原课时标题：${fields.lessonTitle}`,
  `广场投稿：${fields.submitToPlaza ? '已勾选，未自动执行' : '未勾选'}`,
];

/** The way from a quick form into the full editor of its kind. Entering creates and publishes nothing. */
export function IOSFullAuthorEntry(props: EntryProps) {
  const { accountId, token, communityId, contextVersion, kind } = props;
  return (
    <OpaqueRenderScope identity={JSON.stringify([accountId, token, communityId, contextVersion, kind])}>
      <Entry {...props} />
    </OpaqueRenderScope>
  );
}

function Entry({ permitted, draft, onStateChange, ...author }: EntryProps) {
  const { focused } = useIOSRouteFocus();
  const [opened, setOpened] = useState<{ carried: MainPublishFields | null } | null>(null);
  const [dirty, setDirty] = useState(false);
  const [previewed, setPreviewed] = useState<MainPublishFields | null>(null);
  const latest = useLatest({ permitted, draft });
  const { busy, message, run } = useOperation([], {
    active: focused,
    sentenceFor: () => FAILED,
    onLeave(interrupted) {
      setPreviewed(null);
      return interrupted.message;
    },
  });

  const open = opened !== null;
  const report = useSteadyCallback(onStateChange);
  useEffect(() => report({ open, dirty }), [report, open, dirty]);
  useEffect(() => () => report({ open: false, dirty: false }), [report]);

  const { record } = draft;
  const noun = KIND_NOUNS[author.kind];

  async function enter(running: RunningOperation): Promise<string | void> {
    const fingerprint = mainPublishFingerprint(draft.fields);
    const isCurrent = () =>
      running.isCurrent() &&
      latest.current.permitted &&
      mainPublishFingerprint(latest.current.draft.fields) === fingerprint;
    try {
      const existed = holdsDraft(await readFullAuthorDraft(author));
      const { question, yes, done } = existed ? CONTINUING : BEGINNING;
      if (!isCurrent()) return;
      const agreed =
        record?.fullEditor || (await isConfirmed(`进入完整${noun}表单？`, question, { text: yes }));
      if (!agreed || !isCurrent()) return;

      const fields = await latest.current.draft.claimFullEditor(fingerprint);
      if (!fields || !isCurrent()) return;
      if (!existed) await seedFullAuthorDraft(author, fields, isCurrent);
      const full = await readFullAuthorDraft(author);
      ensure(full, FAILED);
      const isCarried = !existed || (await isStillSeed(author, full, fields));
      if (!isCurrent()) return;
      setOpened({ carried: isCarried ? fields : null });
      return done;
    } catch (error) {
      if (isCurrent()) throw error;
    }
  }

  function close(): void {
    setOpened(null);
    setDirty(false);
  }

  const keptInput = (title: string, fields: MainPublishFields | null) =>
    fields && <SpacedButton title={title} variant="light" onPress={() => setPreviewed(fields)} />;
  const isReady = draft.loaded && draft.phase === 'idle' && !record?.pending && !record?.publishedFingerprint;

  return (
    <>
      <SpacedButton
        title={`${record?.fullEditor ? '继续' : '进入'}完整${noun}设置`}
        variant="light"
        disabled={busy || !permitted || !isReady}
        onPress={() => void run(enter)}
      />
      {message !== '' && <Notice>{message}</Notice>}
      {record?.fullEditor && (
        <>
          {keptInput('查看保留的简表原输入', record.fields)}
          {keptInput('查看原本机简表草稿', record.fullEditor.previousFields)}
        </>
      )}
      {previewed && (
        <IOSPublishPreview
          visible={focused}
          title={previewed.title}
          body={previewed.body}
          destination="保留的简表原输入 · 只读"
          details={detailsOf(previewed)}
          onClose={() => setPreviewed(null)}
        />
      )}
      {opened && <FullEditorSheet {...author} {...opened} dirty={dirty} onDirty={setDirty} onExit={close} />}
    </>
  );
}
