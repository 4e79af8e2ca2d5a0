import { readFailure } from '../../../failureSentences';
import { mainEditableStorage } from '../../../publishing/drafts/mainEditableDraft';
import { verifyCourseWrite } from '../../../uploads/verifyCourseWrite';
import { readCourse } from '../readCourse';
import type { EditorCore, EditorRun } from './editorCore';
import { hasInput, withForm, workingCopyOf } from './workingCopy';

export const DRAFT_FOUND = '发现本机编辑草稿，请选择恢复或丢弃后继续';

async function readAndSettle(core: EditorCore, { stay, signal, isCurrent }: EditorRun, reconcile: boolean) {
  const { getSnapshot, change, storage } = core;
  const { context } = stay;
  const latest = await storage.latest();
  const slot = await mainEditableStorage(context.accountId, 'course')
    .read()
    .catch(() => null);
  if (!isCurrent()) return;
  const entry = latest?.pending || !slot ? latest : null;
  change({ entry });

  await verifyCourseWrite(context, signal, isCurrent);
  const course = await readCourse(context, { signal }, '课程不属于当前社群，已停止编辑');
  await verifyCourseWrite(context, signal, isCurrent);
  if (!isCurrent()) return;

  const fresh = workingCopyOf(course);
  const { copy: previous, generation } = getSnapshot();
  const kept = reconcile && !entry?.pending && previous && hasInput(previous) ? previous : null;
  // Input on an older version keeps that version, so that it can't be saved over the newer one.
  const isOutdated = kept !== null && kept.base.editVersion !== fresh.base.editVersion;
  change({
    copy: isOutdated ? kept : withForm(fresh, kept ?? fresh),
    verifiedIn: stay,
    reloadAfterGrant: false,
    generation: kept ? generation : generation + 1,
    needsReload: isOutdated,
  });

  if (entry?.pending) {
    const outcome = await storage.confirm(entry.baseVersion, course).then(
      () => ({ entry: null, message: '已核对原课程修改，保存已完成' }),
      () => ({ needsReload: true, message: '原保存结果还没确认，草稿仍保留。请查询原课程，先不要重复保存' }),
    );
    if (isCurrent()) change(outcome);
  } else if (isOutdated) {
    change({ message: '课程已在其他位置修改，本次输入仍保留；请核对后重新加载，暂不能保存' });
  } else if (entry) change({ message: DRAFT_FOUND });
}

/** Reads the course between two proofs of the right to it, and settles a pending save. `reconcile` keeps input. */
export const loadCourse = (core: EditorCore, reconcile = false): Promise<void> =>
  core.run('loading', async (run) => {
    core.adoption.abort();
    core.change({ message: '', verifiedIn: null, entry: null, preview: null });
    await readAndSettle(core, run, reconcile).catch((error) => {
      const message = readFailure('课程资料加载失败')(error);
      if (run.isCurrent()) core.change({ message });
    });
  });
