import { createViewState } from '../../../core/createViewState';
import { onLeaving, whilePicking } from '../../../core/currentness/whilePicking';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { spendCopy } from '../../../core/pickedCopies';
import { isInForeground } from '../../../platform/foreground';
import { pickCourseFile } from '../pickCourseFile';
import type { CourseUploadClient } from './createCourseUploadClient';
import type { CourseUploadOutcome } from './createUploadRun';
import { openCourseUploadClient } from './openCourseUploadClient';
import { stageSentence } from './stageSentence';
import type { CourseUploadRecord } from './uploadRecord';
import type { CourseUploadContext } from './uploadSlot';

export interface UploadHost {
  disabled?: boolean;
  onReferenceReady: (reference: string) => void;
  onBusy: (busy: boolean) => void;
  /** For an initial cover, the course that was created with it. */
  associationCourseId?: string;
}

export interface UploadPanelState {
  /** The slot's record has been read. Nothing can be done before. */
  loaded: boolean;
  record: CourseUploadRecord | null;
  busy: boolean;
  message: string;
  progress: number;
  stage: CourseUploadOutcome['stage'] | null;
  reference: string | null;
}

type Step = (client: CourseUploadClient, isLatest: () => boolean) => Promise<CourseUploadOutcome | null>;

export function createUploadPanel(context: CourseUploadContext, host: () => UploadHost) {
  const { getSnapshot, subscribe, change } = createViewState<UploadPanelState>({
    loaded: false,
    record: null,
    busy: false,
    message: '',
    progress: 0,
    stage: null,
    reference: null,
  });
  let client: CourseUploadClient | null = null;
  let isOpen = false;
  /** The outcome of an operation counts only if nothing has raised this since it began. */
  let generation = 0;

  function show(next: Partial<UploadPanelState>): void {
    if (isOpen) change(next);
  }

  function cancel(): void {
    generation += 1;
    client?.cancel();
  }

  async function load(): Promise<void> {
    try {
      client = openCourseUploadClient(context, () => isOpen);
      show({ record: await client.restore(), loaded: true });
    } catch (error) {
      show({ message: nonpaymentError(error) });
    }
  }

  async function run(step: Step): Promise<void> {
    const { loaded, busy } = getSnapshot();
    if (!client || !loaded || busy || host().disabled || !isOpen || !isInForeground()) return;
    const own = (generation += 1);
    const isLatest = () => isOpen && generation === own;
    change({ busy: true, message: '', reference: null });
    host().onBusy(true);
    try {
      const outcome = await step(client, isLatest);
      if (outcome && isLatest()) {
        change({ ...outcome, message: stageSentence(outcome.stage, context.kind) });
        if (outcome.reference) host().onReferenceReady(outcome.reference);
      }
    } catch (error) {
      show({ message: nonpaymentError(error) });
    }
    show({ record: await client.restore().catch(() => getSnapshot().record), busy: false });
    if (isOpen) host().onBusy(false);
  }

  const send = (how: 'start' | 'resume') =>
    run(async (uploads, isLatest) => {
      const file = await whilePicking(() => pickCourseFile(context.kind));
      if (!file) return null;
      return spendCopy(file, async () => {
        if (!isLatest() || !isInForeground()) return null;
        // The stage of the slot's previous upload would hide the button that continues this one.
        change({ progress: 0, stage: null });
        return uploads[how](file, (progress) => show({ progress }));
      });
    });

  return {
    getSnapshot,
    subscribe,
    open() {
      isOpen = true;
      void load();
      const stopFollowing = onLeaving(() => {
        change({ reference: null });
        cancel();
      });
      return () => {
        isOpen = false;
        cancel();
        stopFollowing();
        host().onBusy(false);
      };
    },
    start: () => send('start'),
    resume: () => send('resume'),
    query: () => run((uploads) => uploads.query()),
    acknowledge: () =>
      run(async (uploads) => {
        const reference = getSnapshot().record?.reference;
        await uploads.acknowledgeAssociation(host().associationCourseId);
        show({ message: '已确认课件保存成功' });
        return context.initialCover && reference ? { stage: 'ready', reference } : null;
      }),
    cancel,
  };
}
