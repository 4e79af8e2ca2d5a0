import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { BLANK_FORM } from './creator/newCourseForm';

const LETTER = '给朋友写一封长信';
const NEW_TITLE = '写一封短信';
const always = () => true;

function contextOf({ sandbox, account, token }: Life) {
  const { id, communityId } = sandbox.world.courses.all.find(({ title }) => title === LETTER)!;
  return { token, accountId: account.id, communityId, courseId: id };
}

async function openEditor(life: Life) {
  const context = contextOf(life);
  const editor = (await import('./structure/createCourseEditor')).createCourseEditor(context);
  await editor.enter({ context, active: true, isCurrent: always });
  return editor;
}

test('the save of a course survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const editor = await openEditor(life);
      editor.setField('validityDays', '30');
      await editor.save();
    },
    async restart(life) {
      const { copy, entry } = (await openEditor(life)).getSnapshot();
      if (entry?.pending) return 'pending';
      return copy?.course.validityDays === 30 ? 'done' : 'nothing';
    },
    // A second request would be refused for its old version, and so leave no trace in the course.
    effects: ({ world, sent }) =>
      world.courses.titled(LETTER).validityDays === 30 ? sent('PATCH /courses/{id}').length : 0,
  }));

async function openCreator(life: Life) {
  (await import('../../../platform/shutPaths')).setOpenPaths('all');
  const { accountId, communityId, token } = contextOf(life);
  const metadata = { ...BLANK_FORM.metadata, title: NEW_TITLE, description: '三行就够。' };
  const { createCourseCreator } = await import('./creator/createCourseCreator');
  const creator = createCourseCreator(accountId, communityId, { ...BLANK_FORM, metadata });
  const actions = creator.under({ token, isCurrent: always, onCreated: () => {} });
  await actions.load();
  return { ...creator, ...actions };
}

test('the creation of a course survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { openDialog } = await import('../../../platform/dialogs');
      const creating = (await openCreator(life)).create();
      openDialog()?.answer(1);
      await creating;
    },
    async restart(life) {
      const creator = await openCreator(life);
      await creator.recover();
      const found = { idle: 'nothing', creating: 'pending', unknown: 'pending', created: 'done' } as const;
      return found[creator.getSnapshot().phase];
    },
    effects: ({ world }) => world.courses.all.filter(({ title }) => title === NEW_TITLE).length,
  }));
