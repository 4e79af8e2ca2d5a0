import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { hasEdits, unsavedEdits } from '../../../core/edits';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { MerchantApplicationPorts } from '../../files/merchantApplicationPorts';
import { pickMerchantMaterial } from '../../files/merchantMaterial';
import type { MerchantApplicationSnapshot } from '../application/applicationSnapshot';
import {
  createMerchantApplicationClient,
  type MerchantApplicationClient,
} from '../application/createMerchantApplicationClient';
import {
  blankSensitivePart,
  type DraftSection,
  emptyMerchantApplicationDraft,
  type MerchantApplicationDraft,
} from '../application/merchantApplicationDraft';
import { holdsSeveral, MAX_REFERENCES } from '../application/merchantSecureFields';
import type { MerchantWriteAction } from '../application/pendingRecord';
import {
  confirmAction,
  confirmAuthorization,
  confirmClosing,
  confirmRereading,
  confirmUpload,
} from './editorQuestions';

export interface EditorState {
  snapshot: MerchantApplicationSnapshot | null;
  busy: boolean;
  dirty: boolean;
  /** An earlier write of this phone has no known outcome. */
  pending: boolean;
  message: string;
  /** The message is the outcome of a button at the form's foot. */
  isOutcome: boolean;
}

/** One stay of the editor in the foreground. */
interface Stay {
  ports: MerchantApplicationPorts;
  isCurrent: () => boolean;
}

const UNREAD = '办理资料读取失败，请稍后重新查询；原请求不会自动重提';
/** The material's own row shows it too. */
export const UPLOADED = '材料已上传，保存申请时将由服务器检查；上传成功不代表材料已通过';
const AFTER_ACTION: Partial<Record<MerchantWriteAction, string>> = {
  profile: '主体资料已保存，尚未提交微信审核',
  save: '草稿已保存至服务器，尚未提交微信审核',
};

type DraftPart = keyof MerchantApplicationDraft;
const CONSENTS: DraftPart[] = ['agreementAccepted', 'openingIntentConfirmed'];
/** What each save settles. Both consents are given anew for every save. */
const SETTLED_BY: Partial<Record<MerchantWriteAction, DraftPart[]>> = {
  profile: ['profile', 'subjectType', 'accountType', ...CONSENTS],
  save: ['application', 'scenes', 'businessScope', 'secure', 'references', 'replaceSecure', ...CONSENTS],
};

/** The parts that were edited since `before` and that the action hasn't settled. */
function unsettledEdits(
  action: MerchantWriteAction,
  before: MerchantApplicationDraft,
  typed: MerchantApplicationDraft,
): Partial<MerchantApplicationDraft> {
  const edits = unsavedEdits(typed, before);
  for (const part of SETTLED_BY[action] ?? []) delete edits[part];
  return edits;
}

export type ApplicationEditor = ReturnType<typeof createApplicationEditor>;

export function createApplicationEditor() {
  const { getSnapshot, subscribe, change } = createViewState<EditorState>({
    snapshot: null,
    busy: false,
    dirty: false,
    pending: false,
    message: '',
    isOutcome: false,
  });
  // The draft has a state of its own, which each field follows by itself: a key redraws one field.
  const draft = createViewState(emptyMerchantApplicationDraft());
  const loading = createLatestRequest();
  const operation = createLatestRequest();
  let stay: Stay | null = null;
  let holder: 'action' | 'material' | null = null;

  async function load(): Promise<void> {
    if (!stay?.isCurrent()) return;
    const signal = loading.begin();
    change({ busy: true });
    try {
      const snapshot = await createMerchantApplicationClient(stay.ports).load(signal);
      if (signal.aborted) return;
      const { dirty, message } = getSnapshot();
      if (!dirty && holder !== 'material') draft.change(snapshot.draft);
      change({
        ...(!dirty && { snapshot }),
        ...(message === UNREAD && { message: '' }),
        ...(snapshot.pending && {
          message: '上次办理结果未确认，仅查询原申请，不自动重提；请联系支持人员核对原请求',
          isOutcome: false,
        }),
        pending: snapshot.pending !== null,
        busy: false,
      });
    } catch {
      if (!signal.aborted) change({ message: UNREAD, isOutcome: false, busy: false });
    }
  }

  /** One question or operation at a time. */
  async function locked(name: typeof holder, flow: (begunIn: Stay) => Promise<void>): Promise<void> {
    const { snapshot, busy } = getSnapshot();
    if (!stay || !snapshot || busy || holder) return;
    holder = name;
    try {
      await flow(stay);
    } finally {
      holder = null;
    }
  }

  type Work = (
    client: MerchantApplicationClient,
    reviewed: MerchantApplicationSnapshot,
    signal: AbortSignal,
  ) => Promise<void>;

  async function run(work: Work, sentenceFor: (error: unknown) => string): Promise<void> {
    const { snapshot } = getSnapshot();
    if (!stay?.isCurrent() || !snapshot) return;
    const signal = operation.begin();
    change({ busy: true });
    try {
      await work(createMerchantApplicationClient(stay.ports), snapshot, signal);
    } catch (error) {
      if (!signal.aborted) change({ message: sentenceFor(error), isOutcome: holder === 'action' });
    }
    // After an abort it's the next load that ends the waiting.
    if (!signal.aborted) change({ busy: false });
  }

  function edit(next: Partial<MerchantApplicationDraft>): void {
    draft.change(next);
    if (!getSnapshot().dirty) change({ dirty: true });
  }

  function addReference(key: string, reference: string): void {
    const { references } = draft.getSnapshot();
    const kept = holdsSeveral(key) ? (references[key] ?? []) : [];
    edit({ references: { ...references, [key]: [...kept, reference].slice(0, MAX_REFERENCES) } });
  }

  const execute = (action: MerchantWriteAction) =>
    locked('action', async ({ isCurrent }) => {
      if (!(await confirmAction(action)) || !isCurrent()) return;
      change({ message: '', isOutcome: true });
      await run(async (client, reviewed, signal) => {
        try {
          const snapshot = await client.execute(action, reviewed, draft.getSnapshot(), true, signal);
          if (signal.aborted) return;
          const edits = unsettledEdits(action, reviewed.draft, draft.getSnapshot());
          draft.change({ ...snapshot.draft, ...edits });
          const message = AFTER_ACTION[action] ?? '服务器已返回办理进度，请按当前状态继续';
          change({ snapshot, dirty: hasEdits(edits), pending: false, message });
        } catch (error) {
          if (signal.aborted) return;
          change({ message: sentenceAfterAction(error) });
          const again = await client.load(signal).catch(() => null);
          if (again && !signal.aborted) change({ pending: again.pending !== null });
        }
      }, sentenceAfterAction);
    });

  const pick = (key: string) =>
    locked('material', async () => {
      if (getSnapshot().pending) return;
      const material = await whilePicking(pickMerchantMaterial).catch(() =>
        change({ message: '材料选择失败，请确认文件可读且不超过20MB', isOutcome: false }),
      );
      if (!material || !stay?.isCurrent() || !(await confirmUpload())) return;
      await run(
        async (client, reviewed, signal) => {
          const reference = await client.upload(material, reviewed, true, signal);
          if (signal.aborted) return;
          addReference(key, reference);
          change({ message: UPLOADED, isOutcome: false });
        },
        () => '材料上传未确认，请重新核对；不会自动重复上传',
      );
    });

  const authorize = () =>
    locked('action', async ({ isCurrent }) => {
      if (getSnapshot().pending || !(await confirmAuthorization()) || !isCurrent()) return;
      await run(
        (client, reviewed, signal) => client.authorizeInWechat(reviewed, true, signal),
        () => '微信授权未能打开，请重新查询申请状态',
      );
    });

  function abort(): void {
    loading.abort();
    operation.abort();
  }

  return {
    getSnapshot,
    subscribe,
    draft,
    edit,
    execute,
    pick,
    authorize,

    /** Reads the application, and answers what ends the stay. */
    enter(next: Stay): () => void {
      stay = next;
      void load();
      return abort;
    },

    leaveForeground(): void {
      abort();
      draft.change(blankSensitivePart());
      change({
        message: '为保护资料，切到后台后已清除未提交的证件与联系人信息，请重新核对',
        isOutcome: false,
      });
    },

    setText: (section: DraftSection, key: string, text: string): void =>
      edit({ [section]: { ...draft.getSnapshot()[section], [key]: text } }),

    removeReferences(key: string): void {
      const { [key]: _removed, ...references } = draft.getSnapshot().references;
      edit({ references });
    },

    discard(): void {
      draft.change(emptyMerchantApplicationDraft());
      change({ dirty: false });
    },

    async reread(): Promise<void> {
      if (getSnapshot().dirty && !(await confirmRereading())) return;
      change({ dirty: false });
      await load();
    },

    async close(onClose: () => void): Promise<void> {
      if (!getSnapshot().dirty || (await confirmClosing())) onClose();
    },
  };
}

const sentenceAfterAction = (error: unknown) =>
  error instanceof NonpaymentInputError
    ? error.message
    : '本次未能确认完成，请查询原申请；未保存的输入仍保留';
