/*
 * Runs the publishing of a quick activity and a quick course through `surviveCrashes`, which is
 * given a way to write, a way to restart and a count of the effects. Both ways open the form anew
 * from the same account and community, so what a restart knows comes from storage and the server.
 */
import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { emptyMainPublishFields, type MainPublishKind } from './mainPublishFields';

const TITLE = '读诗的第一步';
const typed = { title: TITLE, body: '先读出声。', lessonTitle: '绝句', startsAt: '2099-01-01T10:00:00Z' };

/**
 * The modules are imported inside the function, and the paths are opened before the form's own
 * modules load. The stay is loaded before it's handed out, as publishing and querying start from
 * its state.
 */
async function openForm({ sandbox, account, token }: Life, kind: MainPublishKind) {
  (await import('../../../platform/shutPaths')).setOpenPaths('all');
  const scope = { kind, accountId: account.id, communityId: sandbox.world.communities.reading.id };
  const { createQuickDraftStore, ownerOf } = await import('./quickDraftState');
  const store = createQuickDraftStore(ownerOf(scope));
  const stay = (await import('./quickDraftStay')).quickDraftStay(store, {
    ...scope,
    token,
    isCurrent: () => true,
  });
  await stay.load(() => true);
  return { store, stay, ...(await import('./publishQuickForm')) };
}

test.each([
  ['activity', false],
  ['course', true],
] as const)('a quick %s (plaza: %s) survives a crash anywhere', (kind, submitToPlaza) =>
  surviveCrashes({
    async write(life) {
      const { openDialog } = await import('../../../platform/dialogs');
      const { store, stay, publish } = await openForm(life, kind);
      store.change({ fields: { ...emptyMainPublishFields(), ...typed, submitToPlaza } });
      // Not awaited yet: the dialog has to be answered while `publish` is under way.
      const publishing = publish(stay);
      openDialog()?.answer(1);
      await publishing;
    },
    async restart(life) {
      const { stay, queryOriginal } = await openForm(life, kind);
      await queryOriginal(stay);
      const { record } = stay.state();
      if (record?.pending) return 'pending';
      return record?.lastPublishedId ? 'done' : 'nothing';
    },
    // The larger count is taken, not the sum: one course with one plaza submission gives 1, while
    // a second copy of either gives 2.
    effects: ({ world, sent }) =>
      Math.max(
        [...world.activities.all, ...world.courses.all].filter(({ title }) => title === TITLE).length,
        sent('POST /plaza/submissions').length,
      ),
  }),
);
