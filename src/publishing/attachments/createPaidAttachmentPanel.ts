import { createPageWork } from '../../core/currentness/createPageWork';
import type { RunningOperation } from '../../core/currentness/createOperations';
import { isSameJson } from '../../core/journal/fingerprints';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { spendCopy } from '../../core/pickedCopies';
import type { PaidAttachmentUploads } from './createPaidAttachmentUploads';
import { attachmentIdsOf, type PaidAttachmentEntry } from './paidAttachmentJournal';
import { pickPrivatePostFile } from './pickPrivatePostFile';

interface PanelState {
  loaded: boolean;
  entries: PaidAttachmentEntry[];
  /** Holds the post back until the next operation or reading, though its author looks at another app. */
  error: string;
  /** The percentage of the running transfer. */
  progress: number;
}

type Step = (uploads: PaidAttachmentUploads, running: RunningOperation) => Promise<unknown>;

/** What a form shows of its private files and can do with them. Without a client there are none. */
export function createPaidAttachmentPanel(client: PaidAttachmentUploads | null, isCurrent: () => boolean) {
  const page = createPageWork<PanelState>(
    { loaded: !client, entries: [], error: '', progress: 0 },
    {
      sentenceFor: mobileErrorMessage,
      begin() {
        if (!state().loaded) void refresh();
      },
      // The upload ends by itself then, with an error.
      end: () => client?.cancel(),
      finishesAway: true,
    },
  );
  const { change, state } = page;
  const idleClient = () => (state().loaded && !state().busy ? client : null);

  async function refresh(): Promise<void> {
    if (!client) return;
    try {
      change({ entries: await client.restore(), loaded: true, error: '' });
    } catch (error) {
      change({ loaded: false, error: mobileErrorMessage(error, '附件记录读取失败') });
    }
  }

  async function run(step: Step): Promise<void> {
    const uploads = idleClient();
    if (!uploads) return;
    await page.run(async (running) => {
      change({ progress: 0, error: '' });
      const error = await step(uploads, running).then(
        () => '',
        (failure: unknown) => mobileErrorMessage(failure, '附件上传失败'),
      );
      change({ error, entries: await uploads.restore().catch(() => state().entries) });
    });
  }

  const select = () =>
    run(async (uploads, running) => {
      const file = await pickPrivatePostFile();
      if (!file) return;
      await spendCopy(file, async () => {
        if (!running.isCurrent()) throw new NonpaymentInputError('附件上传已中断，请重新选择');
        await uploads.start(file, (progress) => change({ progress }));
      });
    });

  /** The files belong to the forms of all posts, and another one may have sent or added some. */
  async function lookAgain(): Promise<void> {
    if (!client || !state().loaded) return;
    change({ entries: await client.restore().catch(() => state().entries) });
  }

  /** The ids for the post that is about to be written: those of the files that its form shows. */
  async function prepareIds(): Promise<string[]> {
    const uploads = idleClient();
    if (!uploads) throw new NonpaymentInputError('附件记录尚未准备好，请重新读取');
    const ids = await uploads.prepareIds();
    const shown = state().entries.filter(({ phase }) => phase === 'ready');
    if (isSameJson(ids, attachmentIdsOf(shown))) return ids;
    await lookAgain();
    throw new NonpaymentInputError('附件记录已变化，请核对后重试');
  }

  async function markSent(ids: readonly string[]): Promise<void> {
    if (ids.length === 0) return;
    await client?.markSent(ids);
    await lookAgain();
  }

  async function acknowledgeIds(post: unknown, ids: readonly string[]): Promise<void> {
    if (ids.length === 0) return;
    if (!client || !isCurrent()) throw new NonpaymentInputError('账号已变化，请保留原发布记录');
    await client.acknowledge(post, ids);
    await lookAgain();
  }

  const actions = {
    client,
    refresh,
    lookAgain,
    select,
    confirm: (localId: string) => run((uploads) => uploads.confirm(localId)),
    discard: (localId: string) => run((uploads) => uploads.discardReady(localId)),
    prepareIds,
    markSent,
    acknowledgeIds,
    acknowledge: (post: unknown, draft: { paidAttachmentIds?: readonly string[] }) =>
      acknowledgeIds(post, draft.paidAttachmentIds ?? []),
  };
  return { ...page.view, actions };
}
