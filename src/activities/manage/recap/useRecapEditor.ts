import { useCallback, useEffect, useState } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { isConfirmed } from '../../../core/isConfirmed';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { spendCopy } from '../../../core/pickedCopies';
import { http } from '../../../platform/http';
import { imagePicker } from '../../../platform/imagePicker';
import { createActivityRecapAuthor, type RecapLoad } from './createActivityRecapAuthor';
import type { RecapForm } from './recapPayload';

export interface RecapEditorProps {
  accountId: string;
  token: string;
  communityId: string;
  activityId: string;
  onBack: () => void;
}

export type RecapOutline = Omit<RecapForm, 'body'>;
export type EditRecap = (change: (form: RecapOutline) => Partial<RecapOutline>) => void;

interface Editing {
  loaded: RecapLoad;
  form: RecapOutline;
  dirty: boolean;
}

/** The picture shows among the media, and the author stays there. */
export const PICTURE_ADDED = '图片已通过安全检测，保存回顾后生效。';
const SAVED = {
  draft: '活动回顾草稿已保存，并已核对回执。',
  published: '活动回顾已公开发布，并已核对回执。',
};

const askToLeave = () =>
  isConfirmed('有未保存的回顾', '离开会放弃本次编辑。', { text: '放弃并返回' }, '继续编辑');
const askToReload = () =>
  isConfirmed('重新核对会替换编辑', '是否放弃本次输入并读取服务器回顾？', { text: '重新读取' });
const askToPublish = () =>
  isConfirmed('公开发布活动回顾', '发布后公众可查看回顾正文和媒体。', { text: '确认公开发布' });

export type RecapEditor = ReturnType<typeof useRecapEditor>;

export function useRecapEditor({ onBack, ...scope }: RecapEditorProps) {
  // A stay in the background must not cost the text.
  const { isCurrent, busy, message, failed, run, askAndRun } = useOperation([], {
    sentenceFor: (error) => mobileErrorMessage(error, '活动回顾操作未完成'),
    followsForeground: false,
  });
  const author = useScoped([isCurrent], () =>
    createActivityRecapAuthor({
      ...scope,
      isCurrent,
      request: apiRequest,
      fetchFile: (url, init) => http.fetch(url, init),
      onSessionExpired: notifySessionExpiredFromExternal,
    }),
  );
  const [editing, setEditing] = useState<Editing | null>(null);
  const dirty = editing?.dirty ?? false;

  // The long text is held apart, so that a key pressed in it draws nothing else again.
  const [text] = useState(() => createViewState({ body: '' }));

  const startFrom = useCallback(
    (loaded: RecapLoad) => {
      const title = `${loaded.activity.title}｜活动回顾`;
      const { body, ...form }: RecapForm = loaded.recap ?? { title, body: '', status: 'draft', media: [] };
      text.change({ body });
      setEditing({ loaded, form, dirty: false });
    },
    [text],
  );
  const load = useCallback(async () => startFrom(await author.load()), [author, startFrom]);
  useEffect(() => void run(load), [run, load]);

  const edit: EditRecap = useCallback(
    (change) =>
      setEditing((now) => now && { ...now, form: { ...now.form, ...change(now.form) }, dirty: true }),
    [],
  );

  const writeBody = useCallback(
    (body: string) => {
      text.change({ body });
      if (!dirty) edit(() => ({}));
    },
    [text, dirty, edit],
  );

  async function save(status: RecapForm['status']): Promise<string | void> {
    if (!editing) return;
    startFrom(await author.save(editing.loaded.baseline, { ...editing.form, ...text.getSnapshot(), status }));
    return SAVED[status];
  }

  async function addPicture(): Promise<string | void> {
    if (!(await whilePicking(() => imagePicker.requestPermission()))) {
      throw new NonpaymentInputError('需要相册权限才能选择回顾图片');
    }
    const [asset] = (await whilePicking(() => imagePicker.pick({ multiple: false, quality: 0.9 }))) ?? [];
    if (!asset) return;
    const item = await spendCopy(asset, () => author.uploadImage(asset));
    edit(({ media }) => ({ media: [...media, item] }));
    return PICTURE_ADDED;
  }

  return {
    editing,
    dirty,
    busy,
    message,
    failed,
    edit,
    text,
    writeBody,
    discard: () => setEditing((now) => now && { ...now, dirty: false }),
    reload: () => void (dirty ? askAndRun(askToReload, load) : run(load)),
    addPicture: () => void run(addPicture),
    saveDraft: () => void run(() => save('draft')),
    publish: () => void askAndRun(askToPublish, () => save('published')),
    back(): void {
      if (dirty) void askAndRun(askToLeave, async () => onBack());
      else if (!busy) onBack();
    },
  };
}
