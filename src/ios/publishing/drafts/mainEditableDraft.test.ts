/*
 * Checks which values the editable drafts accept and whether an edit survives storage well enough
 * to be restored. One activity and one edit of it serve all the tests; the faulty cases override
 * single properties of that edit.
 */
import { assert, expect, test } from 'vitest';

import { draftOfActivity, emptyActivityDraft } from '../../activities/editor/activityDraft';
import { assertActivityEditRestore } from '../../activities/editor/drafts/activityEditDraftStorage';
import type { ManagedActivityRecord } from '../../activities/managedActivity';
import { emptyMainPublishFields } from '../quick/mainPublishFields';
import {
  activityEditableRecord,
  fullActivityEditable,
  mainEditableStorage,
  validateMainEditableDraft,
} from './mainEditableDraft';

/**
 * The registration field has no placeholder. The kept draft fills in an empty one, and the base
 * must go through the same filling, or the unchanged activity would seem to differ.
 */
const activity: ManagedActivityRecord = {
  ...emptyActivityDraft(),
  id: 'e',
  communityId: 'c',
  status: 'draft',
  isListed: true,
  updatedAt: '2026-05-01T08:00:00.000Z',
  registrationCount: 0,
  tickets: [{ id: 't', name: '票', priceMinor: 0, capacity: 9 }],
  registrationFields: [{ key: 'diet', label: '忌口', type: 'text', required: false, options: [] }],
};
const edit = fullActivityEditable({ ...draftOfActivity(activity), title: '改过' }, activity);
const yes = () => true;

test('a kept edit can be restored over the unchanged activity, though a question has no hint', async () => {
  const slot = mainEditableStorage('a', 'activity');
  await slot.save('c', edit, null, yes);
  const value = (await slot.read())?.value;
  assert(value?.editor === 'full-activity');
  const kept = activityEditableRecord(value, 'c');
  expect(kept.draft).toMatchObject({ title: '改过', registrationFields: [{ placeholder: '' }] });
  assertActivityEditRestore(kept, activity);
  // One registration more than in the base is enough to refuse the restore.
  expect(() => assertActivityEditRestore(kept, { ...activity, registrationCount: 1 })).toThrow(
    '活动资料已变化',
  );
  // Without the activity there is neither a target nor a base, so the draft can't be turned into
  // an edit record.
  expect(() => activityEditableRecord(fullActivityEditable(kept.draft), 'c')).toThrow(
    '草稿不是原活动的编辑记录',
  );
});

test('the courses’ slot takes the quick form, but no activity', async () => {
  const slot = mainEditableStorage('a', 'course');
  await slot.save('c', { editor: 'quick', fields: emptyMainPublishFields() }, null, yes);
  // Revision 1 is the right one after the first save, so the refusal comes from the editor type
  // and not from a stale revision.
  await expect(slot.save('c', edit, 1, yes)).rejects.toThrow('草稿类型不匹配');
});

// The cases follow the validator's order. In the third, the target is null while the base remains.
// In the last, the base itself is readable and only the draft inside it fails, hence the different
// sentence.
test.each([
  [{ editor: 'post' }, '草稿来自其他编辑表单，请保留原记录'],
  [{ targetId: '' }, '原活动编号无法确认'],
  [{ targetId: null }, '新活动不能带入原活动基线'],
  [{ base: { ...edit.base, status: 'archived' } }, '原活动基线无法确认'],
  [{ base: { ...edit.base, draft: null } }, '本机活动草稿无法读取，请保留原记录'],
])('a faulty value is refused, case %#', (change, sentence) => {
  expect(() => validateMainEditableDraft({ ...edit, ...change })).toThrow(sentence);
});
