/*
 * Tests the stored edits of an existing course, the stored record of a new one, and the check of a
 * device draft. The storage tests run against `secureStore` with its real keys and texts, so they
 * pin the stored format as well as the behaviour. Most refusals are matched by a fragment of the
 * sentence the author would see, which tells apart the rules that can refuse the same record.
 * Several tests then read the storage again to show that a refusal changed nothing.
 */
import { describe, expect, test } from 'vitest';

import { API_URL } from '../../../../core/api';
import { keySlug } from '../../../../core/journal/keySpellings';
import { testReader } from '../../../../core/testing/replies';
import { secureStore } from '../../../../platform/secureStore';
import { BLANK_FORM } from '../creator/newCourseForm';
import { courseDraft, newArticle } from '../model/courseDraft';
import { courseMetadata } from '../model/courseMetadata';
import { createArticleCourse } from '../model/createArticleCourse';
import { savedLesson, smallCourse } from '../testing/smallCourse';
import { type CourseAuthorDraftRecord, courseAuthorDraftStorage } from './courseAuthorDraftStorage';
import { courseEditBase } from './courseEditBase';
import { type CourseEditDraftEntry, courseEditDraftStorage } from './courseEditDraftStorage';
import { validateCourseEditable } from './validateCourseEditable';

/**
 * Builds metadata and chapters from the same base, so the entry agrees with itself unless a test
 * alters it.
 */
const formOf = (base = smallCourse()) => ({
  base,
  metadata: courseMetadata(base),
  chapters: courseDraft(base),
});
const cover = {
  uri: 'file:///a.png',
  fileName: 'a.png',
  mimeType: 'image/png',
  byteSize: 1,
  fingerprint: 'f'.repeat(32),
} as const;

/** Fills the description until the stored text is as long as it may be, and then tries one character more. */
async function expectWholeAtTheLimit(
  key: string,
  keep: (text: string) => Promise<unknown>,
  read: () => Promise<unknown>,
) {
  await keep('');
  // Each added character lengthens the stored JSON by exactly one. If the record with an empty
  // description takes 900 characters, 499,100 are added and the text is exactly 500,000 long.
  const text = '长'.repeat(500_000 - (await secureStore.read(key))!.length);
  await keep(text);
  await expect(keep(`${text}长`)).rejects.toThrow('草稿较大');
  // The refused attempt must leave the previous text in place, so the read still finds the
  // description without the extra character.
  expect(await read()).toMatchObject({ metadata: { description: text } });
}

// What the server leaves out stays out.
const sparseLesson = savedLesson('l1', 0, {
  articleBody: undefined,
  contentUrl: undefined,
  downloadAllowed: undefined,
});
/**
 * Leaves the optional fields undefined, and gives the second lesson a content URL, to show that a
 * base keeps such gaps instead of filling them.
 */
const sparse = smallCourse({
  validityDays: undefined,
  deliveryDueAt: undefined,
  coverUrl: undefined,
  chapters: [
    {
      id: 'h1',
      title: '开篇',
      sortOrder: 0,
      lessons: [sparseLesson, savedLesson('l2', 1, { contentUrl: 'vod://v' })],
    },
  ],
});
const full = smallCourse({
  validityDays: 30,
  deliveryDueAt: '2026-12-01T10:00:00Z',
  coverUrl: 'https://a.example/b',
});
testReader('the base of an edit', courseEditBase, smallCourse(), sparse, full);

describe('the edits of a course', () => {
  const storage = courseEditDraftStorage('u1', 'c1', 'k1');
  // Spelled out rather than taken from the storage code, so a change in how the key is derived
  // fails the tests that read `secureStore` directly.
  const key = `course_editor__5B_22${keySlug(API_URL)}_22_2C_22c1_22_2C_22k1_22_5D_u1`;
  const version = (digit: number) => String(digit).repeat(64);
  // `fields` is applied after the version, and the base, the form and `baseVersion` all follow
  // from the same digit.
  function entry(digit: number, fields = {}): CourseEditDraftEntry {
    const form = formOf(smallCourse({ editVersion: version(digit), ...fields }));
    return { schema: 1, baseVersion: version(digit), ...form, pending: false, payload: null };
  }
  // Phones hold this very text. Whoever changes how a request is built makes their records unreadable.
  const SENT = `{"title":"读诗","description":"慢慢读","category":"文学","priceMinor":1000,"validityDays":30,"coverUrl":"https://a.example/b","plannedLessonCount":3,"status":"draft","expectedEditVersion":"${version(1)}","chapters":[{"id":"h1","title":"开篇","lessons":[{"id":"l1","title":"l1","type":"article","durationSeconds":60,"preview":false,"articleBody":"正文","downloadAllowed":false},{"id":"l2","title":"l2","type":"video","durationSeconds":9,"preview":false,"contentUrl":"vod://v","downloadAllowed":false}]}]}`;
  const lessons = [savedLesson('l1', 0), savedLesson('l2', 1, { type: 'video', contentUrl: 'vod://v' })];
  const chapters = [{ id: 'h1', title: '开篇', sortOrder: 0, lessons }];
  // The payload is parsed from the fixed text and not built by `courseUpdate`. Saving this entry
  // therefore compares what the code builds today with what phones already hold.
  const pending = {
    ...entry(1, { validityDays: 30, coverUrl: 'https://a.example/b', chapters }),
    pending: true,
    payload: JSON.parse(SENT),
  };

  test('eight versions are kept, and one that is saved again becomes the latest', async () => {
    // All eight start at once. Without the queue they would read the same list and overwrite one
    // another.
    await Promise.all([1, 2, 3, 4, 5, 6, 7, 8].map((digit) => storage.save(entry(digit))));
    await expect(storage.save(entry(9))).rejects.toThrow('已有多份编辑草稿');
    // The list is full, yet this passes because version 2 replaces its own entry. It moves to the
    // end, which is why `latest` returns it.
    await storage.save(entry(2));
    expect(await storage.latest()).toEqual(entry(2));
  });

  test('a pending save blocks until a refusal or the saved course settles it', async () => {
    await storage.save(pending);
    await expect(storage.save(entry(2))).rejects.toThrow('不要重复提交');
    await expect(storage.discard(version(1))).rejects.toThrow('不能丢弃');
    await expect(storage.rejected(version(1), 500)).rejects.toThrow('尚未确认');
    // The base itself still has version 1, so it can't prove a save. The next attempt has a new
    // version but another title, and fails on the content instead.
    await expect(storage.confirm(version(1), pending.base)).rejects.toThrow('请继续查询');
    const saved = { ...pending.base, editVersion: version(2) };
    await expect(storage.confirm(version(1), { ...saved, title: '别人的' })).rejects.toThrow('未确认');
    await storage.rejected(version(1), 409);
    expect(await storage.latest()).toMatchObject({ pending: false, payload: null });
    // Possible again because the 409 turned the entry back into an edit. The matching course then
    // removes it and the list is empty.
    await storage.save(pending);
    await storage.confirm(version(1), saved);
    expect(await storage.latest()).toBeNull();
  });

  // In order: another owner, a lesson key that repeats its chapter's key, a form price that no
  // longer fits the sent payload, and text that isn't JSON any more.
  test.each([
    ['"accountId":"u1"', '"accountId":"u2"', '无法读取'],
    ['"key":"l1"', '"key":"h1"', '无法读取'],
    ['"price":"10.00"', '"price":"11.00"', '原保存记录无法确认'],
    ['{', '', '无法读取'],
  ])('a record with %s turned into %s blocks, and stays', async (from, to, sentence) => {
    await storage.save(pending);
    const damaged = (await secureStore.read(key))!.replace(from, to);
    await secureStore.write(key, damaged);
    // Version 2 was never stored, so the refusal comes from reading the damaged list and not from
    // the entry being discarded.
    await expect(storage.discard(version(2))).rejects.toThrow(sentence);
    expect(await secureStore.read(key)).toBe(damaged);
  });

  test('an edit of 500,000 characters comes back whole', () => {
    const { metadata, ...rest } = entry(1);
    const keep = (description: string) => storage.save({ ...rest, metadata: { ...metadata, description } });
    return expectWholeAtTheLimit(key, keep, storage.latest);
  });
});

describe('the new course', () => {
  const storage = courseAuthorDraftStorage('u1', 'c1');
  const key = `ios_new_course_${keySlug(API_URL)}_3Ac1_u1`;
  const metadata = { ...BLANK_FORM.metadata, title: '读诗', description: '慢慢读' };
  const plain: CourseAuthorDraftRecord = {
    version: 1,
    accountId: 'u1',
    communityId: 'c1',
    metadata,
    chapters: [],
    pending: false,
    receiptId: null,
    coverFile: cover,
  };
  // Built from the same metadata and empty chapters as `plain`, because a journal must match the
  // record it sits in.
  const creation = {
    api: API_URL,
    key: crypto.randomUUID(),
    payload: createArticleCourse(metadata, []),
    conflict: false,
  };
  const journal = { ...plain, pending: true, creation };

  // The first six rows break a rule about what may follow a pending creation: its content, its
  // receipt, its key or its conflict mark. The last two start from a plain draft and fail on the
  // new record itself, once for a price the journal's payload doesn't have and once for a key used
  // twice.
  test.each([
    [journal, plain, '不要重复创建'],
    [journal, { ...journal, coverFile: null }, '不要重复创建'],
    [journal, { ...journal, pending: false, receiptId: 'k1' }, '不要重复创建'],
    [{ ...journal, receiptId: 'k1' }, { ...journal, receiptId: 'k2' }, '不要重复创建'],
    [journal, { ...journal, creation: { ...creation, key: crypto.randomUUID() } }, '不能替换'],
    [{ ...journal, creation: { ...creation, conflict: true } }, journal, '不能替换'],
    [plain, { ...journal, metadata: { ...metadata, price: '1' } }, '创建记录无法读取'],
    [
      plain,
      { ...plain, chapters: [{ key: 'a', title: '', lessons: [newArticle('a')] }] },
      '课程草稿无法读取',
    ],
  ])('write %# is refused', async (stored, next, sentence) => {
    await storage.write(stored);
    // Status 400 would release a pending record that has no journal. These have one, so it must
    // make no difference.
    await expect(storage.write(next, 400)).rejects.toThrow(sentence);
    expect(await storage.read()).toEqual(stored);
  });

  test('a created course keeps its record until the next is begun', async () => {
    await storage.write({ ...journal, pending: false, receiptId: 'k1' });
    // The third argument marks a first write, which a stored receipt blocks even though the record
    // is no longer pending.
    await expect(storage.write(journal, undefined, true)).rejects.toThrow('不要重复创建');
    await expect(storage.seedFromMain(plain, () => true)).rejects.toThrow('请继续原草稿');
    // A fingerprint that doesn't match leaves the cover alone without an error; the matching one
    // below clears it.
    await storage.clearCoverFile('k1', 'e'.repeat(32));
    expect(await storage.read()).toMatchObject({ coverFile: cover });
    await storage.clearCoverFile('k1', cover.fingerprint);
    expect(await storage.read()).toMatchObject({ coverFile: null });
    // The receipt has to be that of the stored course, so a caller with an outdated one can't
    // erase its record.
    await expect(storage.startNew(plain, 'k2')).rejects.toThrow('已变化');
    await storage.startNew(plain, 'k1');
    expect(await storage.read()).toEqual(plain);
  });

  test('a draft of 500,000 characters comes back whole', () => {
    const keep = (description: string) => storage.write({ ...plain, metadata: { ...metadata, description } });
    return expectWholeAtTheLimit(key, keep, storage.read);
  });
});

// Each row overrides part of an otherwise complete draft of course `k1`, so the expected sentence
// points to that part. The last size is one byte above the limit of 10 * 1024 * 1024 = 10,485,760.
test.each([
  [{ editor: 'quick' }, '类型无法确认'],
  [{ targetId: null }, '与原课程不匹配'],
  [{ targetId: null, base: null }, '章节草稿无法读取'],
  [{ metadata: {} }, '课程草稿无法读取'],
  [{ chapters: [{ key: 'a', title: '', lessons: [newArticle('a')] }] }, '编号无法确认'],
  [
    { chapters: [{ key: 'a', title: '', lessons: [{ ...newArticle('b'), type: 'live' }] }] },
    '课时草稿无法读取',
  ],
  [{ coverFile: { ...cover, uri: 'content://a' } }, '封面记录无法确认'],
  [{ coverFile: { ...cover, byteSize: 10_485_761 } }, '封面记录无法确认'],
])('a device draft with %j is refused', (fields, sentence) => {
  const value = { editor: 'full-course', targetId: 'k1', ...formOf() };
  expect(() => validateCourseEditable({ ...value, ...fields })).toThrow(sentence);
});
