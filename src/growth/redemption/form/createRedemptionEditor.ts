import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import type { RedemptionPreview, RedemptionWriteClient } from '../createRedemptionWriteClient';
import { type ChoicePage, type RedemptionChoice, withPage } from '../redemptionChoices';
import { choiceListError, redemptionDisplayError } from '../redemptionFailures';
import type { RedemptionKind } from '../redemptionIntent';
import { isBlocking, isUnsettled, type StoredRedemption } from '../redemptionRecord';
import { firstInput, inputOf, intentOf, type RedemptionInput, type RedemptionTask } from './redemptionInput';

export interface RedemptionEditorState extends RedemptionInput {
  isExpanded: boolean;
  /** How often the app has come or gone. */
  epoch: number;
  busy: boolean;
  message: string;
  record: StoredRedemption | null;
  isRecordLoaded: boolean;
  list: ChoicePage | null;
  isListLoading: boolean;
  listError: string;
  tickets: RedemptionChoice[];
  promoters: ChoicePage | null;
  preview: RedemptionPreview | null;
}

/** `show` does nothing once the app has left or the form is gone. */
type Step = (
  client: RedemptionWriteClient,
  show: (next: Partial<RedemptionEditorState>) => void,
) => Promise<void>;

const NO_LIST = { list: null, isListLoading: false, listError: '' };

export type RedemptionEditor = ReturnType<typeof createRedemptionEditor>;

export function createRedemptionEditor(
  task: RedemptionTask,
  openClient: (isCurrent: () => boolean) => RedemptionWriteClient,
) {
  const { getSnapshot, subscribe, change } = createViewState<RedemptionEditorState>({
    ...firstInput(Date.now()),
    ...NO_LIST,
    isExpanded: false,
    epoch: 0,
    busy: false,
    message: '',
    record: null,
    isRecordLoaded: false,
    tickets: [],
    promoters: null,
    preview: null,
  });
  const listing = createLatestRequest();
  let isMounted = false;
  let stay: { client: RedemptionWriteClient; isLive: () => boolean } | null = null;
  let hasTriedRecord = false;
  /** Nothing can be typed before the first reading. After it, the form is ahead of the record. */
  let hasRead = false;
  let listedKind: RedemptionKind | null = null;

  /** Each stay in the foreground has a client of its own. */
  function currentStay() {
    if (stay) return stay;
    const { epoch } = getSnapshot();
    const isLive = () => isMounted && isInForeground() && getSnapshot().epoch === epoch;
    return (stay = { client: openClient(isLive), isLive });
  }

  /** Whatever changes, a confirmation must follow a preview of exactly what is on screen. */
  function dropPreview(next: Partial<RedemptionEditorState> = {}): void {
    stay?.client.invalidate();
    change({ ...next, preview: null });
  }

  function dropList(next: Partial<RedemptionEditorState>): void {
    listing.abort();
    listedKind = null;
    dropPreview({ ...NO_LIST, ...next });
  }

  async function run(step: Step): Promise<void> {
    const { client, isLive } = currentStay();
    if (getSnapshot().busy || !isLive()) return;
    const show: Parameters<Step>[1] = (next) => {
      if (isLive()) change(next);
    };
    change({ busy: true, message: '' });
    try {
      await step(client, show);
    } catch (failure) {
      show({ message: redemptionDisplayError(failure) });
      show(
        await client.restore().then(
          (record) => ({ record }),
          () => ({ isRecordLoaded: false }),
        ),
      );
    }
    change({ busy: false });
    loadWhatIsMissing();
  }

  const readRecord: Step = async (client, show) => {
    const record = await client.restore();
    show({ record, isRecordLoaded: true });
    const isFirst = !hasRead;
    hasRead ||= getSnapshot().isRecordLoaded;
    if (record?.version !== 2) return;
    if (isUnsettled(record)) show({ record: await client.observeOriginal() });
    else if (isFirst && record.phase === 'prepared') show(inputOf(record.intent, task));
  };

  async function loadList(page: number): Promise<void> {
    const { client } = currentStay();
    const { kind } = getSnapshot();
    const signal = listing.begin();
    listedKind = kind;
    dropPreview({ isListLoading: true, listError: '' });
    try {
      const next = await (task.action === 'create'
        ? client.targets(kind, page)
        : client.codes(task.batchId, page));
      if (!signal.aborted) change({ list: withPage(getSnapshot().list, next), isListLoading: false });
    } catch (failure) {
      if (!signal.aborted) change({ listError: choiceListError(failure), isListLoading: false });
    }
  }

  /** The record comes first, then the choices. Neither is tried twice unless the operator asks. */
  function loadWhatIsMissing(): void {
    const { isExpanded, busy, isRecordLoaded, record, kind } = getSnapshot();
    if (!isExpanded || busy || !currentStay().isLive()) return;
    if (!hasTriedRecord) {
      hasTriedRecord = true;
      void run(readRecord);
    } else if (isRecordLoaded && !isBlocking(record) && listedKind !== kind) {
      void loadList(1);
    }
  }

  function startOver(next: Partial<RedemptionEditorState>): void {
    hasTriedRecord = false;
    dropList({ isRecordLoaded: false, ...next });
  }

  function endStay(): void {
    startOver({ epoch: getSnapshot().epoch + 1 });
    stay = null;
  }

  return {
    getSnapshot,
    subscribe,
    open() {
      isMounted = true;
      const stopFollowing = appLifecycle.onState(() => {
        endStay();
        loadWhatIsMissing();
      });
      return () => {
        isMounted = false;
        stopFollowing();
        endStay();
      };
    },

    action: task.action,
    writeAvailable: () => currentStay().client.writeAvailable(),
    expand: () => {
      change({ isExpanded: true });
      loadWhatIsMissing();
    },
    collapse: () => {
      if (!getSnapshot().busy) startOver({ isExpanded: false });
    },
    reloadRecord: () => {
      hasTriedRecord = false;
      loadWhatIsMissing();
    },
    loadList: (page: number) => void loadList(page),
    edit: (next: Partial<RedemptionInput>) => dropPreview(next),
    chooseKind: (kind: RedemptionKind) => {
      if (kind === getSnapshot().kind) return;
      dropList({ kind, selection: null, ticket: null, tickets: [] });
      loadWhatIsMissing();
    },
    choose: (selection: RedemptionChoice) =>
      void run(async (client, show) => {
        dropPreview({ selection, ticket: null, tickets: [] });
        if (getSnapshot().kind === 'activity') show({ tickets: await client.tickets(selection.id) });
      }),
    listPromoters: (page: number) =>
      void run(async (client, show) => {
        if (page === 1) dropPreview();
        show({ promoters: withPage(getSnapshot().promoters, await client.promoters(page)) });
      }),
    preview: () =>
      void run(async (client, show) => {
        dropPreview();
        const preview = await client.preview(intentOf(getSnapshot(), task));
        show({ preview, record: preview.operation });
      }),
    confirm: (preview: RedemptionPreview) =>
      void run(async (client, show) => {
        show({ preview: null });
        show({ record: await client.confirm(preview) });
      }),
    lookUp: () => void run(async (client, show) => show({ record: await client.observeOriginal() })),
  };
}
