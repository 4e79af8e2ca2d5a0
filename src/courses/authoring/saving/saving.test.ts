import { beforeEach, describe, expect, test } from 'vitest';

import { managedCourseView } from '../../../../sandbox/world/courses';
import { createSandbox } from '../../../../sandbox/sandbox';
import { apiRequest } from '../../../core/api';
import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { createCourseAuthorClient } from '../createCourseAuthorClient';
import { addChapter } from '../form/outlineChanges';
import { lessonsOf } from '../managedCourse';
import { readManagedCourse } from '../readManagedCourse';
import { articleDraft } from './articleDraft';
import { createCourseContentEditor } from './createCourseContentEditor';
import { createCourseMediaMutationClient } from './createCourseMediaMutationClient';

const PATCH = 'PATCH /courses/{id}';
const LETTER = '给朋友写一封长信';
const READING = '把一本书读出声';

beforeEach(() => setSecureStore(createMemoryStore()));

async function open(title = LETTER, isCurrent = () => true) {
  const sandbox = connectSandbox();
  const saved = sandbox.world.courses.titled(title);
  const accountId = sandbox.world.accounts.lin.id;
  const session = { accountId, token: await sandbox.signIn(), request: apiRequest, isCurrent };
  const made = [session, saved.communityId, saved.id] as const;
  const editor = createCourseContentEditor(...made, storage);
  const key = `course-content.v1.${accountId}.${saved.communityId}.${saved.id}`;
  return { ...sandbox, ...(await editor.load()), saved, made, editor, key };
}

const sample = managedCourseView(createSandbox().world.courses.titled(LETTER));
const unset = {
  coverUrl: undefined,
  validityDays: undefined,
  deliveryDueAt: undefined,
  editVersion: undefined,
};
const withLesson = (fields: object) => ({
  chapters: [{ ...sample.chapters[0], lessons: [{ ...lessonsOf(sample)[0], ...fields }] }],
});
testReader(
  'a managed course',
  (reply) => readManagedCourse(reply, sample.communityId, sample.id),
  { ...sample, validityDays: 30, deliveryDueAt: sample.createdAt, ...withLesson({ contentUrl: 'vod://a' }) },
  { ...sample, coverUrl: null, editVersion: null, ...withLesson({ articleBody: null }) },
  {
    ...sample,
    ...unset,
    ...withLesson({ contentUrl: undefined, articleBody: undefined, downloadAllowed: undefined }),
  },
);

describe('the content editor', () => {
  async function editorOf({ sandbox, account, token }: Life) {
    const { id, communityId } = sandbox.world.courses.titled(LETTER);
    const session = { accountId: account.id, token, isCurrent: () => true };
    return (await import('./createCourseContentEditor')).createCourseContentEditor(
      { ...session, request: (await import('../../../core/api')).apiRequest },
      communityId,
      id,
      (await import('../../../core/session/sessionStorage')).securePostDraftStorage,
    );
  }

  test('a save survives a crash anywhere', () =>
    surviveCrashes({
      async write(life) {
        const editor = await editorOf(life);
        const { course, draft, stage } = await editor.load();
        if (stage === 'pending' || draft.chapters.length === 1) await editor.save(course, addChapter(draft));
      },
      async restart(life) {
        const { stage, draft } = await (await editorOf(life)).load();
        if (stage === 'pending') return 'pending';
        return draft.chapters.length > 1 ? 'done' : 'nothing';
      },
      effects: ({ world }) => world.courses.titled(LETTER).chapters.length - 1,
    }));

  test('a save whose reply differs stays pending, with the deadline as an instant', async () => {
    const { editor, course, draft, faults, key } = await open();
    faults.once(PATCH, { change: 'title', to: '别的名字' });
    expect((await editor.save(course, { ...draft, deliveryDueAt: '2027-03-01 12:00' })).stage).toBe(
      'pending',
    );
    expect(JSON.parse((await storage.read(key))!).draft.deliveryDueAt).toBe(
      new Date(2027, 2, 1, 12).toISOString(),
    );
    expect((await editor.load()).stage).toBe('recovered');
    expect(await storage.read(key)).toBeNull();
  });

  test('a course that has changed since it was read is not saved over', async () => {
    const { editor, course, draft, saved, sent, key } = await open();
    saved.description = '别人改过的介绍';
    await expect(editor.save(course, addChapter(draft))).rejects.toThrow('课程或视频状态已变化');
    expect([sent(PATCH), await storage.read(key)]).toEqual([[], null]);
  });

  test.each<[string, (record: Record<string, object>) => unknown]>([
    ['another key', (record) => ({ ...record, more: 1 })],
    ['another account', (record) => ({ ...record, accountId: 'other' })],
    [
      'an input that was not sent',
      (record) => ({ ...record, draft: { ...record.draft, title: '没发出去的' } }),
    ],
  ])('a record with %s blocks and stays', async (_, damage) => {
    const { editor, course, draft, faults, key } = await open();
    faults.once(PATCH, { lost: 'before' });
    await editor.save(course, addChapter(draft));
    const text = JSON.stringify(damage(JSON.parse((await storage.read(key))!)));
    await storage.write(key, text);
    await expect(editor.load()).rejects.toThrow('本机课程保存记录无法核对，请保留原记录，勿重复保存');
    expect(await storage.read(key)).toBe(text);
  });

  test('a screen that is left just before the request sends nothing and leaves no record', async () => {
    const values = new Map<string, string | null>();
    setSecureStore(createMemoryStore(values));
    const hasRecord = () => [...values.keys()].some((name) => name.includes('course-content'));
    const { editor, course, draft, sent, key } = await open(LETTER, () => !hasRecord());
    await expect(editor.save(course, addChapter(draft))).rejects.toThrow('账号或课程已变化，请重新进入');
    expect([sent(PATCH), await storage.read(key)]).toEqual([[], null]);
  });
});

describe('a file of a course', () => {
  test.each([
    [READING, 'audio', 2, 'lesson_file/a.mp3', '私有课件引用不属于当前社群'],
    [READING, 'file', 3, 'lesson_file/../a.pdf', '私有课件引用不属于当前社群'],
    [READING, 'video', 1, 'lesson_media/a.mp4', '课件与原课时不匹配'],
    [READING, 'audio', 3, 'lesson_media/a.mp3', '课件与原课时不匹配'],
    [READING, 'cover', 0, 'cover/a.png', '上传授权地址不安全'],
    ['慢读一首诗', 'audio', 6, 'lesson_media/a.mp3', '已发布课时不能改写'],
    ['慢读一首诗', 'cover', 0, 'cover/a.png', '已发布课程封面不能改写'],
  ] as const)('%s takes no %s for lesson %i from %s', async (title, kind, at, path, sentence) => {
    const { made, course, sent } = await open(title);
    const reference = `oss://communities/${course.communityId}/courses/${path}`;
    const client = createCourseMediaMutationClient(...made);
    await expect(client.saveReference(course, kind, lessonsOf(course)[at]!.id, reference)).rejects.toThrow(
      sentence,
    );
    expect(sent(PATCH)).toEqual([]);
  });

  test('is not called saved because an earlier save was', async () => {
    const { made, course, faults, saved } = await open(READING);
    const client = createCourseMediaMutationClient(...made, storage);
    const save = (reference: string) =>
      client.saveReference(course, 'video', lessonsOf(course)[1]!.id, reference);
    faults.once(PATCH, { lost: 'after' });
    await expect(save('vod://first')).rejects.toThrow('课件保存结果还没确认');
    await expect(save('vod://second')).rejects.toThrow('课件保存结果还没确认');
    expect(lessonsOf(saved)[1]?.contentUrl).toBe('vod://first');
  });

  test('waits for no other save of the same course', async () => {
    const { made, course, editor } = await open();
    const loading = editor.load();
    const client = createCourseMediaMutationClient(...made, storage);
    await expect(client.saveReference(course, 'cover', '', 'https://a.example/b.png')).rejects.toThrow(
      '课程正在保存或核对，请勿重复点击',
    );
    await loading;
  });
});

describe('the save of articles only', () => {
  const lesson = { title: ' 附言 ', articleBody: '', durationSeconds: 0, preview: false };

  test('raises the plan, keeps the cover and runs once at a time', async () => {
    const { made, course } = await open();
    const client = createCourseAuthorClient(...made);
    const draft = articleDraft(course);
    draft.chapters.push({ id: '', title: '寄出以后', lessons: [lesson] });
    const saving = client.save(course, draft);
    await expect(client.save(course, draft)).rejects.toThrow('正在保存原草稿，请勿重复提交');
    expect(await saving).toMatchObject({ plannedLessonCount: 3, lessonCount: 3, coverUrl: course.coverUrl });
    await expect(client.save(course, draft)).rejects.toThrow('课程编辑版本已变化，请重新加载后再保存');
  });

  test('is not confirmed by a reply with other content', async () => {
    const { made, course, faults } = await open();
    faults.once(PATCH, { change: 'chapters.0.lessons.0.articleBody', to: '别的正文' });
    await expect(createCourseAuthorClient(...made).save(course, articleDraft(course))).rejects.toThrow(
      '保存结果还没确认',
    );
  });

  test.each([READING, '慢读一首诗'])('refuses %s', async (title) => {
    const { course } = await open(title);
    expect(() => articleDraft(course)).toThrow('此入口仅编辑未发布的免费图文草稿');
  });
});
