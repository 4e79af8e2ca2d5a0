import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import type { OperationState } from '../../../core/currentness/createOperations';
import { createPageWork } from '../../../core/currentness/createPageWork';
import { serverNow } from '../../../core/serverClock';
import type { RedemptionPreview, RedemptionWriteClient } from '../createRedemptionWriteClient';
import { type ChoicePage, type RedemptionChoice, withPage } from '../redemptionChoices';
import { choiceListError, redemptionDisplayError } from '../redemptionFailures';
import type { RedemptionKind } from '../redemptionIntent';
import { isBlocking, isUnsettled, type StoredRedemption } from '../redemptionRecord';
import { firstInput, inputOf, intentOf, type RedemptionInput, type RedemptionTask } from './redemptionInput';

interface FormState extends RedemptionInput {
  isExpanded: boolean;
  /** How often the app has left. */
  epoch: number;
  /** Terms were typed that no confirmation has taken along, or one that was turned down. */
  isEdited: boolean;
  record: StoredRedemption | null;
  isRecordLoaded: boolean;
  list: ChoicePage | null;
  isListLoading: boolean;
  listError: string;
  tickets: RedemptionChoice[];
  promoters: ChoicePage | null;
  preview: RedemptionPreview | null;
}

export type RedemptionEditorState = FormState & OperationState;

/** `show` does nothing once the app has left or the form is gone. */
type Step = (client: RedemptionWriteClient, show: (next: Partial<FormState>) => void) => Promise<void>;

const NO_LIST = { list: null, isListLoading: false, listError: '' };

export type RedemptionEditor = ReturnType<typeof createRedemptionEditor>;

export function createRedemptionEditor(
  task: RedemptionTask,
  openClient: (isCurrent: () => boolean) => RedemptionWriteClient,
) {
  const page = createPageWork<FormState>(
    {
      ...firstInput(serverNow()),
      ...NO_LIST,
      isExpanded: false,
      epoch: 0,
      isEdited: false,
      record: null,
      isRecordLoaded: false,
      tickets: [],
      promoters: null,
      preview: null,
    },
    {
      sentenceFor: redemptionDisplayError,
      begin: loadWhatIsMissing,
      end() {
        startOver({ epoch: state().epoch + 1 });
        held = null;
      },
      finishesAway: true,
    },
  );
  const { state, change, isShown } = page;
  const listing = createLatestRequest();
  let held: RedemptionWriteClient | null = null;
  let hasTriedRecord = false;
  /** Nothing can be typed before the first reading. After it, the form is ahead of the record. */
  let hasRead = false;
  let listedKind: RedemptionKind | null = null;

  /** Each stay in the foreground has a client of its own. */
  function ownClient(): RedemptionWriteClient {
    const { epoch } = state();
    return (held ??= openClient(() => isShown() && state().epoch === epoch));
  }

  /** Whatever changes, a confirmation must follow a preview of exactly what is on screen. */
  function dropPreview(next: Partial<FormState> = {}): void {
    held?.invalidate();
    change({ ...next, preview: null });
  }

  function dropList(next: Partial<FormState>): void {
    listing.abort();
    listedKind = null;
    dropPreview({ ...NO_LIST, ...next });
  }

  async function run(step: Step): Promise<void> {
    await page.run(async ({ isCurrent }) => {
      const client = ownClient();
      const show: Parameters<Step>[1] = (next) => {
        if (isCurrent()) change(next);
      };
      try {
        await step(client, show);
      } catch (failure) {
        if (isCurrent()) page.say(redemptionDisplayError(failure), { failed: true });
        show(
          await client.restore().then(
            (record) => ({ record }),
            () => ({ isRecordLoaded: false }),
          ),
        );
      }
    });
    loadWhatIsMissing();
  }

  const readRecord: Step = async (client, show) => {
    const record = await client.restore();
    show({ record, isRecordLoaded: true });
    const isFirst = !hasRead;
    hasRead ||= state().isRecordLoaded;
    if (record?.version !== 2) return;
    if (isUnsettled(record)) show({ record: await client.observeOriginal() });
    else if (isFirst && record.phase === 'prepared') show(inputOf(record.intent, task));
  };

  async function loadList(page: number): Promise<void> {
    const client = ownClient();
    const { kind } = state();
    const signal = listing.begin();
    listedKind = kind;
    dropPreview({ isListLoading: true, listError: '' });
    try {
      const next = await (task.action === 'create'
        ? client.targets(kind, page)
        : client.codes(task.batchId, page));
      if (!signal.aborted) change({ list: withPage(state().list, next), isListLoading: false });
    } catch (failure) {
      if (!signal.aborted) change({ listError: choiceListError(failure), isListLoading: false });
    }
  }

  /** The record comes first, then the choices. Neither is tried twice unless the operator asks. */
  function loadWhatIsMissing(): void {
    const { isExpanded, busy, isRecordLoaded, record, kind } = state();
    if (!isExpanded || busy || !isShown()) return;
    if (!hasTriedRecord) {
      hasTriedRecord = true;
      void run(readRecord);
    } else if (isRecordLoaded && !isBlocking(record) && listedKind !== kind) {
      void loadList(1);
    }
  }

  function startOver(next: Partial<FormState>): void {
    hasTriedRecord = false;
    dropList({ isRecordLoaded: false, ...next });
  }

  return {
    ...page.view,
    ...task,
    writeAvailable: () => ownClient().writeAvailable(),
    expand: () => {
      change({ isExpanded: true });
      loadWhatIsMissing();
    },
    collapse: () => {
      if (!state().busy) startOver({ isExpanded: false });
    },
    reloadRecord: () => {
      hasTriedRecord = false;
      loadWhatIsMissing();
    },
    loadList: (page: number) => void loadList(page),
    edit: (next: Partial<RedemptionInput>) => dropPreview({ ...next, isEdited: true }),
    discard: () => startOver({ isExpanded: false, isEdited: false }),
    chooseKind: (kind: RedemptionKind) => {
      if (kind === state().kind) return;
      dropList({ kind, selection: null, ticket: null, tickets: [] });
      loadWhatIsMissing();
    },
    choose: (selection: RedemptionChoice) =>
      void run(async (client, show) => {
        dropPreview({ selection, ticket: null, tickets: [] });
        if (state().kind === 'activity') show({ tickets: await client.tickets(selection.id) });
      }),
    listPromoters: (page: number) =>
      void run(async (client, show) => {
        if (page === 1) dropPreview();
        show({ promoters: withPage(state().promoters, await client.promoters(page)) });
      }),
    preview: () =>
      void run(async (client, show) => {
        dropPreview();
        const preview = await client.preview(intentOf(state(), task));
        show({ preview, record: preview.operation });
      }),
    confirm: (preview: RedemptionPreview) =>
      void run(async (client, show) => {
        show({ preview: null, isEdited: false });
        const record = await client.confirm(preview);
        show({ record, isEdited: record.phase === 'rejected_receipt' });
      }),
    lookUp: () => void run(async (client, show) => show({ record: await client.observeOriginal() })),
  };
}
