import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';

const DRAFT = '春天的诗歌朗读会';
const TITLE = '河边的诗歌朗读会';
const here = () => true;

/** The editor without its screen, once it has opened. */
async function openEditor({ sandbox, account, token }: Life, isNew: boolean) {
  const { setOpenPaths } = await import('../../../platform/shutPaths');
  const { createEditorStore } = await import('./session/editorState');
  const { editorStay } = await import('./session/editorStay');
  const { editorActions } = await import('./session/editorActions');
  const { save } = await import('./session/saveActivity');
  const { queryOriginal } = await import('./session/createActivity');
  setOpenPaths(['mainCreationFlags.publish', 'mainCreationFlags.recovery']);
  const { id, communityId } = sandbox.world.activities.titled(DRAFT);
  const activityId = isNew ? undefined : id;
  const stay = editorStay({
    store: createEditorStore(communityId, activityId),
    context: { token, accountId: account.id, communityId },
    activityId,
    isCurrent: here,
    perform: (action) => action(),
    ask: (action) => action(),
    onExit() {},
  });
  const { open, edit } = editorActions(stay);
  await open();
  return { ...stay, edit, save: (publish: boolean) => save(stay, publish), query: () => queryOriginal(stay) };
}

test.each([
  ['save', 'PATCH /activities/{id}'],
  ['publication', 'POST /activities/{id}/review/submit'],
])('a %s survives a crash anywhere', (kind, route) =>
  surviveCrashes({
    async write(life) {
      const editor = await openEditor(life, false);
      if (kind === 'save') editor.edit(() => ({ location: '河边' }));
      await editor.save(kind !== 'save');
    },
    async restart(life) {
      const record = await (await openEditor(life, false)).editSlot!.read();
      if (record?.pending) return 'pending';
      // An edit that was never sent is kept, and a settled one is put away.
      return record?.discarded ? 'done' : 'nothing';
    },
    effects: ({ world, sent }) => {
      const { status, location } = world.activities.titled(DRAFT);
      return status === 'published' || location === '河边' ? sent(route).length : 0;
    },
  }),
);

test('a creation survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const editor = await openEditor(life, true);
      editor.edit(() => ({ title: TITLE, description: '带一首诗来' }));
      await editor.save(false);
    },
    async restart(life) {
      const editor = await openEditor(life, true);
      await editor.query();
      const { savedId, unconfirmed } = editor.state();
      return savedId ? 'done' : unconfirmed ? 'pending' : 'nothing';
    },
    effects: ({ world }) => world.activities.all.filter(({ title }) => title === TITLE).length,
  }));
